#pragma once
#include "engine/render/Renderer.h"
#include "FlagPull.h"
#include "game/framework/contacts/BouncePlayerOnCollision.h"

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

// A player's flag: rises while its owner slides, rests, and falls.
class FlagObject : public Component {
public:
    Delegate<FlagObject&> AtTop;

    void Configure(Ref<FlagPullPlayer> player, Ref<FlagPullPole> pole, Ref<Transform> rope);
    Ref<FlagPullPlayer> Owner() const { return m_Owner; }
    void Rise(float metres);
    void Rest();
    bool IsMoving() const { return m_IsMoving; }
    Ref<Transform> Rope() const { return m_Rope; }
    void Triumph();            // shows off, and goes
    void AppearAfterTriumph(); // of the one before it: nobody has two flags

    void OnPhysicsStep() override;
    void OnAfterFrame() override;

private:
    Routine TriumphCR();

    Ref<Transform> FlagParent; // all that is seen
    Ref<SceneObject> RiseSign; // while it rises
    Ref<LineRenderer> Pulled;  // … from its owner, who slides down, over the yard

    Ref<FlagPullPlayer> m_Owner;
    Ref<FlagPullPole> m_Pole;
    bool m_IsMoving = false, m_HasWon = false;
    Ref<Transform> m_Rope;        // from the yard above it, where its points stand
    float m_TargetHeight = 0;     // metres
    float m_DropDelayCounter = 0; // seconds that it has rested

    CLASS(FlagObject, Component, FlagParent, RiseSign, Pulled)
};

// The referee: decides who is knocked off, moves the flags, and lets the owner of one at the top score.
class FlagPullPole : public InLevel<BRGameObject, IFlagPullSceneContextInjector> {
public:
    Ref<Transform> PoleTop, PoleBottom; // between which flags move

    Ref<Transform> RopeOf(const FlagPullPlayer& player) const { return m_Ropes.at(player.PlayerID % m_Ropes.size()); }
    void ForcePlayerOffPole(FlagPullPlayer& player);
    void StopFlagInteraction(); // the time is up

    void OnCreate() override;
    void OnDestroy() override;

private:
    void OnPlayersInitialized(const ServerPlayerManager::PlayersInitializedEvent& event);
    void OnPlayerAttachingStarted(const PlayerAttachingStartedEvent& event);
    void OnPlayerAttachedToPole(const PlayerAttachedToPoleEvent& event);
    void OnPlayerDetachedFromPole(const PlayerDetachedFromPoleEvent& event);
    void PlayerBottomPoleInteraction(FlagPullPlayer& player);
    void OnFlagAtTop(FlagObject& flag);
    Ref<FlagObject> HangFlag(FlagPullPlayer& player);
    void StopSlidingSfx();

    Ref<SceneObject> m_FlagPrefab;
    std::vector<Ref<Transform>> m_Ropes; // one for each player's flag, from left to right like the points
    Ref<Transform> PolePlayerTarget;     // how far down apes slide
    float m_BottomRadius = .6f;          // metres above it in which nobody holds
    Ref<Animator> m_PoleAnimator;        // none: it stands firm

    std::map<std::string, Ref<FlagObject>> m_FlagObjects; // by player
    AudioClipHandle m_SlidingOnPoleClipHandle;
    bool m_PreventFlagInteraction = false;

    CLASS(FlagPullPole, BRGameObject, PoleTop, PoleBottom, PolePlayerTarget, m_FlagPrefab, m_Ropes, m_BottomRadius, m_PoleAnimator)
};

// A zone that throws off whoever comes into it while clinging to the pole.
class FlagPullPoleDetacher : public InLevel<BRGameObject, IFlagPullSceneContextInjector> {
public:
    void OnTriggerEnter(Collider& other) override;

    CLASS(FlagPullPoleDetacher, BRGameObject)
};

// A springy plant; those that hang are weaker.
class FlagPullBouncingPlant : public InLevel<BouncePlayerOnCollision, IFlagPullSceneContextInjector> {
protected:
    void GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint) override;
    float GetPositionForceFactor() const override;

    CLASS(FlagPullBouncingPlant, BouncePlayerOnCollision, m_OtherCollidersInPrefab, m_ExtraForceSpan, m_ExtraForceMultiplier, m_SoundToPlay,
          m_OnHitAnimationTrigger, m_Animator)
};
