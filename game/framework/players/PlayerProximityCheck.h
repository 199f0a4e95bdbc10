#pragma once
#include "ServerPlayer.h"

// Tells who is near a character.
class PlayerProximityCheck : public BRMonoBehaviour, public ISceneContextInjector {
public:
    struct ClosestPlayerUpdate : BRBaseEvent {
        int32_t IDCompared = 0;          // whose surroundings were looked at
        Ref<ServerPlayer> closestPlayer; // none: nobody is near any more
    };

    // Metres; players that are not active do not count.
    std::vector<Ref<ServerPlayer>> GetAllPlayersWithinRangeUnsorted(int playerID, float range) const;
    void CheckClosestPlayerWithinRangeForID(int playerID, float range); // tells when it is somebody else than the last time
    void ClearClosestPlayer() { m_CurrentClosestPlayer = nullptr; }

    void OnCreate() override;

private:
    Ref<ServerPlayer> m_CurrentClosestPlayer;

    CLASS(PlayerProximityCheck, BRMonoBehaviour)
};

// Base of what sits beside a ServerPlayer and can be switched on and off with its own consequences.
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
