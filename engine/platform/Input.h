#pragma once
#include "engine/core/Standard.h"

namespace engine {
// Named by the label on the key, not by its position on the keyboard.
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

// The state of keys and gamepads in this frame, read once at its start. A key that was pressed and released between two frames is both Down
// and Up. All gamepads act as one. While a text field is edited, keys only type.
struct Input {
    static bool Down(Key key); // went down in this frame
    static bool Held(Key key);
    static bool Up(Key key);

    // Named inputs: `south` `east` `north` `west` `up` `down` `left` `right` `Submit` `Cancel` `o`, and `joystick button` with the numbers
    // `4` (left shoulder), `5` (right shoulder), `6` (left trigger) and `10` (left stick pressed).
    static bool Down(std::string_view name);
    static bool Held(std::string_view name);
    static bool Up(std::string_view name);
    static float Axis(std::string_view name); // `Horizontal`, `Vertical`: −1 … 1

    static void Tap(std::string_view name); // acts like a gamepad button pressed for one frame: for phones that serve as gamepads

    // Waits that long and collects events. With `untilPress`, a press or a release ends the wait early, and the result is true.
    static bool WaitForEvents(int milliseconds, bool untilPress);
    static void BeginFrame(); // called once per frame: applies the collected events
};
}
