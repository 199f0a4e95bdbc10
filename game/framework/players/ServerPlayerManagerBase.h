#pragma once
#include "game/framework/level/SceneContext.h"
#include "game/net/ServersideClientStateManager.h"
#include "ServerPlayer.h"

class SpawnManager;

// Owns the characters of a level: creates one for every player, places them, and lets an AI control a character while its phone is
// disconnected.
class ServerPlayerManagerBase : public BRGameObject, public ISceneContextInjector {
public:
    struct PlayersInitializedEvent : BRBaseEvent { // all characters are created and placed
        std::vector<Ref<ServerPlayer>> Players;    // in the order of joining
    };
    using PlayerAIToggledEvent = ::PlayerAIToggledEvent;

    Ref<SpawnManager> PlayerSpawnManager;
    Delegate<Ref<ServerPlayer>> OnPlayerAdded, OnPlayerRemoved;

    // Finding players
    const std::vector<Ref<ServerPlayer>>& Players() const { return m_OrderedPlayers; } // in the order of joining
    std::vector<Ref<ServerPlayer>> CurrentlyHumanPlayers() const;
    int PlayerCount() const { return static_cast<int>(m_OrderedPlayers.size()); }
    bool HasPlayer(const std::string& guid) const { return m_Players.contains(guid); }
    Ref<ServerPlayer> GetPlayerFromGuid(const std::string& guid) const; // unknown guid: null, and logs an error
    template<class T>
    Ref<T> GetPlayerFromGuid(const std::string& guid) const
    {
        return GetPlayerFromGuid(guid).template As<T>();
    }
    Ref<ServerPlayer> GetPlayerFromIndex(int index) const;
    bool IsPlayerIdValid(int index) const;
    bool IsPlayerIdValid(const std::string& guid) const;
    Ref<PlayerData> GetDataForPlayer(const std::string& guid) const;

    // All characters, in the order of joining
    void ChangePlayerState(const std::string& guid, EnumValue state);
    void ChangeAllPlayerState(EnumValue state);
    template<class T = ServerPlayer, class Action> // ForEach<Pongist>([](Pongist& player) { … }): all must be of that class
    void ForEach(const Action& action) const
    {
        for (const Ref<ServerPlayer>& player : std::vector(m_OrderedPlayers))
            action(*player.template As<T>());
    }

    // Joining and leaving
    virtual bool SupportsAI() const { return m_NPCPrefab != nullptr; }
    virtual void Initialise(); // creates and places all characters; called before the first frame if m_InitialiseOnStart is set
    virtual void AddPlayer(const std::string& guid) { AddPlayer(GetDataForPlayer(guid), true); }
    void AddPlayer(Ref<PlayerData> data, bool setPosition);
    virtual void DestroyPlayer(Ref<ServerPlayer> player);
    virtual void RemovePlayer(const std::string& guid); // called when the phone disconnects
    void AddOrRestorePlayer(const std::string& guid);   // called when the phone connects or reconnects
    void SetControlledByAI(const std::string& guid, bool useAI);
    void AddAIToPlayer(Ref<ServerPlayer> player);

    // Placing
    virtual void ResetPlayer(const std::string& guid);
    virtual void ResetPlayers();
    virtual void UpdateAlivePlayers(); // tells the phones who is still in play

    // What phones show
    Ref<ServersideClientStateManager> ClientStatesManager() const { return m_ClientStatesManager; }
    void UpdateAllClientStatesUI(EnumValue state) { m_ClientStatesManager->UpdateAllClientStatesUI(state); }
    void ToggleClientBongoTimeAll(bool toggled) { m_ClientStatesManager->SetAllBongoTimeToggled(toggled); }
    void ToggleClientBongoTime(const std::string& guid, bool toggled) { m_ClientStatesManager->SetBongoTimeToggled(guid, toggled); }
    void ToggleClientCoconutOwnershipAll(bool toggled) { m_ClientStatesManager->SetAllCoconutOwnedToggled(toggled); }
    void ToggleClientCoconutOwnership(const std::string& guid, bool toggled)
    {
        m_ClientStatesManager->SetCoconutOwnedToggled(guid, toggled);
    }
    void SetClientCurrentGameMechanicAll(ECoreMechanic mechanic, bool showTapText);
    void SetClientSpecificGameParamAll(uint8_t parameter) { m_ClientStatesManager->SetAllGameSpecificParam(parameter); }
    void SetClientSpecificGameParam(const std::string& guid, uint8_t parameter)
    {
        m_ClientStatesManager->SetGameSpecificParam(guid, parameter);
    }

    void OnCreate() override;
    void OnFirstFrame() override;
    void OnDestroy() override;

protected:
    virtual std::vector<Ref<PlayerData>> GetOrderedPlayerData(std::vector<Ref<PlayerData>> players) { return players; }
    virtual Ref<ServerPlayer> CreatePlayer(Ref<PlayerData> data);
    virtual void InitializePlayer(Ref<ServerPlayer> player, int playerIndex, Ref<PlayerData> data, Shared<GubboClientState> clientState);
    virtual void OnPlayersCreated() {}     // the characters exist, but are not placed yet
    virtual void OnPlayersInitialized() {} // the characters are placed
    virtual void SpawnPlayerToPosition(const std::string& guid);
    virtual Vector3 DisplacementPositionForPlayer(int playerIndex) const; // far away, so that it blocks no spawn point
    virtual void AddedOrRestoredPlayer(const std::string& guid) {}
    virtual void OnRestorePlayerState(const std::string& guid); // called when a phone connects that has no client state
    virtual void RemovePlayerState(const std::string& guid) { m_ClientStatesManager->RemoveState(guid); }

    static void Place(ServerPlayer& player, Vector3 position, Quaternion rotation); // also stops the player's body
    void Forget(const Ref<ServerPlayer>& player); // removes the player from the lists without destroying it
    Ref<SceneObject> PlayerPrefab() const { return m_PlayerPrefab; }

private:
    struct SavedPlace {
        Vector3 position; // local to the spawn manager, which may move
        Quaternion rotation;
    };

    bool m_InitialiseOnStart = true;
    bool m_CanAddPlayers = false; // true: players who join while the level runs get a character
    Ref<SceneObject> m_PlayerPrefab, m_NPCPrefab;

    Ref<ServersideClientStateManager> m_ClientStatesManager;
    std::map<std::string, Ref<ServerPlayer>> m_Players;
    std::vector<Ref<ServerPlayer>> m_OrderedPlayers;
    std::map<Ref<ServerPlayer>, SavedPlace> m_SavedSpawnPoints;

    CLASS(ServerPlayerManagerBase, BRGameObject, m_InitialiseOnStart, m_CanAddPlayers, m_PlayerPrefab, m_NPCPrefab, PlayerSpawnManager)
};
