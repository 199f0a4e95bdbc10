#pragma once
#include "engine/render/Texture.h"

namespace engine {
class Film;

// What the phone's camera sees. Here it films a picture or a film: the one that was chosen at the start, or a portrait. Without any there
// is no camera.
class CameraTexture : public Texture {
public:
    struct Info {
        std::string name;
        bool facesUser;
        bool isLive = true; // false: Play asks the player for a single photo, which comes after a while or never
    };
    static std::vector<Info> Devices();
    static inline int portrait = 0;            // 1 …: which of them; 0: the installation's number, so that four phones show four pictures
    static void Choose(std::string_view file); // "FILE", "FILE,90" (turned), "FILE,90,mirrored", as many phones deliver

    CameraTexture(std::string name, int width, int height, int rate); // what is wanted; until the first frame it is 16 × 16
    ~CameraTexture() override;

    void Play(), Stop();
    bool IsPlaying() const { return m_Film != nullptr; }
    bool HasNewFrame() const; // since the last frame
    Bitmap Pixels() const { return m_Pixels; }

    int rotationAngle = 0; // degrees, clockwise, by which the picture has to be turned to stand upright
    bool verticallyMirrored = false;

    static void Update(); // the frame's: takes over what the cameras have seen

private:
    void TakeFrame();

    std::string m_Name;
    int m_WantedWidth, m_WantedHeight;
    double m_Interval, m_NextTime = 0;
    int m_FrameOfPicture = -1;
    std::unique_ptr<Film> m_Film;
    Bitmap m_Pixels;
};
}
