#pragma once
#include "game/characters/PlayerRenderers.h"
#include "game/foundation/Props.h"
#include "game/framework/contacts/BouncePlayerOnCollision.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "SSoccer.h"

// Behind its line the ball counts.
class SSoccerGoal : public InLevel<BRGameObject, ISSoccerSceneContextInjector> {
public:
    void OnCreate() override;
    void OnTriggerEnter(Collider& other) override;
    void OnFrame() override;

private:
    void OnDistributedTeam(const DistributedTeamEvent& event);

    EPlayerTeam m_TeamToScore = EPlayerTeam::One;
    std::vector<Ref<SceneObject>> m_Cushions; // in the colours of those who defend it
    Ref<SceneObject> m_Danger;                // shows while the ball is near; none: nothing does

    CLASS(SSoccerGoal, BRGameObject, m_TeamToScore, m_Cushions, m_Danger)
};

// Throws balls and flying apes back into the air. Whoever holds on to a sling only brushes it. The pitch is one piece, or balls would
// stumble over its seams; of its pads only the one that was hit moves.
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

// Each ball begins its own way.
class SSoccerBall : public RecoverableGameObject {
public:
    void OnFirstFrame() override;
    void OnContactStart(const Contact& contact) override;
    void KickOff(); // a little to one side

private:
    RandomSpan m_RandomHorizontalForce{-10, 10}; // newtons, for one step

    CLASS(SSoccerBall, RecoverableGameObject, m_RandomHorizontalForce)
};
