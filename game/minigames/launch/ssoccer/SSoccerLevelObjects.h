#pragma once
#include "game/characters/PlayerRenderers.h"
#include "game/foundation/Props.h"
#include "game/framework/contacts/BouncePlayerOnCollision.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "SSoccer.h"

// A goal: m_TeamToScore gets a point when the ball is behind its line.
class SSoccerGoal : public InLevel<BRGameObject, ISSoccerSceneContextInjector> {
public:
    void OnCreate() override;
    void OnTriggerEnter(Collider& other) override;
    void OnFrame() override;

private:
    void OnDistributedTeam(const DistributedTeamEvent& event);

    EPlayerTeam m_TeamToScore = EPlayerTeam::One;
    std::vector<Ref<SceneObject>> m_Cushions; // in the colours of the defending team
    Ref<SceneObject> m_Danger;                // shown while the ball is near; may be null

    CLASS(SSoccerGoal, BRGameObject, m_TeamToScore, m_Cushions, m_Danger)
};

// The ground: throws balls and flying apes back into the air, but not apes that hold on to a sling. The pitch is a single collider, because
// balls would stumble over seams. Of its visible pads, only the one that was hit moves.
class SSoccerGround : public InLevel<BouncePlayerOnCollision, ISSoccerSceneContextInjector> {
public:
    void OnContactStart(const Contact& contact) override;
    void OnContactStay(const Contact& contact) override { Bounce(contact); }

protected:
    void GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint) override;

private:
    bool Bounce(const Contact& contact);

    CLASS(SSoccerGround, BouncePlayerOnCollision, m_OtherCollidersInPrefab, m_ExtraForceSpan, m_ExtraForceMultiplier, m_SoundToPlay,
          m_OnHitAnimationTrigger, m_Animators)
};

// A ball that starts with a random sideways push.
class SSoccerBall : public RecoverableGameObject {
public:
    void OnFirstFrame() override;
    void OnContactStart(const Contact& contact) override;
    void KickOff(); // pushes it a little to one side

private:
    RandomSpan m_RandomHorizontalForce{-10, 10}; // newtons, for one physics step

    CLASS(SSoccerBall, RecoverableGameObject, m_RandomHorizontalForce)
};
