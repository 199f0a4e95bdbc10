#pragma once
#include "engine/core/Standard.h"

namespace engine {
// Named by their label, wherever the keyboard puts them.
enum class Key {
    None,
    A,
    B,
    C,
    D,
    E,
    F,
    G,
    H,
    I,
    J,
    K,
    L,
    M,
    N,
    O,
    P,
    Q,
    R,
    S,
    T,
    U,
    V,
    W,
    X,
    Y,
    Z,
    Digit0,
    Digit1,
    Digit2,
    Digit3,
    Digit4,
    Digit5,
    Digit6,
    Digit7,
    Digit8,
    Digit9,
    Pad0,
    Pad1,
    Pad2,
    Pad3,
    Pad4,
    Pad5,
    Pad6,
    Pad7,
    Pad8,
    Pad9,
    PadPlus,
    PadMinus,
    PadEnter,
    F1,
    F2,
    F3,
    F4,
    F5,
    F6,
    F7,
    F8,
    F9,
    F10,
    F11,
    F12,
    Space,
    Return,
    Escape,
    Backspace,
    Tab,
    Insert,
    Delete,
    Home,
    End,
    PageUp,
    PageDown,
    Pause,
    Left,
    Right,
    Up,
    Down,
    LeftShift,
    RightShift,
    LeftControl,
    RightControl,
    Count
};

// This frame's keys and pad. Read once at the start of a frame: what went down and up between two frames is both.
// All pads act as one. While a text field is edited, keys only type.
struct Input {
    static bool Down(Key key); // went down in this frame
    static bool Held(Key key);
    static bool Up(Key key);

    // Named inputs: `south` `east` `north` `west` `up` `down` `left` `right` `Submit` `Cancel` `o`, `joystick button 4` (left shoulder)
    // `5` (right) `6` (trigger) `10` (stick).
    static bool Down(std::string_view name);
    static bool Held(std::string_view name);
    static bool Up(std::string_view name);
    static float Axis(std::string_view name); // `Horizontal`, `Vertical`: −1 … 1

    static void Tap(std::string_view name); // as if a pad's button had been pressed for a frame: for whatever else serves as a pad

    // Waits for events that long. Where a press or a release ends the wait, the result says whether one did.
    static bool Collect(int milliseconds, bool untilPress);
    static void BeginFrame(); // the frame's: this is what happened
};
}
