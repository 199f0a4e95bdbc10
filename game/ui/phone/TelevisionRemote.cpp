#include "TelevisionRemote.h"
#include "game/net/GubboNetworking.h"

REGISTER(TelevisionRemote, Press)

void TelevisionRemote::Press(std::string item)
{
    ControlMessage message;
    message.PanelId = PanelId;
    message.ItemId = std::move(item);
    message.Value = 1;
    message.Instant = true;
    GubboNetworking::Instance()->SendToServer(message);
}
