#include "Input.h"
#include "Device.h"
#include "engine/core/Frame.h"
#include "engine/render/Display.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Events.h"
#include <SDL.h>

namespace engine {
namespace {
// Gamepad buttons in SDL's order, followed by one for the trigger, which SDL treats as an axis.
constexpr int PadButtons = SDL_CONTROLLER_BUTTON_MAX + 1, TriggerButton = SDL_CONTROLLER_BUTTON_MAX;

struct ButtonState { // state of a key or a gamepad button
    bool held = false, down = false, up = false;
    int pressed = 0; // number of pads that hold the button
};
std::array<ButtonState, static_cast<size_t>(Key::Count)> keys;
std::array<ButtonState, PadButtons> padButtons;
std::map<SDL_JoystickID, SDL_GameController*> pads;
std::map<SDL_JoystickID, bool> triggers;
std::vector<SDL_Event> collected;
std::vector<int> tapped;      // pad buttons to tap: one is pressed in every second frame
std::optional<int> heldByTap; // pad button of the current tap; released at the start of the next frame
double pointerUsed = 0;

constexpr std::pair<SDL_Keycode, Key> keyCodes[] = {
    {SDLK_SPACE, Key::Space},
    {SDLK_RETURN, Key::Return},
    {SDLK_ESCAPE, Key::Escape},
    {SDLK_BACKSPACE, Key::Backspace},
    {SDLK_TAB, Key::Tab},
    {SDLK_INSERT, Key::Insert},
    {SDLK_DELETE, Key::Delete},
    {SDLK_HOME, Key::Home},
    {SDLK_END, Key::End},
    {SDLK_PAGEUP, Key::PageUp},
    {SDLK_PAGEDOWN, Key::PageDown},
    {SDLK_PAUSE, Key::Pause},
    {SDLK_LEFT, Key::Left},
    {SDLK_RIGHT, Key::Right},
    {SDLK_UP, Key::Up},
    {SDLK_DOWN, Key::Down},
    {SDLK_LSHIFT, Key::LeftShift},
    {SDLK_RSHIFT, Key::RightShift},
    {SDLK_LCTRL, Key::LeftControl},
    {SDLK_RCTRL, Key::RightControl},
    {SDLK_KP_0, Key::Pad0},
    {SDLK_KP_PLUS, Key::PadPlus},
    {SDLK_KP_MINUS, Key::PadMinus},
    {SDLK_KP_ENTER, Key::PadEnter},
};

Key KeyOf(SDL_Keycode code)
{
    const auto from = [&](SDL_Keycode first, Key key) { return static_cast<Key>(static_cast<int>(key) + (code - first)); };
    if (code >= SDLK_a && code <= SDLK_z)
        return from(SDLK_a, Key::A);
    if (code >= SDLK_0 && code <= SDLK_9)
        return from(SDLK_0, Key::Digit0);
    if (code >= SDLK_F1 && code <= SDLK_F12)
        return from(SDLK_F1, Key::F1);
    if (code >= SDLK_KP_1 && code <= SDLK_KP_9)
        return from(SDLK_KP_1, Key::Pad1);
    for (const auto& [known, key] : keyCodes)
        if (known == code)
            return key;
    return Key::None;
}

struct NamedInput {
    std::string_view name;
    int pad; // gamepad button
    Key key;
};
constexpr NamedInput namedInputs[] = {
    {"south", SDL_CONTROLLER_BUTTON_A, Key::Return},
    {"Submit", SDL_CONTROLLER_BUTTON_A, Key::Return},
    {"east", SDL_CONTROLLER_BUTTON_B, Key::Escape},
    {"Cancel", SDL_CONTROLLER_BUTTON_B, Key::Escape},
    {"north", SDL_CONTROLLER_BUTTON_Y, Key::H},
    {"west", SDL_CONTROLLER_BUTTON_X, Key::J},
    {"up", SDL_CONTROLLER_BUTTON_DPAD_UP, Key::Up},
    {"down", SDL_CONTROLLER_BUTTON_DPAD_DOWN, Key::Down},
    {"left", SDL_CONTROLLER_BUTTON_DPAD_LEFT, Key::Left},
    {"right", SDL_CONTROLLER_BUTTON_DPAD_RIGHT, Key::Right},
    {"joystick button 4", SDL_CONTROLLER_BUTTON_LEFTSHOULDER, Key::LeftShift},
    {"joystick button 5", SDL_CONTROLLER_BUTTON_RIGHTSHOULDER, Key::RightShift},
    {"joystick button 6", TriggerButton, Key::Tab},
    {"joystick button 10", SDL_CONTROLLER_BUTTON_LEFTSTICK, Key::None},
    {"o", SDL_CONTROLLER_BUTTON_START, Key::O},
};

const NamedInput& Find(std::string_view name)
{
    for (const NamedInput& input : namedInputs)
        if (input.name == name)
            return input;
    throw Error("there is no input '" + std::string(name) + "'");
}

void Press(ButtonState& one)
{
    one.down = one.down || !one.held;
    one.held = true;
}
void Release(ButtonState& one)
{
    one.up = one.up || one.held;
    one.held = false;
}
void PressPad(int button, bool isDown)
{
    ButtonState& one = padButtons[button];
    one.pressed = std::max(0, one.pressed + (isDown ? 1 : -1));
    if (isDown)
        Press(one);
    else if (one.pressed == 0)
        Release(one);
}

void AddPointer(InputFrame::Change change, int id, Vector2 inWindow)
{
    EventSystem::input.pointers.push_back({change, id, Display::FromWindow(inWindow)});
}

void HandleFinger(const SDL_TouchFingerEvent& finger)
{
    int width = 0, height = 0;
    SDL_GetWindowSize(Display::Window(), &width, &height);
    const auto change = finger.type == SDL_FINGERDOWN ? InputFrame::Change::Down
                        : finger.type == SDL_FINGERUP ? InputFrame::Change::Up
                                                      : InputFrame::Change::Move;
    AddPointer(change, 1 + static_cast<int>(finger.fingerId & 0xffff), {finger.x * width, finger.y * height});
}

void SwitchFullScreen()
{
    SDL_Window* window = Display::Window();
    const bool isFull = SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN;
    SDL_SetWindowFullscreen(window, isFull ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
}

void HandleKey(const SDL_KeyboardEvent& event)
{
    if (event.type == SDL_KEYDOWN && !event.repeat && event.keysym.sym == SDLK_F11)
        SwitchFullScreen();
    const Key key = KeyOf(event.keysym.sym);
    if (event.type == SDL_KEYUP) // even while typing, because the key may have been pressed before
        return Release(keys[static_cast<int>(key)]);
    if (InputField::Edited()) {
        if (key == Key::Backspace)
            EventSystem::input.typed += '\b';
        else if ((key == Key::Return || key == Key::PadEnter || key == Key::Escape) && !event.repeat)
            EventSystem::input.typed += '\n';
    } else if (!event.repeat && key != Key::None)
        Press(keys[static_cast<int>(key)]);
}

void HandleWindow(const SDL_WindowEvent& event)
{
    switch (event.event) {
    case SDL_WINDOWEVENT_SIZE_CHANGED:
    case SDL_WINDOWEVENT_DISPLAY_CHANGED:
        Display::WindowChanged();
        break;
    case SDL_WINDOWEVENT_MINIMIZED:
        Device::Pause(true);
        break;
    case SDL_WINDOWEVENT_RESTORED:
        Device::Pause(false);
        break;
    case SDL_WINDOWEVENT_FOCUS_GAINED:
        Device::onFocus(true);
        break;
    case SDL_WINDOWEVENT_FOCUS_LOST:
        for (ButtonState& key : keys) // another window will receive the release of keys that are held now
            Release(key);
        Device::onFocus(false);
        break;
    }
}

void HandlePad(const SDL_Event& event)
{
    switch (event.type) {
    case SDL_CONTROLLERDEVICEADDED:
        if (Device::kind == Device::Kind::Television)
            if (SDL_GameController* pad = SDL_GameControllerOpen(event.cdevice.which))
                pads[SDL_JoystickInstanceID(SDL_GameControllerGetJoystick(pad))] = pad;
        break;
    case SDL_CONTROLLERDEVICEREMOVED:
        if (const auto found = pads.find(event.cdevice.which); found != pads.end()) {
            for (int button = 0; button < SDL_CONTROLLER_BUTTON_MAX; ++button)
                if (SDL_GameControllerGetButton(found->second, static_cast<SDL_GameControllerButton>(button)))
                    PressPad(button, false);
            SDL_GameControllerClose(found->second);
            pads.erase(found);
        }
        break;
    case SDL_CONTROLLERBUTTONDOWN:
    case SDL_CONTROLLERBUTTONUP:
        PressPad(event.cbutton.button, event.type == SDL_CONTROLLERBUTTONDOWN);
        break;
    case SDL_CONTROLLERAXISMOTION:
        if (event.caxis.axis == SDL_CONTROLLER_AXIS_TRIGGERLEFT)
            if (bool& isHeld = triggers[event.caxis.which]; isHeld != (event.caxis.value > 16000)) {
                isHeld = !isHeld;
                PressPad(TriggerButton, isHeld);
            }
        break;
    }
}

void HandleEvent(const SDL_Event& event)
{
    if (event.type >= SDL_MOUSEMOTION && event.type <= SDL_MOUSEWHEEL)
        pointerUsed = Time::real;
    switch (event.type) {
    case SDL_QUIT:
        Frame::Close();
        break;
    case SDL_KEYDOWN:
    case SDL_KEYUP:
        HandleKey(event.key);
        break;
    case SDL_TEXTINPUT:
        if (InputField::Edited())
            EventSystem::input.typed += event.text.text;
        break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        if (event.button.button == SDL_BUTTON_LEFT && event.button.which != SDL_TOUCH_MOUSEID)
            AddPointer(event.type == SDL_MOUSEBUTTONDOWN ? InputFrame::Change::Down : InputFrame::Change::Up, 0,
                       Vector2(event.button.x, event.button.y));
        break;
    case SDL_MOUSEMOTION:
        if (event.motion.which != SDL_TOUCH_MOUSEID)
            AddPointer(InputFrame::Change::Move, 0, Vector2(event.motion.x, event.motion.y));
        break;
    case SDL_MOUSEWHEEL:
        EventSystem::input.wheel += event.wheel.preciseY;
        break;
    case SDL_FINGERDOWN:
    case SDL_FINGERUP:
    case SDL_FINGERMOTION:
        HandleFinger(event.tfinger);
        break;
    case SDL_WINDOWEVENT:
        HandleWindow(event.window);
        break;
    default:
        HandlePad(event);
    }
}

bool EndsWait(const SDL_Event& event)
{
    switch (event.type) {
    case SDL_QUIT:
    case SDL_KEYDOWN:
    case SDL_KEYUP:
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
    case SDL_FINGERDOWN:
    case SDL_FINGERUP:
    case SDL_CONTROLLERBUTTONDOWN:
    case SDL_CONTROLLERBUTTONUP:
        return true;
    default:
        return false; // otherwise a moving finger would make the phone run at 120 frames a second
    }
}

// Held, or tapped within this frame.
float PressedCount(Key key, int padButton)
{
    const ButtonState& button = padButtons[padButton];
    return static_cast<float>(Input::Held(key) || Input::Down(key)) + static_cast<float>(button.held || button.down);
}
}

bool Input::Down(Key key) { return keys[static_cast<int>(key)].down; }
bool Input::Held(Key key) { return keys[static_cast<int>(key)].held; }
bool Input::Up(Key key) { return keys[static_cast<int>(key)].up; }

bool Input::Down(std::string_view name)
{
    const NamedInput& input = Find(name);
    return Down(input.key) || padButtons[input.pad].down;
}
bool Input::Held(std::string_view name)
{
    const NamedInput& input = Find(name);
    return Held(input.key) || padButtons[input.pad].held;
}
bool Input::Up(std::string_view name)
{
    const NamedInput& input = Find(name);
    return Up(input.key) || padButtons[input.pad].up;
}

void Input::Tap(std::string_view name)
{
    constexpr size_t most = 4; // with more, taps would continue long after the thumb has stopped
    if (const int button = Find(name).pad; tapped.size() < most)
        tapped.push_back(button);
}

float Input::Axis(std::string_view name)
{
    const bool isVertical = name == "Vertical";
    if (!isVertical && name != "Horizontal")
        throw Error("there is no axis '" + std::string(name) + "'");
    float value =
        isVertical ? PressedCount(Key::Up, SDL_CONTROLLER_BUTTON_DPAD_UP) - PressedCount(Key::Down, SDL_CONTROLLER_BUTTON_DPAD_DOWN)
                   : PressedCount(Key::Right, SDL_CONTROLLER_BUTTON_DPAD_RIGHT) - PressedCount(Key::Left, SDL_CONTROLLER_BUTTON_DPAD_LEFT);
    for (const auto& [id, pad] : pads) {
        const float stick = SDL_GameControllerGetAxis(pad, isVertical ? SDL_CONTROLLER_AXIS_LEFTY : SDL_CONTROLLER_AXIS_LEFTX) / 32767.f;
        if (std::abs(stick) > .2f) // a stick at rest is never quite in the middle
            value += isVertical ? -stick : stick;
    }
    return std::clamp(value, -1.f, 1.f);
}

bool Input::WaitForEvents(int milliseconds, bool untilPress)
{
    const uint64_t end = SDL_GetTicks64() + std::max(0, milliseconds);
    for (;;) {
        const uint64_t now = SDL_GetTicks64();
        SDL_Event event;
        if (SDL_WaitEventTimeout(&event, now < end ? static_cast<int>(end - now) : 0)) {
            collected.push_back(event);
            if (untilPress && EndsWait(event))
                return true;
        }
        if (SDL_GetTicks64() >= end)
            return false;
    }
}

void Input::BeginFrame()
{
    for (ButtonState& key : keys)
        key.down = key.up = false;
    for (ButtonState& button : padButtons)
        button.down = button.up = false;

    if (heldByTap)
        PressPad(*std::exchange(heldByTap, {}), false);
    else if (!tapped.empty()) {
        heldByTap = tapped.front();
        tapped.erase(tapped.begin());
        PressPad(*heldByTap, true);
    }

    SDL_Event event;
    while (SDL_WasInit(SDL_INIT_EVENTS) && SDL_PollEvent(&event))
        collected.push_back(event);
    for (const SDL_Event& one : std::exchange(collected, {}))
        Guard(nullptr, "Input", [&] { HandleEvent(one); });
    if (Device::kind == Device::Kind::Television) // an unused mouse pointer would cover the game all evening
        SDL_ShowCursor(Time::real - pointerUsed < 3 ? SDL_ENABLE : SDL_DISABLE);

    EventSystem::input.move += Vector2(Axis("Horizontal"), Axis("Vertical"));
    EventSystem::input.submit |= Down("Submit");
    EventSystem::input.cancel |= Down("Cancel");
}
}
