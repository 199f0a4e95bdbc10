#pragma once
#include "engine/core/Lock.h"
#include "engine/render/Bitmap.h"

namespace engine {
// A video or a single image, decoded on its own thread, two frames ahead.
class VideoDecoder {
public:
    struct Frame {
        Bitmap picture;
        double time = 0;     // seconds from the start
        double duration = 0; // seconds until the next frame
        int64_t number = 0;
        int restarts = 0;
    };

    static const bool isCameraLive; // false: a camera delivers a single photo, which the player takes

    VideoDecoder(std::string path, bool loop);
    ~VideoDecoder();
    VideoDecoder(const VideoDecoder&) = delete;

    const Frame* Next(); // null if the next frame is not decoded yet; valid until Take
    Frame Take();
    bool IsOver();       // there will be no more frames
    std::string Error(); // why it is over; "" if nothing failed

private:
    struct Thread;
    std::unique_ptr<Thread> m_Thread;
};
}
