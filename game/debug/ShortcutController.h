#pragma once
#include "engine/platform/Input.h"
#include "game/foundation/BRMonoBehaviour.h"
#include "game/ui/shared/QZ5ControllerMap.h"

// Keys and gamepad chords for developers: start, end and skip games, add AI players. They are read once per frame, before other components
// query them.
class ShortcutController : public BRMonoBehaviour {
public:
    static constexpr int order = BeforeOthers;
    enum class EShortcuts {
        END_ROUND,
        START_GAME,
        TOGGLE_CONSOLE,
        TOGGLE_FAST_GAME,
        FINISH_CURRENT_GAME,
        TOGGLE_SOUNDS,
        TOGGLE_ALMOST_PAUSE,
        TOGGLE_DEBUG_HUD,
        TOGGLE_SERVER_UI,
        RESTART_GAME,
        ADD_AI,
        REMOVE_AI,
        PAUSE,
        START_QUICKPLAY,
        START_BOARDGAME,
        START_AI_AUTOPLAY,
        START_SURVIVAL,
        TOGGLE_BOARDGAME_PLAYED,
        Count
    };

    static Ref<ShortcutController> Instance(); // made on first use
    bool IsShortcutPressed(EShortcuts shortcut) const { return m_Pressed[static_cast<size_t>(shortcut)]; }

    // True when the key was pressed in this frame while neither shoulder button is held, so that a chord does not also press something in a
    // menu.
    static bool IsKeyPressedWithoutModifiers(Key key);
    static bool IsKeyPressedWithoutModifiers(std::string_view namedInput);

    void OnCreate() override;
    void OnFrame() override;

private:
    static inline Ref<ShortcutController> m_Instance;

    std::array<bool, static_cast<size_t>(EShortcuts::Count)> m_Pressed{};

    CLASS(ShortcutController, BRMonoBehaviour)
};
