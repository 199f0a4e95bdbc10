#pragma once
#include "game/fx/ParticleList.h"
#include "game/level/spawns/SpawnManager.h"
#include "RotateMovePlayer.h"

// A whirlpool with a sphere as its trigger. Pulls players and floating objects down a spiral to its centre, then releases them at a free
// spawn point.
class FloaterWaterVortex : public BRGameObject {
public:
    bool IsInVortext(const SceneObject& object) const; // true until the object has been released
    void RemoveFromVortex(const SceneObject& object);  // for callers that move the object themselves

    void OnFirstFrame() override;
    void OnPhysicsStep() override;
    void OnTriggerEnter(Collider& other) override;
    void OnDisable() override; // releases everything

private:
    struct ObjectInVortex {
        Ref<SceneObject> object;
        Ref<RotateMovePlayer> player;  // null: the object is not a player
        float angle, radius;           // radians; metres from the centre
        float originalHeight;          // its height when it was caught
        float sinkingSpeed;            // metres per second
        float height = originalHeight; // wanted height. Balls may be higher, because the ground holds them up
        bool isLeaving = false;
    };
    bool MayCatch(const SceneObject& object) const;
    float SinkingSpeedOf(float height, float radius) const; // sinking speed of an object caught there, in metres per second
    void PullIn(ObjectInVortex& caught) const;
    Routine ReleaseCR(Ref<SceneObject> object, Ref<RotateMovePlayer> player);
    Routine ReleasePlayerCR(Ref<RotateMovePlayer> player, Vector3 place);
    static Ref<SceneObject> ReservePosition(Vector3 place, const SceneObject& forWhom);

    float m_Deep = 2;           // metres that a player caught at the edge sinks on the way to the centre
    float m_RotationSpeed = 10; // radians per second
    float m_RadiusSpeed = .5f;  // metres per second towards the centre
    LayerMask m_FilterLayers;   // what it catches
    Ref<SpawnManager> m_RespawnManager;
    float m_SpawnDelay = 0; // extra seconds before a player is released
    ParticleList::ParticleSystems m_ParticleSystemOnSpawn = ParticleList::ParticleSystems::NONE;

    float m_VerticalSpeed = 0; // metres per second
    std::vector<ObjectInVortex> m_ObjectsInVortex;

    CLASS(FloaterWaterVortex, BRGameObject, m_Deep, m_RotationSpeed, m_RadiusSpeed, m_FilterLayers, m_RespawnManager, m_SpawnDelay,
          m_ParticleSystemOnSpawn)
};

// Parent of several whirlpools. None of them catches an object that another one already holds.
class FloaterVortexGroup : public BRGameObject {
public:
    bool IsObjectCaught(const SceneObject& object) const;

    CLASS(FloaterVortexGroup, BRGameObject)
};

// Moves its object inwards and down a spiral around the vertical axis through `m_CenterPoint`.
class FloaterVortexSpiralMove : public BRGameObject {
public:
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    float m_Deep = 2;        // metres down for each metre towards the centre
    float m_Speed = 1;       // radians per second
    float m_RadiusSpeed = 1; // metres per second
    Vector3 m_CenterPoint{0};

    float m_Radius = 0, m_Angle = 0;

    CLASS(FloaterVortexSpiralMove, BRGameObject, m_Deep, m_Speed, m_RadiusSpeed, m_CenterPoint)
};
