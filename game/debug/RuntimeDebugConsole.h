#pragma once
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "game/foundation/BRMonoBehaviour.h"

// A window that shows log messages to developers. It appears with the first message and is moved by dragging its title.
class RuntimeDebugConsole : public BRGameObject, public DragBeginHandler, public DragHandler {
public:
    struct Log {
        std::string message;
        LogKind type = LogKind::Log;
    };

    void Clear();
    static Color ColorOf(LogKind type);
    const std::vector<Log>& Logs() const { return logs; }

    void OnEnable() override;
    void OnDisable() override;
    void OnFrame() override;
    void OnDragBegin(PointerEvent& event) override { m_LastDrag = event.position; }
    void OnDrag(PointerEvent& event) override;

private:
    void HandleLog(const LogLine& line);
    void ShowRow(const Log& log);

    bool DrawInStandalone = false; // false: only collects the messages
    bool LogErrorsOnly = true;
    bool CollapseSameMessages = false;
    Vector2 MaxSizeRatio{.3f, .1f}; // share of the screen inside its margins
    Ref<Rectangle> m_Window;
    Ref<ScrollView> m_List;
    Ref<Label> m_Row; // template for one message

    std::vector<Log> logs;
    size_t m_Shown = 0;
    Ref<Canvas> m_Canvas;
    Vector2 m_LastDrag{0}; // pixels

    CLASS(RuntimeDebugConsole, BRGameObject, DrawInStandalone, LogErrorsOnly, CollapseSameMessages, MaxSizeRatio, m_Window, m_List, m_Row)
};
