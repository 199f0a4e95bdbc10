#pragma once
#include "game/audio/AudioList.h"
#include "game/foundation/BREvents.h"
#include "game/fx/ParticleList.h"
#include "game/level/spawns/SpawnManager.h"

// The ball in play was replaced by one of another kind. It is a new object, so references to the old ball must be updated.
struct VolleyBallMorphedCompleted : BRBaseEvent {
    Ref<SceneObject> NewBall;
};

// Keeps one ball in play. From time to time it can replace the ball with one of another kind, which keeps the velocity.
class BallManager : public Component {
public:
    Ref<SceneObject> CurrentBall() const { return m_CurrentBall; }
    Ref<SceneObject> CreateOrResetBall();
    Ref<SceneObject> CreateRandomBall(); // in addition to the one in play
    void ResetBall();
    void DestroyBall();
    Vector3 GetBallPosition() const { return m_CurrentBall ? m_CurrentBall->transform().Position() : Vector3(0); }
    Vector3 GetBallSpawnPosition() const { return m_BallSpawnPoint; }

    void OnFrame() override { CheckForMorphing(); }

private:
    void CheckForMorphing();
    void Morph();
    int NextMorphIndex() const;

    std::vector<Ref<SceneObject>> m_Balls; // each new ball is a random one of these
    Ref<SpawnManager> m_SpawnManager;      // each new ball appears at its next spawn point

    bool m_MorphBallsEnabled = false;
    std::vector<Ref<SceneObject>> m_MorphBalls;
    Vector2 m_MorphIntervalMinMax{6, 10}; // seconds
    bool m_RandomizeMorphs = false;       // never the same kind twice in a row; false: in list order
    ParticleList::ParticleSystems m_MorphParticles = ParticleList::ParticleSystems::NONE;
    AudioList::Sounds m_MorphSfx = AudioList::Sounds::NONE;

    Ref<SceneObject> m_CurrentBall;
    Vector3 m_BallSpawnPoint{0};
    float m_MorphInterval = -1; // seconds; −1: not chosen yet
    float m_MorphCounter = 0;
    int m_MorphIndex = -1;

    CLASS(BallManager, Component, m_Balls, m_SpawnManager, m_MorphBallsEnabled, m_MorphBalls, m_MorphIntervalMinMax, m_RandomizeMorphs,
          m_MorphParticles, m_MorphSfx)
};

// Makes a ball hop when it has been lying still, for example on a player's head or on an edge, so that it cannot hold up the game.
class RestlessBall : public Component {
public:
    void OnPhysicsStep() override;

private:
    float m_Patience = 1.2f; // seconds for which the ball may lie still
    Vector2 m_Hop{2, 4};     // metres per second: to the left or right, and up

    float m_RestedFor = 0;

    CLASS(RestlessBall, Component, m_Patience, m_Hop)
};
