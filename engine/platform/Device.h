#pragma once
#include "engine/core/Callback.h"
#include "engine/core/Maths.h"

namespace engine {
struct Locale {
    std::string language, country; // "nb", "NO" or ""
};

// Facts about the machine that the game runs on. Scripts and tests change them.
struct Device {
    enum class Kind { Television, Phone };
    enum class Reachability { None, Carrier, Local };

    static inline Kind kind = Kind::Television; // from the installation's build values
    static inline std::string model = "Going Bananas", system, streamingFolder;
    static inline Vector2 screen{1920, 1080};
    static inline float dpi = 420; // so high that this screen counts as a phone, not a tablet
    static inline Rect safeArea{0, 0, 1920, 1080};
    static inline Reachability reachability = Reachability::Local;
    static inline bool canVibrate = false;
    static inline bool handlesBack = false; // true: a browser's Back button acts as Key::Escape; false: it leaves the page

    static std::vector<Locale> PreferredLocales(); // most preferred first
    static int UtcOffset();                        // minutes
    static bool OpenPage(const std::string& url);  // in the player's browser; https only
    static void KeepAwake();
    static void Vibrate(int milliseconds); // 0 stops it. Works only if canVibrate is true

    // Pause and focus are separate: with four phone windows on one screen, focus changes all the time and must not disconnect anybody.
    static inline Delegate<bool> onPause; // minimised (true) and restored
    static inline Delegate<bool> onFocus; // true: this window has the focus
    static inline bool isPaused = false;
    static void Pause(bool isAway) { onPause(isPaused = isAway); }
};
}
