#pragma once
#include "game/audio/AudioList.h"
#include "game/foundation/BREvents.h"
#include "game/fx/ParticleList.h"
#include "game/level/spawns/SpawnManager.h"

// The ball in play has become one of another kind: a new object, to be followed anew.
struct VolleyBallMorphedCompleted : BRBaseEvent {
    Ref<SceneObject> NewBall;
};

// Keeps one ball in play, and now and then turns it into one of another kind that flies on.
class BallManager : public Component {
public:
    Ref<SceneObject> CurrentBall() const { return m_CurrentBall; }
    Ref<SceneObject> CreateOrResetBall();
    Ref<SceneObject> CreateRandomBall(); // beside the one in play
    void ResetBall();
    void DestroyBall();
    Vector3 GetBallPosition() const { return m_CurrentBall ? m_CurrentBall->transform().Position() : Vector3(0); }
    Vector3 GetBallSpawnPosition() const { return m_BallSpawnPoint; }

    void OnFrame() override { CheckForMorphing(); }

private:
    void CheckForMorphing();
    void Morph();
    int NextMorphIndex() const;

    std::vector<Ref<SceneObject>> m_Balls; // a new one is any of them
    Ref<SpawnManager> m_SpawnManager;      // each comes in at its next place

    bool m_MorphBallsEnabled = false;
    std::vector<Ref<SceneObject>> m_MorphBalls;
    Vector2 m_MorphIntervalMinMax{6, 10}; // seconds
    bool m_RandomizeMorphs = false;       // never the same kind twice; else in their order
    ParticleList::ParticleSystems m_MorphParticles = ParticleList::ParticleSystems::NONE;
    AudioList::Sounds m_MorphSfx = AudioList::Sounds::NONE;

    Ref<SceneObject> m_CurrentBall;
    Vector3 m_BallSpawnPoint{0};
    float m_MorphInterval = -1; // seconds; −1: not drawn yet
    float m_MorphCounter = 0;
    int m_MorphIndex = -1;

    CLASS(BallManager, Component, m_Balls, m_SpawnManager, m_MorphBallsEnabled, m_MorphBalls, m_MorphIntervalMinMax, m_RandomizeMorphs,
          m_MorphParticles, m_MorphSfx)
};

// Hops when it has lain still, on somebody's head or on an edge: no ball holds up a game.
class RestlessBall : public Component {
public:
    void OnPhysicsStep() override;

private:
    float m_Patience = 1.2f; // seconds
    Vector2 m_Hop{2, 4};     // metres a second, to either side and up

    float m_RestedFor = 0;

    CLASS(RestlessBall, Component, m_Patience, m_Hop)
};
