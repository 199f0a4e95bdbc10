#pragma once
#include "game/net/NetworkEvent.h"
#include "MinigameConfig.h"

// Starts a pack. Stays on the host; on the wire a pack would be its name alone.
struct GamePackMessage : LevelMessage {
    Ref<::GamePack> GamePack;

    void Serialize(NetworkWriter& to) const override { to.Text(GamePack->GamePackName); }
    void Deserialize(NetworkReader& from) override
    {
        GamePack = New<::GamePack>();
        GamePack->GamePackName = from.Text();
    }
};
struct GubboGamePackSelectedEvent : NetworkEvent<GamePackMessage> {};
struct GubboRandomGamePackSelectedEvent : NetworkEvent<LevelMessage> {}; // asks the hub for a blitz of generated games
