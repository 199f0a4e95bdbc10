#pragma once
#include "game/foundation/BREvents.h"
#include "GubboClientState.h"
#include "WireMessages.h"

// A message that arrived, as the bus announces it. Messages to computer players become the same events without ever being sent.
template<class M>
struct NetworkEvent : BRBaseEvent {
    std::string PlayerGuid; // who sent it; of computer players whom it is for
    Shared<M> Message;
    std::optional<NetworkReader> networkReader; // the payload, to be read again into an object of one's own; none when nothing was sent

    void ParseFromNetworkMessage(const NetworkReader& payload)
    {
        networkReader = payload;
        Message = Shared<M>::Make();
        Message->Deserialize(*networkReader);
        networkReader->Rewind();
    }
};

struct VibrateMessageEvent : NetworkEvent<VibrateMessage> {};
struct PhotoTakenEvent : NetworkEvent<PhotoTakenMessage> {};
struct CustomizeAvatarEvent : NetworkEvent<CustomizeAvatarMessage> {};
struct AvatarDataEvent : NetworkEvent<AvatarDataMessage> {};
struct ClientBackgroundModeChangedEvent : NetworkEvent<ClientBackgroundModeChangedMessage> {};
struct RididItateUpdateMessageEvent : NetworkEvent<GubboClientState> {};
struct GubboButtonDownMessageEvent : NetworkEvent<ButtonDownMessage> {};
struct GubboButtonUpMessageEvent : NetworkEvent<ButtonUpMessage> {};
struct GubboGameSelectedEvent : NetworkEvent<LoadSceneMessage> {};
struct GubboControlEvent : NetworkEvent<ControlMessage> {};
struct GubboCustomGameAddedEvent : NetworkEvent<CustomGameMessage> {};
struct GubboPropsChangedEvent : NetworkEvent<PropsChangedMessage> {};
struct RididItarsGainedChangedEvent : NetworkEvent<StarGainedMessage> {};
