#include "TelevisionRemote.h"
#include "engine/ui/Controls.h"
#include "game/net/GubboNetworking.h"

REGISTER(TelevisionRemote, Press)

// Buttons act on release, but the time of the touch tells what the player meant.
void TelevisionRemote::OnCreate()
{
    for (const Ref<Button>& button : object->AllInChildren<Button>(true))
        button->object->GetOrAdd<EventTrigger>()->Add(EventKind::PointerDown, [this](ControlEvent&) { m_Touched = Time::real; });
}

// Players may still be pressing for the game, and would close a window that somebody else has just opened.
void TelevisionRemote::OnEnable()
{
    constexpr double answers = 2; // seconds in which the television opens a requested window, if it opens it at all
    m_Since = Time::real;
    if (m_Since > m_Asked + answers)
        m_LastTapped = m_Since;
}

void TelevisionRemote::Press(std::string item)
{
    // Seconds: longest gap between two presses that are meant for the game; after this time every press is meant for the window.
    constexpr double tapsOn = 1.2, atMost = 2;
    const double touched = std::exchange(m_Touched, {}).value_or(Time::real);
    const bool isNew = m_LastTapped && touched < m_Since + atMost;
    if (!object->IsActive()) // called by the phone's settings, to open a window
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
