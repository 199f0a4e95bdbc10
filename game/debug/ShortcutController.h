#pragma once
#include "engine/platform/Input.h"
#include "game/foundation/BRMonoBehaviour.h"
#include "game/ui/shared/QZ5ControllerMap.h"

// Keys and pad chords for developers: start, end and skip games, add computer players. Read once a frame, before everybody else asks.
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

    // Went down while neither shoulder button is held: so a chord does not also press something in a menu.
    static bool IsKeyPressedWithoutModifiers(Key key);
    static bool IsKeyPressedWithoutModifiers(std::string_view namedInput);

    void OnCreate() override;
    void OnFrame() override;

private:
    static inline Ref<ShortcutController> m_Instance;

    std::array<bool, static_cast<size_t>(EShortcuts::Count)> m_Pressed{};

    CLASS(ShortcutController, BRMonoBehaviour)
};
