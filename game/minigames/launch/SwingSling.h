#pragma once
#include "engine/animation/Animator.h"
#include "game/fx/RididiParticleSystem.h"
#include "game/level/triggers/PlayerConditions.h"

class SwingPlayer;
class SwingRope;

// What apes swing on. Each of them gets a rope of its own, so several may whirl round one sling.
class SwingSling : public BRGameObject {
public:
    enum class ESwingSlingRotation { Auto, CounterClockwise, Clockwise }; // Auto: as the ape comes

    void AttachPlayer(SwingPlayer& player, bool useFakeRope, bool rotateDefaultDirection);
    void ReattachPlayer(SwingPlayer& player); // its rope is tight again
    void ReleasePlayer(SwingPlayer& player);
    Ref<SwingRope> RopeOf(const SwingPlayer& player) const; // none: it does not hang here
    bool HasPlayer(const SwingPlayer& player) const { return RopeOf(player) != nullptr; }
    void PlayPlayerParticles(const SwingPlayer& player); // the player can reach it now

    bool m_CalculateRotationDirection = true; // whirls them as fast and the way they come; else slowly at first, and clockwise
    bool m_AcceleratePlayer = true;           // faster and faster
    float m_Rim = .5f;                        // metres from its middle, where hands hold it

private:
    Ref<SceneObject> m_RopeTemplate;
    Ref<Animator> m_VisualAnim;                                        // none: it keeps still
    Ref<RididiParticleSystem> m_AttachParticles;                       // …
    ESwingSlingRotation m_InitialRotation = ESwingSlingRotation::Auto; // of the first ride after a fall

    std::map<int32_t, Ref<SwingRope>> m_Ropes; // by the player's place in the order of joining
    double m_GlowsUntil = 0;                   // game time

    CLASS(SwingSling, BRGameObject, m_CalculateRotationDirection, m_AcceleratePlayer, m_Rim, m_RopeTemplate, m_VisualAnim,
          m_AttachParticles, m_InitialRotation)
};

// A player touches it while it hangs on a certain sling.
class PlayerColliderAttachedToSlingCondition : public PlayerColliderCondition {
public:
    void SetConditionFulfilled(bool remainFulfilled, Ref<SceneObject> triggeringObject, bool forcedFulfill) override;

private:
    Ref<SwingSling> m_Sling; // none: it never holds
    CLASS(PlayerColliderAttachedToSlingCondition, PlayerColliderCondition, m_Sling)
};
