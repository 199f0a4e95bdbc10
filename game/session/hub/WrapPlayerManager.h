#pragma once
#include "game/framework/players/ServerPlayerManager.h"
#include "WrapServerSceneContext.h"

// Seats everybody who joins on the couch, and shows their photos on the television. Apes of those who leave wait for the next of their
// colour.
class WrapPlayerManager : public InLevel<ServerPlayerManager, IWrapSceneContextInjector> {
public:
    static constexpr Vector2 WidgetOffset{0, 460}; // of a player's face, in pixels above its seat

    Delegate<> OnWrapPlayerRemoved; // or was asked to go

    bool SupportsAI() const override { return ServerPlayerManager::SupportsAI() && m_CanAddAI; }
    void SetCanAddAI(bool canAdd) { m_CanAddAI = canAdd; }

    bool IsWaitingForPlayers() const;
    bool AreAllPlayerDone() const; // nobody is still at its photo
    bool CanShowRemoteUI() const;  // … or at least one is past it
    void ShowControlUIIfNotEmpty();
    void UpdateJoinMessages();

    using ServerPlayerManager::AddPlayer;
    void AddPlayer(const std::string& guid) override;
    void RemovePlayer(const std::string& guid) override;
    void DestroyPlayer(Ref<ServerPlayer> player) override;

    void OnCreate() override;

protected:
    Ref<ServerPlayer> CreatePlayer(Ref<PlayerData> data) override;
    void InitializePlayer(Ref<ServerPlayer> player, int playerIndex, Ref<PlayerData> data, Shared<GubboClientState> clientState) override;
    void SpawnPlayerToPosition(const std::string& guid) override;

private:
    void OnPhotoTaken(const PhotoTakenEvent& event);
    void OnAvatarData(const AvatarDataEvent& event);
    static void TakePhoto(ServerPlayer& player, const std::vector<uint8_t>& photo, bool showsName);
    void SetupAvatarWidget(ServerPlayer& player);

    std::vector<Ref<SceneObject>> m_JoinMessages; // one for each seat

    bool m_CanAddAI = true;
    std::map<std::string, int> m_PlayerToSpawnIndex;    // who sits where
    std::map<int32_t, Ref<ServerPlayer>> m_PlayersPool; // by colour

    CLASS(WrapPlayerManager, ServerPlayerManager, m_JoinMessages)
};
