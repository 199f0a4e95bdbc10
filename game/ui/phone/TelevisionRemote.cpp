#include "TelevisionRemote.h"
#include "engine/ui/Controls.h"
#include "game/net/GubboNetworking.h"

REGISTER(TelevisionRemote, Press)

// Buttons act when they are let go. What their player meant is told by when the finger came.
void TelevisionRemote::OnCreate()
{
    for (const Ref<Button>& button : object->AllInChildren<Button>(true))
        button->object->GetOrAdd<EventTrigger>()->Add(EventKind::PointerDown, [this](ControlEvent&) { m_Touched = Time::real; });
}

// Who was playing presses on for a moment, and would close the window that somebody else has just opened.
void TelevisionRemote::OnEnable()
{
    constexpr double answers = 2; // seconds until the television has opened what was asked for, or never will
    m_Since = Time::real;
    if (m_Since > m_Asked + answers)
        m_LastTapped = m_Since;
}

void TelevisionRemote::Press(std::string item)
{
    constexpr double tapsOn = 1.2, atMost = 2; // seconds between two presses for the game; until whoever still presses means the window
    const double touched = std::exchange(m_Touched, {}).value_or(Time::real);
    const bool isNew = m_LastTapped && touched < m_Since + atMost;
    if (!object->IsActive()) // the settings ask for a window
        m_Asked = Time::real;
    else if (isNew && touched - *std::exchange(m_LastTapped, Time::real) < tapsOn)
        return;
    m_LastTapped.reset();
    ControlMessage message;
    message.PanelId = PanelId;
    message.ItemId = std::move(item);
    message.Value = 1;
    message.Instant = true;
    GubboNetworking::Instance()->SendToServer(message);
}
