#pragma once
#include "game/framework/players/ServerPlayerManager.h"
#include "WrapServerSceneContext.h"

// Gives everybody who joins a seat on the couch, and shows their photos on the television. The ape of a player who leaves is hidden and
// reused for the next player of that colour.
class WrapPlayerManager : public InLevel<ServerPlayerManager, IWrapSceneContextInjector> {
public:
    static constexpr Vector2 WidgetOffset{0, 460}; // in pixels, from a player's ape to the photo above it

    Delegate<> OnWrapPlayerRemoved; // a player was removed, or lost the phone and is now played by AI

    bool SupportsAI() const override { return ServerPlayerManager::SupportsAI() && m_CanAddAI; }
    void SetCanAddAI(bool canAdd) { m_CanAddAI = canAdd; }

    bool IsWaitingForPlayers() const;
    bool AreAllPlayerDone() const; // every human player has a photo
    bool CanShowRemoteUI() const;  // at least one phone is not taking a photo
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
    static void AcceptPhoto(ServerPlayer& player, const std::vector<uint8_t>& photo, bool showsName);
    void SetupAvatarWidget(ServerPlayer& player);

    std::vector<Ref<SceneObject>> m_JoinMessages; // one for each seat

    bool m_CanAddAI = true;
    std::map<std::string, int> m_PlayerToSpawnIndex;    // seat index by player
    std::map<int32_t, Ref<ServerPlayer>> m_PlayersPool; // hidden apes for reuse, by colour

    CLASS(WrapPlayerManager, ServerPlayerManager, m_JoinMessages)
};
