#pragma once
#include "engine/render/Texture.h"

namespace engine {
class VideoDecoder;

// The image of the phone's camera. Only browsers have a real one. Elsewhere an image or video file replaces it: the one passed to
// SetSource, or else one of the ducks in content/camera/. Without such a file there is no camera.
class CameraTexture : public Texture {
public:
    struct Info {
        std::string name;
        bool facesUser;
        bool isLive = true; // false: Play asks the player to take a single photo, which may arrive much later or never
    };
    static std::vector<Info> Devices();
    static inline int portrait = 0; // number of the duck, from 1; 0: the installation's number, so that four phones show four ducks
    static void SetSource(std::string_view file); // "FILE", "FILE,90" (rotated) or "FILE,90,mirrored": many phones deliver such images

    CameraTexture(std::string name, int width, int height, int rate); // requested values; 16 × 16 until the first image
    ~CameraTexture() override;

    void Play(), Stop();
    bool IsPlaying() const { return m_Decoder != nullptr; }
    bool HasNewFrame() const; // the camera has delivered an image in this frame of the game
    Bitmap Pixels() const { return m_Pixels; }

    int rotationAngle = 0; // degrees clockwise by which the image must be rotated to be upright
    bool verticallyMirrored = false;

    static void Update(); // called once per frame: fetches new images from the cameras

private:
    void FetchFrame();

    std::string m_Name;
    int m_WantedWidth, m_WantedHeight;
    double m_Interval, m_NextTime = 0;
    int m_FrameOfPicture = -1;
    std::unique_ptr<VideoDecoder> m_Decoder;
    Bitmap m_Pixels;
};
}
