#pragma once
#include "FlagObject.h"
#include "game/framework/contacts/BouncePlayerOnCollision.h"
#include "game/framework/contacts/CollisionEventSender.h"

// Events that players raise when they attach to the pole or leave it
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

// The pole, which also acts as the referee: it decides who is knocked off, moves the flags, and awards the points for a flag at the top.
class FlagPullPole : public InLevel<BRGameObject, IFlagPullSceneContextInjector> {
public:
    Ref<Transform> PoleTop, PoleBottom; // between which flags move

    Ref<Transform> FlagPathTop(const FlagPullPlayer& player) const;
    // The ring on that side of the pole.
    Ref<FlagRing> RingAt(Vector3 place) const { return place.x < transform().Position().x ? m_LeftRing : m_RightRing; }
    Ref<FlagRing> RingBeside(const FlagPullPlayer& player) const { return RingAt(player.Wobbler()->PinPoint()); }
    void ForcePlayerOffPole(FlagPullPlayer& player);
    void StopFlagInteraction(); // called when the time is up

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
    // Upper end of each flag's path, with its star, left to right like the scores. Empty: PoleTop.
    std::vector<Ref<Transform>> m_FlagPathTops;
    Ref<FlagRing> m_LeftRing, m_RightRing;
    Ref<Transform> PolePlayerTarget;         // how far down apes slide
    float m_BottomRadius = .6f;              // metres above PolePlayerTarget in which apes cannot hold on
    Ref<CollisionEventSender> BottomTrigger; // throws off apes that stand in it; null: apes may stand at the foot of the pole
    Ref<Animator> m_PoleAnimator;            // null: the pole does not move

    std::map<std::string, Ref<FlagObject>> m_FlagObjects; // by the player's GUID
    AudioClipHandle m_SlidingOnPoleClipHandle;
    bool m_PreventFlagInteraction = false;

    CLASS(FlagPullPole, BRGameObject, PoleTop, PoleBottom, PolePlayerTarget, m_FlagPrefab, m_FlagPathTops, m_LeftRing, m_RightRing,
          m_BottomRadius, BottomTrigger, m_PoleAnimator)
};

// A zone that throws off every ape that enters it.
class FlagPullPoleDetacher : public InLevel<BRGameObject, IFlagPullSceneContextInjector> {
public:
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerStay(Collider& other) override; // an ape may attach to the pole inside the zone

private:
    void Throw(FlagPullPlayer& player);

    std::string m_AnimationTrigger; // animation of apes that are thrown off; empty: the usual one

    CLASS(FlagPullPoleDetacher, BRGameObject, m_AnimationTrigger)
};

// A springy plant. Plants that hang upside down are weaker.
class FlagPullBouncingPlant : public InLevel<BouncePlayerOnCollision, IFlagPullSceneContextInjector> {
protected:
    void GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint) override;
    float DownFactor() const override { return flagPullSceneContext->FlagPullRules()->BongoDownFactor; }

    CLASS(FlagPullBouncingPlant, BouncePlayerOnCollision, m_OtherCollidersInPrefab, m_ExtraForceSpan, m_ExtraForceMultiplier, m_SoundToPlay,
          m_OnHitAnimationTrigger, m_Animator)
};
