#pragma once
#include "game/audio/AudioHelper.h"
#include "game/framework/players/ServerPlayer.h"
#include "game/session/SceneLoader.h"

// Throws players back when they run into the object: a drum, a plant, a cushion. Subclasses define how the force is applied to the player.
class BouncePlayerOnCollision : public BRGameObject, public ISceneContextInjector {
public:
    void OnCreate() override;
    void OnContactStart(const Contact& contact) override;

protected:
    virtual void OnInit(); // called when the level starts
    virtual void GiveForce(Vector3 forceVector, ServerPlayer& player, Vector3 hitPoint) = 0;
    virtual float DownFactor() const { return 1; } // multiplies the force when the object hangs upside down
    float GetPositionForceFactor() const { return transform().Up().y > 0 ? 1 : DownFactor(); }
    void SetAnimatorTrigger(const std::string& name);
    // The body's velocity, reflected by the surface without losing speed. Always 0 along the axes on which the body is frozen.
    Vector3 ReflectedVelocity(const Contact& contact, const RigidBody& body) const;

    std::vector<Ref<Collider>> m_OtherCollidersInPrefab; // the players' limbs pass through these and m_Collider
    bool m_IgnoreRespawningPlayers = true;
    Vector2 m_ExtraForceSpan; // force on a slow player (x) and on a fast one (y)
    float m_ExtraForceMultiplier = 1;
    AudioList::Sounds m_SoundToPlay = AudioList::Sounds::NONE;
    std::string m_OnHitAnimationTrigger;
    Ref<Animator> m_Animator; // null: the one on its object, or the first one below its parent
    std::vector<Ref<Animator>> m_Animators;

    Ref<Collider> m_Collider; // its own

private:
    void OnStartGame(const SceneLoader::StartGameEvent&) { OnInit(); }

    std::map<Ref<ServerPlayer>, double> m_LastThrow; // game time

    CLASS(BouncePlayerOnCollision, BRGameObject, m_OtherCollidersInPrefab, m_IgnoreRespawningPlayers, m_ExtraForceSpan,
          m_ExtraForceMultiplier, m_SoundToPlay, m_OnHitAnimationTrigger, m_Animator, m_Animators)
};
