#pragma once
#include "engine/render/Bitmap.h"

struct AVCodecContext;
struct AVFormatContext;
struct AVFrame;
struct AVPacket;
struct SwsContext;

namespace engine {
// Packs pictures into a film file, which is there whole or not at all.
class FilmWriter {
public:
    FilmWriter(const std::string& path, int width, int height, int frameRate);
    ~FilmWriter(); // without End: nothing is left

    void Add(const Bitmap& picture); // of any size
    void End();

private:
    void Send(const AVFrame* frame); // none: what it still holds

    std::string m_Path, m_Unfinished;
    AVFormatContext* m_File = nullptr;
    AVCodecContext* m_Codec = nullptr;
    AVFrame* m_Frame = nullptr;
    AVPacket* m_Packet = nullptr;
    SwsContext* m_Scaler = nullptr;
};
}
