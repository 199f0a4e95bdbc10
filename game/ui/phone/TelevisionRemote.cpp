#include "TelevisionRemote.h"
#include "game/net/GubboNetworking.h"

REGISTER(TelevisionRemote, Press)

// Who was playing taps on for a moment, and would close the window that somebody else has just opened.
void TelevisionRemote::OnEnable()
{
    m_Since = Time::real;
    if (!std::exchange(m_HasOpened, false))
        m_LastTapped = m_Since;
}

void TelevisionRemote::Press(std::string item)
{
    constexpr double tapsOn = .7, atMost = 2; // seconds between two taps for the game; until whoever still taps means the window
    m_HasOpened = !object->IsActive();        // by the settings
    const bool isNew = m_LastTapped && Time::real < m_Since + atMost;
    if (!m_HasOpened && isNew && Time::real - *std::exchange(m_LastTapped, Time::real) < tapsOn)
        return;
    m_LastTapped.reset();
    ControlMessage message;
    message.PanelId = PanelId;
    message.ItemId = std::move(item);
    message.Value = 1;
    message.Instant = true;
    GubboNetworking::Instance()->SendToServer(message);
}
