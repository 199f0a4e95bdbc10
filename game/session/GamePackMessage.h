#pragma once
#include "game/net/NetworkEvent.h"
#include "MinigameConfig.h"

// Starts a game pack. Used only inside the host: over the network, only the pack's name would arrive.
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
struct GubboRandomGamePackSelectedEvent : NetworkEvent<LevelMessage> {}; // asks the living room to start a blitz, a quick mix of games
