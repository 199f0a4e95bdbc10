#pragma once
#include "game/fx/ParticleList.h"
#include "game/level/spawns/SpawnManager.h"
#include "RotateMovePlayer.h"

// A whirlpool in a sphere: draws swimmers and whatever floats round and down, and lets them out at a free place elsewhere.
class FloaterWaterVortex : public BRGameObject {
public:
    bool IsInVortext(const SceneObject& object) const; // until it is out again
    void RemoveFromVortex(const SceneObject& object);  // somebody else takes care of it

    void OnFirstFrame() override;
    void OnPhysicsStep() override;
    void OnTriggerEnter(Collider& other) override;
    void OnDisable() override; // lets go of all

private:
    struct ObjectInVortex {
        Ref<SceneObject> object;
        Ref<RotateMovePlayer> player; // none: it is a thing
        float angle, radius;          // radians and metres from the middle
        float floatsAt;               // its height before
        float sinks;                  // metres a second
        float height = floatsAt;      // where it should be: the ground holds up balls
        bool isLeaving = false;
    };
    bool MayCatch(const SceneObject& object) const;
    float ThingSinks(float height, float radius) const; // metres a second, from there
    void Draw(ObjectInVortex& caught) const;
    Routine LetOutCR(Ref<SceneObject> object, Ref<RotateMovePlayer> player);
    Routine LetOutPlayerCR(Ref<RotateMovePlayer> player, Vector3 place);
    static Ref<SceneObject> KeepFree(Vector3 place, const SceneObject& forWhom);

    float m_Deep = 2;           // metres that whoever is caught at its edge has sunk in the end
    float m_RotationSpeed = 10; // radians a second
    float m_RadiusSpeed = .5f;  // metres a second towards the middle
    LayerMask m_FilterLayers;   // what it catches
    Ref<SpawnManager> m_RespawnManager;
    float m_SpawnDelay = 0; // seconds more that players wait
    ParticleList::ParticleSystems m_ParticleSystemOnSpawn = ParticleList::ParticleSystems::NONE;

    float m_VerticalSpeed = 0; // metres a second
    std::vector<ObjectInVortex> m_ObjectsInVortex;

    CLASS(FloaterWaterVortex, BRGameObject, m_Deep, m_RotationSpeed, m_RadiusSpeed, m_FilterLayers, m_RespawnManager, m_SpawnDelay,
          m_ParticleSystemOnSpawn)
};

// Above whirlpools that leave each other what they have caught.
class FloaterVortexGroup : public BRGameObject {
public:
    bool IsObjectCaught(const SceneObject& object) const;

    CLASS(FloaterVortexGroup, BRGameObject)
};

// Goes round and down by itself.
class FloaterVortexSpiralMove : public BRGameObject {
public:
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    float m_Deep = 2;        // metres that it sinks for each one towards the middle
    float m_Speed = 1;       // radians a second
    float m_RadiusSpeed = 1; // metres a second
    Vector3 m_CenterPoint{0};

    float m_Radius = 0, m_Angle = 0;

    CLASS(FloaterVortexSpiralMove, BRGameObject, m_Deep, m_Speed, m_RadiusSpeed, m_CenterPoint)
};
