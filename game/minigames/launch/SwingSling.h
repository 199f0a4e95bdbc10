#pragma once
#include "engine/animation/Animator.h"
#include "game/fx/RididiParticleSystem.h"
#include "game/level/triggers/PlayerConditions.h"

class SwingPlayer;
class SwingRope;

// A sling for apes to swing on. Each ape gets its own rope, so several can whirl round one sling.
class SwingSling : public BRGameObject {
public:
    enum class ESwingSlingRotation { Auto, CounterClockwise, Clockwise }; // Auto: as the ape arrives

    void AttachPlayer(SwingPlayer& player, bool useFakeRope, bool rotateDefaultDirection);
    void ReattachPlayer(SwingPlayer& player); // tightens its rope at the present distance
    void ReleasePlayer(SwingPlayer& player);
    Ref<SwingRope> RopeOf(const SwingPlayer& player) const; // null: it does not hang here
    bool HasPlayer(const SwingPlayer& player) const { return RopeOf(player) != nullptr; }
    void PlayPlayerParticles(const SwingPlayer& player); // shows that the player can reach the sling now

    bool m_CalculateRotationDirection = true; // apes keep their speed and direction; false: they start slowly and clockwise
    bool m_AcceleratePlayer = true;           // the rotation gets faster and faster
    float m_Rim = .5f;                        // metres from the centre to where hands hold the sling

private:
    Ref<SceneObject> m_RopeTemplate;
    Ref<Animator> m_VisualAnim;                                        // null: no animation
    Ref<RididiParticleSystem> m_AttachParticles;                       // null: no particles
    ESwingSlingRotation m_InitialRotation = ESwingSlingRotation::Auto; // of the first ride after the start or a respawn

    std::map<int32_t, Ref<SwingRope>> m_Ropes; // by PlayerID
    double m_GlowsUntil = 0;                   // game time

    CLASS(SwingSling, BRGameObject, m_CalculateRotationDirection, m_AcceleratePlayer, m_Rim, m_RopeTemplate, m_VisualAnim,
          m_AttachParticles, m_InitialRotation)
};

// Fulfilled when a player touches the collider while hanging on a certain sling.
class PlayerColliderAttachedToSlingCondition : public PlayerColliderCondition {
public:
    void SetConditionFulfilled(bool remainFulfilled, Ref<SceneObject> triggeringObject, bool forcedFulfill) override;

private:
    Ref<SwingSling> m_Sling; // null: never fulfilled
    CLASS(PlayerColliderAttachedToSlingCondition, PlayerColliderCondition, m_Sling)
};
