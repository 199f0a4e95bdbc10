#pragma once
#include "game/audio/AudioHelper.h"
#include "game/framework/players/ServerPlayer.h"
#include "game/session/SceneLoader.h"

// Throws players away when they run into it: drums, plants, cushions. Each kind says how the force reaches the character.
class BouncePlayerOnCollision : public BRGameObject, public ISceneContextInjector {
public:
    void OnCreate() override;
    void OnContactStart(const Contact& contact) override;

protected:
    virtual void OnInit(); // the level begins
    virtual void GiveForce(Vector3 forceVector, ServerPlayer& player, Vector3 hitPoint) = 0;
    virtual float DownFactor() const { return 1; } // of the force, when it hangs upside down
    float GetPositionForceFactor() const { return transform().Up().y > 0 ? 1 : DownFactor(); }
    void SetAnimatorTrigger(const std::string& name);
    Vector3 WayBack(const Contact& contact, const RigidBody& body) const; // as fast as it came, and never along an axis that it keeps to

    // For subclasses to list in front of their own fields: an abstract class makes no objects.
    std::vector<Ref<Collider>> m_OtherCollidersInPrefab; // the players' limbs pass through these and its own
    bool m_IgnoreRespawningPlayers = true;
    Vector2 m_ExtraForceSpan; // strength for one who stands, and for one who is fast
    float m_ExtraForceMultiplier = 1;
    AudioList::Sounds m_SoundToPlay = AudioList::Sounds::NONE;
    std::string m_OnHitAnimationTrigger;
    Ref<Animator> m_Animator; // the nearest one, if none is set
    std::vector<Ref<Animator>> m_Animators;

    Ref<Collider> m_Collider; // its own

private:
    void OnStartGame(const SceneLoader::StartGameEvent&) { OnInit(); }

    std::map<Ref<ServerPlayer>, double> m_LastThrow; // game time

    CLASS(BouncePlayerOnCollision, BRGameObject, m_OtherCollidersInPrefab, m_IgnoreRespawningPlayers, m_ExtraForceSpan,
          m_ExtraForceMultiplier, m_SoundToPlay, m_OnHitAnimationTrigger, m_Animator, m_Animators)
};
