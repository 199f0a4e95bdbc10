#pragma once
#include "game/level/hazards/Bouncers.h"
#include "game/level/items/PickupObjectBase.h"
#include "Jumper.h"

// A cube that gives points to apes that fly into it. They stick to it for a moment and respawn.
class JumperScoreCube : public InLevel<BRGameObject, IJumperSceneContextInjector> {
public:
    int32_t Points() const { return m_Points; }

    void OnTriggerEnter(Collider& other) override;
    void OnDisable() override; // releases all apes

private:
    Routine ReleaseFromScoreCube(Ref<JumperPlayer> player);
    void RespawnPlayer(Ref<JumperPlayer> player);
    void SpreadPlayers() const; // so that each ape and its points are visible

    int32_t m_Points = 1;
    AudioList::Sounds m_SFX = AudioList::Sounds::NONE;
    ParticleList::ParticleSystems m_VFX = ParticleList::ParticleSystems::NONE;
    Vector3 m_VFXUpVector{0, 1, 0};
    Ref<Animator> m_Animator; // gets the trigger "Hit"; may be null

    std::vector<Ref<JumperPlayer>> m_PlayersWaitingForRespawn; // from left to right

    CLASS(JumperScoreCube, BRGameObject, m_Points, m_SFX, m_VFX, m_VFXUpVector, m_Animator)
};

// Keeps an object flying at constant speed while a force changes its direction.
class JumperForceForSling : public BRGameObject {
public:
    void OnPhysicsStep() override;

private:
    Vector3 m_RelativeForce{0}; // newtons
    float m_MaxSpeed = 1;       // metres per second

    CLASS(JumperForceForSling, BRGameObject, m_RelativeForce, m_MaxSpeed)
};

// An item that costs the player a point.
class JumperCollectibleItem : public PickupObjectBase {
public:
    bool CanPickup(ServerPlayer&) override { return true; }
    void OnPickup(ServerPlayer& player) override;

private:
    SwingPlayer::EScoreType m_ScoreType = SwingPlayer::EScoreType::BANANA;

    CLASS(JumperCollectibleItem, PickupObjectBase, m_ScoreType)
};

// A glowing drum that throws apes that have missed back into the air. It is weaker when it hangs upside down.
class JumperBongoExtraForce : public InLevel<GlowingBouncingBongo, IJumperSceneContextInjector> {
public:
    void OnContactStay(const Contact& contact) override; // no ape can stay lying on it
    float GetGlowingDuration() const override { return 5; }

protected:
    void OnInit() override;
    void GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint) override;
    float DownFactor() const override { return jumperSceneContext->JumperRules()->BongoDownFactor; }

    CLASS(JumperBongoExtraForce, GlowingBouncingBongo)
};
