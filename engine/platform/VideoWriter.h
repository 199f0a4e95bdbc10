#pragma once
#include "engine/render/Bitmap.h"

struct AVCodecContext;
struct AVFormatContext;
struct AVFrame;
struct AVPacket;
struct SwsContext;

namespace engine {
// Encodes images into a video file. The file appears only when it is complete.
class VideoWriter {
public:
    VideoWriter(const std::string& path, int width, int height, int frameRate);
    ~VideoWriter(); // without End, the unfinished file is deleted

    void Add(const Bitmap& picture); // of any size: it is scaled
    void End();

private:
    void Send(const AVFrame* frame); // null: flushes the frames that the encoder still holds

    std::string m_Path, m_Unfinished;
    AVFormatContext* m_File = nullptr;
    AVCodecContext* m_Codec = nullptr;
    AVFrame* m_Frame = nullptr;
    AVPacket* m_Packet = nullptr;
    SwsContext* m_Scaler = nullptr;
};
}
