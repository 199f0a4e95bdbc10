#include "TelevisionRemote.h"
#include "game/net/GubboNetworking.h"

REGISTER(TelevisionRemote, Press)

// Who was playing taps on for a moment, and would close the window that somebody else has just opened.
void TelevisionRemote::OnEnable()
{
    if (!std::exchange(m_HasOpened, false))
        m_LastTapped = Time::real;
}

void TelevisionRemote::Press(std::string item)
{
    constexpr double tapsOn = .7;      // seconds between two taps for the game
    m_HasOpened = !object->IsActive(); // by the settings
    if (!m_HasOpened && m_LastTapped && Time::real - *std::exchange(m_LastTapped, Time::real) < tapsOn)
        return;
    m_LastTapped.reset();
    ControlMessage message;
    message.PanelId = PanelId;
    message.ItemId = std::move(item);
    message.Value = 1;
    message.Instant = true;
    GubboNetworking::Instance()->SendToServer(message);
}
