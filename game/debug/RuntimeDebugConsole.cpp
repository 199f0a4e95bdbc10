#include "RuntimeDebugConsole.h"
#include "engine/data/Resources.h"
#include "game/foundation/Extensions.h"

REGISTER(RuntimeDebugConsole, Clear)

Color RuntimeDebugConsole::ColorOf(LogKind type)
{
    switch (type) {
    case LogKind::Error:
    case LogKind::Exception:
        return {1, 0, 0};
    case LogKind::Warning:
        return {1, 1, 0};
    default:
        return {1, 1, 1};
    }
}

void RuntimeDebugConsole::OnEnable()
{
    constexpr float margin = 20;
    m_Canvas = object->InParents<Canvas>(true);
    const Vector2 size = glm::floor(MaxSizeRatio * (m_Canvas->Size() - Vector2(2 * margin)));
    m_Window->SetOffsets({margin, -margin - size.y}, {margin + size.x, -margin});
    m_Window->object->SetActive(DrawInStandalone && !logs.empty());
    engine::Log::lines.Add(this, &RuntimeDebugConsole::HandleLog);
}

void RuntimeDebugConsole::OnDisable() { engine::Log::lines.Remove(this, &RuntimeDebugConsole::HandleLog); }

// The row is created in the next frame, because creating it may log errors, too.
void RuntimeDebugConsole::HandleLog(const LogLine& line)
{
    if (!LogErrorsOnly || line.kind == LogKind::Error || line.kind == LogKind::Exception)
        logs.push_back({line.text, line.kind});
}

void RuntimeDebugConsole::OnFrame()
{
    if (!DrawInStandalone || m_Shown == logs.size())
        return;
    m_Window->object->SetActive(true);
    for (const size_t end = logs.size(); m_Shown < end; ++m_Shown)
        if (!CollapseSameMessages || m_Shown == 0 || logs[m_Shown].message != logs[m_Shown - 1].message)
            ShowRow(logs[m_Shown]);
    m_List->content->anchoredPosition.y = 0; // scroll to the newest line, at the bottom
}

void RuntimeDebugConsole::ShowRow(const Log& log)
{
    const auto label = Instantiate(m_Row->object, m_List->content)->Get<Label>();
    label->SetText(log.message);
    label->color = ColorOf(log.type);
}

void RuntimeDebugConsole::Clear()
{
    logs.clear();
    m_Shown = 0;
    for (const Ref<Transform>& row : GetChildren(*m_List->content))
        Destroy(row->object);
    m_Window->object->SetActive(false);
}

void RuntimeDebugConsole::OnDrag(PointerEvent& event)
{
    m_Window->anchoredPosition += (event.position - std::exchange(m_LastDrag, event.position)) / m_Canvas->Scale();
}
