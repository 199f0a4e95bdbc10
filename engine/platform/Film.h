#pragma once
#include "engine/core/Lock.h"
#include "engine/render/Bitmap.h"

namespace engine {
// A film or a single picture, decoded on a thread of its own, two frames ahead.
class Film {
public:
    struct Frame {
        Bitmap picture;
        double time = 0;     // seconds from the start
        double duration = 0; // until the next one
        int64_t number = 0;
        int round = 0; // rises each time the film starts anew
    };

    static const bool isCameraLive; // false: a camera's film has one picture, which the player takes

    Film(std::string path, bool loop);
    ~Film();
    Film(const Film&) = delete;

    const Frame* Next(); // the next one, if it is decoded; it stays until Take
    Frame Take();
    bool IsOver();       // nothing more will come
    std::string Error(); // why; "" when all is well

private:
    struct Thread;
    std::unique_ptr<Thread> m_Thread;
};
}
