#pragma once
#include "game/foundation/BREvents.h"
#include "GubboClientState.h"
#include "WireMessages.h"

// The event (BREvents) that announces a received message. Messages to AI players raise the same events directly, without being sent.
template<class M>
struct NetworkEvent : BRBaseEvent {
    std::string PlayerGuid; // the sender; for messages to AI players, the receiver
    Shared<M> Message;
    std::optional<NetworkReader> networkReader; // the payload, which listeners can read into an object of their own; empty for AI players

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
