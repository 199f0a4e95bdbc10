#pragma once
#include "game/foundation/SpringValue.h"
#include "game/fx/ParticleList.h"
#include "game/level/spawns/ObjectSpawnerController.h"
#include "game/minigames/tug/TugNTugBall.h"
#include "TugOut.h"

// A target for balls: scores for the team that touched the ball last. Powered-up balls fly right through it, even if it is solid.
class TugOutScore : public InLevel<BRGameObject, ITugOutSceneContextInjector> {
public:
    enum class ScoringMode { TeamBased, BallBased };

    int32_t Points() const { return m_Points; }
    ParticleList::ParticleSystems Particle() const { return m_Particle; }
    void SetTeamToScore(EPlayerTeam team) { m_TeamToScore = team; }
    void LetThrough(const SceneObject& ball, bool through) const;

    void OnCreate() override;
    void OnContactStart(const Contact& contact) override;
    void OnTriggerEnter(Collider& other) override { Hit(other); }

private:
    void Hit(const Collider& by);
    void OnPowerUp(const TugNTugBallPowerUpOn& event) { LetThrough(*event.sender, true); }
    void OnPowerUpEnd(const TugnTugBallPowerUpOff& event) { LetThrough(*event.sender, false); }

    ScoringMode m_Mode = ScoringMode::BallBased;
    EPlayerTeam m_TeamToScore = EPlayerTeam::None; // scores in mode TeamBased, and for hits by anything but a TugOutBall
    int32_t m_Points = 1;
    ParticleList::ParticleSystems m_Particle = ParticleList::ParticleSystems::NONE;

    CLASS(TugOutScore, BRGameObject, m_Mode, m_TeamToScore, m_Points, m_Particle)
};

// Component for a spawn manager: all targets that it spawns score for one team.
class TugOutSpawnerTeamSetter : public BRGameObject {
public:
    void OnCreate() override;

private:
    void OnObjectSpawned(const ObjectSpawnerController::ObjectSpawnedEvent& event);

    EPlayerTeam m_Team = EPlayerTeam::None; // None: targets keep their own team

    CLASS(TugOutSpawnerTeamSetter, BRGameObject, m_Team)
};

// Tool for level designers: assigns all targets near it to one team.
class TugOutScoreObjectTool : public BRGameObject {
public:
    void OnFrame() override;

private:
    bool m_Change = false; // set to true to assign the targets; resets itself
    EPlayerTeam m_Team = EPlayerTeam::None;
    float m_Area = 2; // metres

    CLASS(TugOutScoreObjectTool, BRGameObject, m_Change, m_Team, m_Area)
};

// A vase that breaks when it is hit. It faces the camera.
class TugOutVase : public BRGameObject {
public:
    void Appear(); // as soon as no ball is near its position
    void Leave();
    void Break();
    bool IsWhole() const { return m_IsWanted; }

    void OnCreate() override;
    void OnFrame() override;

private:
    void StandUp();
    Routine DisableColliderCR();
    bool IsBallWithin(float distance) const;

    Ref<Transform> m_Looks;
    Ref<SceneObject> m_Inside; // shown when the vase breaks; may be null
    float m_LeansBack = 30;    // degrees, so that its number can be read from above
    ParticleList::ParticleSystems m_Pieces = ParticleList::ParticleSystems::PRT_OMNI_SINGLE_VASEBREAK;
    AudioList::Sounds m_Sound = AudioList::Sounds::GEN_VASE_BREAK;

    SpringValue m_Size{150, 9, 0};
    SpringValue m_Height{170, 8, 1}; // shrinks when a ball comes near
    bool m_IsWanted = false, m_IsThere = false;

    CLASS(TugOutVase, BRGameObject, m_Looks, m_Inside, m_LeansBack, m_Pieces, m_Sound)
};

// Its children are groups of vases, shown one at a time. A group is replaced when no vase with points is left in it, or when none of them
// has been hit for m_Patience. That time is much shorter for the last few vases, so that the field is not almost empty for long.
class TugOutVaseGroups : public BRGameObject {
public:
    void OnCreate() override;
    void OnFirstFrame() override { Show(); }
    void OnFrame() override;

private:
    void OnStart(const TugNTugBallCheckStart&) { m_IsPlayed = true; }
    std::vector<Ref<TugOutVase>> Group() const { return transform().Children().at(m_Group)->object->AllInChildren<TugOutVase>(); }
    void Show();
    void Clear();
    int GoodPoints() const; // points that can still be won

    float m_Patience = 4, m_Breath = .5f; // seconds; m_Breath is the pause between two groups

    bool m_IsPlayed = false, m_IsThere = false;
    int m_Group = 0, m_Worth = 0, m_Left = 0; // index of the group, all its points, and the points left
    float m_Since = 0;                        // seconds since the group appeared, was last hit or was removed

    CLASS(TugOutVaseGroups, BRGameObject, m_Patience, m_Breath)
};
