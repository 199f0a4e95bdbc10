#pragma once
#include "ServerPlayer.h"

// Finds the players near a character.
class PlayerProximityCheck : public BRMonoBehaviour, public ISceneContextInjector {
public:
    struct ClosestPlayerUpdate : BRBaseEvent {
        int32_t IDCompared = 0;          // the player whose surroundings were checked
        Ref<ServerPlayer> closestPlayer; // null: no player is near any more
    };

    // Ranges are in metres. Inactive players do not count.
    std::vector<Ref<ServerPlayer>> GetAllPlayersWithinRangeUnsorted(int playerID, float range) const;
    void CheckClosestPlayerWithinRangeForID(int playerID, float range); // raises ClosestPlayerUpdate on a change
    void ClearClosestPlayer() { m_CurrentClosestPlayer = nullptr; }

    void OnCreate() override;

private:
    Ref<ServerPlayer> m_CurrentClosestPlayer;

    CLASS(PlayerProximityCheck, BRMonoBehaviour)
};

// Base of components on a ServerPlayer's object that can be activated and deactivated. Subclasses react in `OnSetActive`.
class PlayerBaseComponent : public BRGameObject, public ISceneContextInjector {
public:
    bool Active() const { return b_Active; }
    virtual void SetActive(bool active);
    virtual void OnSetActive() {}

    void OnCreate() override;
    void OnFirstFrame() override;

protected:
    Ref<ServerPlayer> m_ServerPlayer;
    Ref<PlayerAvatarView> m_AvatarView;

private:
    bool b_Active = false;

    CLASS(PlayerBaseComponent, BRGameObject)
};
