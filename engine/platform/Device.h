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
    enum class Reach { None, Carrier, Local };

    static inline Kind kind = Kind::Television; // from the installation's build values
    static inline std::string model = "Going Bananas", system, streamingFolder;
    static inline Vector2 screen{1920, 1080};
    static inline float dpi = 420; // makes a phone, not a tablet
    static inline Rect safeArea{0, 0, 1920, 1080};
    static inline Reach reach = Reach::Local;
    static inline bool canVibrate = false;
    static inline bool keepsBack = false; // in a browser its Back is Key::Escape then; else it leaves the page

    static std::vector<Locale> PreferredLocales(); // most wanted first
    static int UtcOffset();                        // minutes
    static bool OpenPage(const std::string& url);  // in the player's browser; https only
    static void KeepAwake();
    static void Vibrate(int milliseconds); // 0: stops. Only where canVibrate says so

    // Two different things: with four phones on one screen the focus changes all the time, and must not disconnect anybody.
    static inline Delegate<bool> onPause; // minimised (true) and restored
    static inline Delegate<bool> onFocus; // true: this window has it
    static inline bool isPaused = false;
    static void Pause(bool isAway) { onPause(isPaused = isAway); }
};
}
