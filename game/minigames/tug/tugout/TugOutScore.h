#pragma once
#include "game/foundation/SpringValue.h"
#include "game/fx/ParticleList.h"
#include "game/level/spawns/ObjectSpawnerController.h"
#include "game/minigames/tug/TugNTugBall.h"
#include "TugOut.h"

// What balls are sent into: counts for the team that has touched the ball last. Burning balls fly right through, even if it is solid.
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
    EPlayerTeam m_TeamToScore = EPlayerTeam::None; // whoever hits it; and of what is no ball
    int32_t m_Points = 1;
    ParticleList::ParticleSystems m_Particle = ParticleList::ParticleSystems::NONE;

    CLASS(TugOutScore, BRGameObject, m_Mode, m_TeamToScore, m_Points, m_Particle)
};

// On a spawn manager: what it makes counts for one team.
class TugOutSpawnerTeamSetter : public BRGameObject {
public:
    void OnCreate() override;

private:
    void OnObjectSpawned(const ObjectSpawnerController::ObjectSpawnedEvent& event);

    EPlayerTeam m_Team = EPlayerTeam::None; // none: things keep their own

    CLASS(TugOutSpawnerTeamSetter, BRGameObject, m_Team)
};

// For whoever sets up a level: gives all that stands near it to one team.
class TugOutScoreObjectTool : public BRGameObject {
public:
    void OnFrame() override;

private:
    bool m_Change = false; // does it once
    EPlayerTeam m_Team = EPlayerTeam::None;
    float m_Area = 2; // metres

    CLASS(TugOutScoreObjectTool, BRGameObject, m_Change, m_Team, m_Area)
};

// A vase that breaks when it is hit. It looks at us.
class TugOutVase : public BRGameObject {
public:
    void Appear(); // as soon as no ball is in its place
    void Leave();
    void Break();
    bool IsWhole() const { return m_IsWanted; }

    void OnCreate() override;
    void OnFrame() override;

private:
    void StandUp();
    Routine GoCR();
    bool IsBallWithin(float distance) const;

    Ref<Transform> m_Looks;
    Ref<SceneObject> m_Inside; // shows itself when it breaks
    float m_LeansBack = 30;    // degrees, so that its number can be read from above
    ParticleList::ParticleSystems m_Pieces = ParticleList::ParticleSystems::PRT_OMNI_SINGLE_VASEBREAK;
    AudioList::Sounds m_Sound = AudioList::Sounds::GEN_VASE_BREAK;

    SpringValue m_Size{150, 9, 0};
    SpringValue m_Height{170, 8, 1}; // it cowers when a ball comes
    bool m_IsWanted = false, m_IsThere = false;

    CLASS(TugOutVase, BRGameObject, m_Looks, m_Inside, m_LeansBack, m_Pieces, m_Sound)
};

// Its children are groups of vases: one of them stands there at a time. The next comes after a breath, when nothing good is left of it or
// when nobody has hit any for a while. Nobody waits long for the last ones: the field would be empty.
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
    int GoodPoints() const; // that can still be won

    float m_Patience = 4, m_Breath = .5f; // seconds

    bool m_IsPlayed = false, m_IsThere = false;
    int m_Group = 0, m_Worth = 0, m_Left = 0; // points: of the whole group, and now
    float m_Since = 0;                        // seconds since it came, was hit or went

    CLASS(TugOutVaseGroups, BRGameObject, m_Patience, m_Breath)
};
