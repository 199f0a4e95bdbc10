#pragma once
#include "FlagObject.h"
#include "game/framework/contacts/BouncePlayerOnCollision.h"
#include "game/framework/contacts/CollisionEventSender.h"

// What players tell of themselves and the pole
struct PlayerAttachingStartedEvent : BRBaseEvent {
    Ref<FlagPullPlayer> Player;
    Vector3 Position;
};
struct PlayerAttachedToPoleEvent : BRBaseEvent {
    Ref<FlagPullPlayer> Player;
    Vector3 Position;
};
struct PlayerDetachedFromPoleEvent : BRBaseEvent {
    Ref<FlagPullPlayer> Player;
};

// The referee: decides who is knocked off, moves the flags, and lets the owner of one at the top score.
class FlagPullPole : public InLevel<BRGameObject, IFlagPullSceneContextInjector> {
public:
    Ref<Transform> PoleTop, PoleBottom; // between which flags move

    Ref<Transform> WayOf(const FlagPullPlayer& player) const;
    Ref<FlagRing> RingAt(Vector3 place) const { return place.x < transform().Position().x ? m_LeftRing : m_RightRing; } // on its side
    Ref<FlagRing> RingBeside(const FlagPullPlayer& player) const { return RingAt(player.Wobbler()->PinPoint()); }
    void ForcePlayerOffPole(FlagPullPlayer& player);
    void StopFlagInteraction(); // the time is up

    void OnCreate() override;
    void OnDestroy() override;

private:
    void OnPlayersInitialized(const ServerPlayerManager::PlayersInitializedEvent& event);
    void OnPlayerAttachingStarted(const PlayerAttachingStartedEvent& event);
    void OnPlayerAttachedToPole(const PlayerAttachedToPoleEvent& event);
    void OnPlayerDetachedFromPole(const PlayerDetachedFromPoleEvent& event);
    void OnBottomEntered(Collider& other, Ref<SceneObject>);
    void PlayerBottomPoleInteraction(FlagPullPlayer& player);
    void OnFlagAtTop(FlagObject& flag);
    Ref<FlagObject> HangFlag(FlagPullPlayer& player);
    void StopSlidingSfx();

    Ref<SceneObject> m_FlagPrefab;
    std::vector<Ref<Transform>> m_Ways; // a flag's upper end with the star above it, from left to right like the points; none: PoleTop
    Ref<FlagRing> m_LeftRing, m_RightRing;
    Ref<Transform> PolePlayerTarget;         // how far down apes slide
    float m_BottomRadius = .6f;              // metres above it in which nobody holds
    Ref<CollisionEventSender> BottomTrigger; // throws off whoever stands in it; none: one may stand at its foot
    Ref<Animator> m_PoleAnimator;            // none: it stands firm

    std::map<std::string, Ref<FlagObject>> m_FlagObjects; // by player
    AudioClipHandle m_SlidingOnPoleClipHandle;
    bool m_PreventFlagInteraction = false;

    CLASS(FlagPullPole, BRGameObject, PoleTop, PoleBottom, PolePlayerTarget, m_FlagPrefab, m_Ways, m_LeftRing, m_RightRing, m_BottomRadius,
          BottomTrigger, m_PoleAnimator)
};

// A zone that throws off whoever comes into it.
class FlagPullPoleDetacher : public InLevel<BRGameObject, IFlagPullSceneContextInjector> {
public:
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerStay(Collider& other) override; // somebody may get hold of the pole in it

private:
    void Throw(FlagPullPlayer& player);

    std::string m_AnimationTrigger; // how they look after that; empty: as always

    CLASS(FlagPullPoleDetacher, BRGameObject, m_AnimationTrigger)
};

// A springy plant; those that hang are weaker.
class FlagPullBouncingPlant : public InLevel<BouncePlayerOnCollision, IFlagPullSceneContextInjector> {
protected:
    void GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint) override;
    float DownFactor() const override { return flagPullSceneContext->FlagPullRules()->BongoDownFactor; }

    CLASS(FlagPullBouncingPlant, BouncePlayerOnCollision, m_OtherCollidersInPrefab, m_ExtraForceSpan, m_ExtraForceMultiplier, m_SoundToPlay,
          m_OnHitAnimationTrigger, m_Animator)
};
