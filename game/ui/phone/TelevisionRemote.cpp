#include "TelevisionRemote.h"
#include "game/net/GubboNetworking.h"

REGISTER(TelevisionRemote, Press)

// Who was playing taps on for a moment, and would close the window that somebody else has just opened.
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
    const bool isNew = m_LastTapped && Time::real < m_Since + atMost;
    if (!object->IsActive()) // the settings ask for a window
        m_Asked = Time::real;
    else if (isNew && Time::real - *std::exchange(m_LastTapped, Time::real) < tapsOn)
        return;
    m_LastTapped.reset();
    ControlMessage message;
    message.PanelId = PanelId;
    message.ItemId = std::move(item);
    message.Value = 1;
    message.Instant = true;
    GubboNetworking::Instance()->SendToServer(message);
}
