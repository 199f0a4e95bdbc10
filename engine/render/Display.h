#pragma once
#include "Bitmap.h"
#include "engine/core/Callback.h"

struct SDL_Window;

namespace engine {
// The window and the image in it. On the television, code always sees an image of 1920 × 1080 pixels; on a phone, the screen's size.
struct Display {
    static inline Vector2 size{1920, 1080}; // of the image in pixels, as code sees it; `resolution` is what is rendered
    static inline bool draws = true;        // false: no camera or canvas draws; everything else still runs
    static inline int frameRate = 60;       // target, frames per second
    static inline Delegate<> onDrawOver;    // called after all cameras have drawn, for screen canvases

    struct Options {
        bool isPhone = false;
        std::string title;
        int width = 0, height = 0; // of the window; 0: a size that suits this screen
        bool isBeside = false;     // television and phone share the screen: one opens on the left, the other on the right
        int number = 1;            // of a phone: higher numbers open further to the left
        bool fullScreen = false;
        bool isHidden = false;
    };
    // Opens the window, or changes the one that is open, and sets Time::screenRate. Code that needs the GPU earlier opens a hidden window.
    static void Open(const Options& options);
    static void Close();
    static bool IsOpen();
    static SDL_Window* Window(); // for platform/, which reads its events

    // Converts a pointer position from window units to pixels of the image. Both count from the upper left corner, y down.
    static Vector2 FromWindow(Vector2 position);
    static void WindowChanged(); // call when the window's size or screen has changed
    static Bitmap Screenshot();  // the last finished image

    // Rendering quality. Without a GPU, Plain is selected automatically.
    enum class Quality { Plain, Full };
    static Quality quality;
    static Vector2 resolution; // pixels to render; 0: `size`, but with Plain quality no more than the window shows

    static void Draw();    // renders the frame: all cameras, then onDrawOver
    static void Present(); // shows the image in the window
};
}
