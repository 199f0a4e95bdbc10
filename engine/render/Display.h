#pragma once
#include "Bitmap.h"
#include "engine/core/Callback.h"

struct SDL_Window;

namespace engine {
// The window and the picture in it. The television's picture has 1920 × 1080 pixels whatever the window is; a phone's is its screen.
struct Display {
    static inline Vector2 size{1920, 1080}; // of the picture, in its own pixels
    static inline bool draws = true;        // false: cameras draw nothing, all else goes on
    static inline int frameRate = 60;       // wanted
    static inline Delegate<> onDrawOver;    // after everything else, for screen canvases

    struct Options {
        bool isPhone = false;
        std::string title;
        int width = 0, height = 0; // of the window; 0: a sensible size for this screen
        bool isBeside = false;     // television and phone share the screen: one opens on the left, the other on the right
        int number = 1;            // of a phone: each further one opens further to the left
        bool fullScreen = false;
        bool isHidden = false;
    };
    // Also finds out the screen's rate for Time. Called again it changes the window. Whatever needs the graphics card before that makes a
    // hidden one.
    static void Open(const Options& options);
    static void Close();
    static bool IsOpen();
    static SDL_Window* Window(); // for platform/, which reads its events

    static Vector2 FromWindow(Vector2 position); // of a pointer, in the window's units from its upper left corner; result: y down
    static void WindowChanged();                 // its size or its screen is another
    static Bitmap Screenshot();                  // the last finished picture

    // How fine and rich the picture is. Plain is chosen by itself when there is no graphics card.
    enum class Quality { Plain, Full };
    static Quality quality;
    static Vector2 resolution; // real pixels of the picture; 0: as large as the window, 1920 × 1080 at most

    static void Draw();    // the frame's pictures: all cameras, then what is drawn over them
    static void Present(); // into the window
};
}
