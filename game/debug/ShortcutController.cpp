#include "ShortcutController.h"

REGISTER(ShortcutController)

using EShortcuts = ShortcutController::EShortcuts;

namespace {
enum Shoulders { Neither, OnlyL1, OnlyR1, Both, NoPad };
struct Shortcut {
    EShortcuts shortcut;
    Key key;                 // triggers the shortcut without the gamepad
    Shoulders shoulders;     // must be held …
    std::string_view button; // … while this button is pressed
};
using Pad = QZ5ControllerMap;
constexpr Shortcut shortcuts[] = {
    {EShortcuts::START_GAME, Key::X, NoPad, ""},
    {EShortcuts::START_QUICKPLAY, Key::Space, Neither, Pad::BUTTON_NORTH},
    {EShortcuts::START_BOARDGAME, Key::B, Neither, Pad::BUTTON_WEST},
    {EShortcuts::END_ROUND, Key::F10, OnlyR1, Pad::BUTTON_SOUTH},
    {EShortcuts::RESTART_GAME, Key::F8, OnlyR1, Pad::BUTTON_EAST},
    {EShortcuts::TOGGLE_ALMOST_PAUSE, Key::F7, OnlyR1, Pad::BUTTON_NORTH},
    {EShortcuts::START_AI_AUTOPLAY, Key::A, OnlyR1, Pad::BUTTON_WEST},
    {EShortcuts::TOGGLE_CONSOLE, Key::F3, OnlyL1, Pad::BUTTON_NORTH},
    {EShortcuts::TOGGLE_FAST_GAME, Key::F4, OnlyL1, Pad::BUTTON_SOUTH},
    {EShortcuts::FINISH_CURRENT_GAME, Key::F5, OnlyL1, Pad::BUTTON_WEST},
    {EShortcuts::TOGGLE_DEBUG_HUD, Key::F1, Both, Pad::BUTTON_WEST},
    {EShortcuts::TOGGLE_SERVER_UI, Key::F2, Both, Pad::BUTTON_EAST},
    {EShortcuts::TOGGLE_BOARDGAME_PLAYED, Key::F12, Both, Pad::BUTTON_NORTH},
    {EShortcuts::PAUSE, Key::Pause, NoPad, ""},
    {EShortcuts::TOGGLE_SOUNDS, Key::F6, NoPad, ""},
    {EShortcuts::ADD_AI, Key::Insert, NoPad, ""},
    {EShortcuts::REMOVE_AI, Key::Delete, NoPad, ""},
    {EShortcuts::START_SURVIVAL, Key::S, NoPad, ""},
};

Shoulders HeldShoulders()
{
    const bool l1 = Input::Held(Pad::BUTTON_L1), r1 = Input::Held(Pad::BUTTON_R1);
    return l1 && r1 ? Both : l1 ? OnlyL1 : r1 ? OnlyR1 : Neither;
}
}

Ref<ShortcutController> ShortcutController::Instance()
{
    if (!m_Instance && !Frame::IsClosing())
        New<SceneObject>("ShortcutController")->Add<ShortcutController>();
    return m_Instance;
}

void ShortcutController::OnCreate()
{
    if (m_Instance && m_Instance != this) {
        Destroy(object);
        return;
    }
    m_Instance = *this;
    object->SurviveScenes();
    BRMonoBehaviour::OnCreate();
}

void ShortcutController::OnFrame()
{
    const Shoulders held = HeldShoulders();
    for (const Shortcut& one : shortcuts)
        m_Pressed[static_cast<size_t>(one.shortcut)] = Input::Down(one.key) || (one.shoulders == held && Input::Down(one.button));
}

bool ShortcutController::IsKeyPressedWithoutModifiers(Key key) { return Input::Down(key) && HeldShoulders() == Neither; }
bool ShortcutController::IsKeyPressedWithoutModifiers(std::string_view namedInput)
{
    return Input::Down(namedInput) && HeldShoulders() == Neither;
}
