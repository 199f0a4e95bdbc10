#pragma once
#include "game/audio/AudioHelper.h"
#include "game/foundation/Motion.h"
#include "game/framework/level/GameplayEvents.h"
#include "game/fx/Decoration.h"
#include "game/level/hazards/Zones.h"

// The bees of a hive: they fly round it one behind the other, and chase the player that carries it away. Each child object is a bee.
class SwHunterBees : public BRGameObject {
public:
    static constexpr int order = CharactersAreInPlace;

    void OnFirstFrame() override;
    void OnAfterFrame() override;

private:
    float m_Round = 1.1f;   // metres from the hive to the first bee
    float m_RoundSpeed = 5; // radians per second
    float m_Apart = .8f;    // metres between two bees
    float m_Speed = 13;     // metres per second, on the way to a new victim

    std::vector<Ref<Transform>> m_Bees;
    std::vector<Vector3> m_Places;

    CLASS(SwHunterBees, BRGameObject, m_Round, m_RoundSpeed, m_Apart, m_Speed)
};

// The ice cube that encloses a frozen ape up to the neck. It moves and rotates with the ape.
class SwHunterIceCube : public BRGameObject {
public:
    static constexpr int order = CharactersAreInPlace;

    void OnAfterFrame() override;

private:
    float m_BelowPelvis = .36f; // metres from the pelvis down to the cube's position, for an ape of normal size

    CLASS(SwHunterIceCube, BRGameObject, m_BelowPelvis)
};

// Keeps a moving obstacle still, and its collider disabled, until "GO".
class SwHunterWaitsForGo : public BRGameObject {
public:
    void OnCreate() override;
    void OnFirstFrame() override { Go(false); }

private:
    void OnGameplay(const GameplayEnterEvent&) { Go(true); }
    void Go(bool goes);

    Ref<OscillateOnAxis> m_Movement;
    Ref<Collider> m_Collider; // null: the obstacle has none

    CLASS(SwHunterWaitsForGo, BRGameObject, m_Movement, m_Collider)
};

// A geyser: throws up apes that lie on it when it erupts.
class SwHunterTimedForceApplier : public CyclingForceApplier {
public:
    void OnCreate() override;
    void OnDisable() override { StopAudio(); }

protected:
    void Blow(bool on) override;

private:
    // Time stops at the result, so the geyser would not stop its sound before the level is unloaded.
    void OnEnterResult(const GameplayEnterResultEvent&) { StopAudio(); }
    void StopAudio() { m_AudioHandle = AudioClipHandle::ReleaseHandle(m_AudioHandle); }

    AudioList::Sounds m_ActiveSound = AudioList::Sounds::NONE;

    AudioClipHandle m_AudioHandle;

    CLASS(SwHunterTimedForceApplier, CyclingForceApplier, m_ActiveSound)
};
