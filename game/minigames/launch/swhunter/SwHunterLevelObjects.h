#pragma once
#include "game/audio/AudioHelper.h"
#include "game/foundation/Motion.h"
#include "game/framework/level/GameplayEvents.h"
#include "game/fx/Decoration.h"
#include "game/level/hazards/Zones.h"

// The bees of a hive: they buzz round it, or chase whoever carries it away, one behind the other. Its children are the bees.
class SwHunterBees : public BRGameObject {
public:
    static constexpr int order = CharactersAreInPlace;

    void OnFirstFrame() override;
    void OnAfterFrame() override;

private:
    float m_Round = 1.1f;   // metres from the hive to the first one
    float m_RoundSpeed = 5; // radians a second
    float m_Apart = .8f;    // metres between two
    float m_Speed = 13;     // metres a second, to a new victim

    std::vector<Ref<Transform>> m_Bees;
    std::vector<Vector3> m_Places;

    CLASS(SwHunterBees, BRGameObject, m_Round, m_RoundSpeed, m_Apart, m_Speed)
};

// Holds whoever is frozen up to the neck, however they fly or lie.
class SwHunterIceCube : public BRGameObject {
public:
    static constexpr int order = CharactersAreInPlace;

    void OnAfterFrame() override;

private:
    float m_BelowPelvis = .36f; // metres, of an ape of natural size

    CLASS(SwHunterIceCube, BRGameObject, m_BelowPelvis)
};

// What wanders through the play stands still and touches nobody before "GO".
class SwHunterWaitsForGo : public BRGameObject {
public:
    void OnCreate() override;
    void OnFirstFrame() override { Go(false); }

private:
    void OnGameplay(const GameplayEnterEvent&) { Go(true); }
    void Go(bool goes);

    Ref<OscillateOnAxis> m_Way;
    Ref<Collider> m_Touch; // none: it touches nobody

    CLASS(SwHunterWaitsForGo, BRGameObject, m_Way, m_Touch)
};

// A geyser: throws up whoever lies on it when it breaks out.
class SwHunterTimedForceApplier : public CyclingForceApplier {
public:
    void OnCreate() override;
    void OnDisable() override { StopAudio(); }

protected:
    void Blow(bool on) override;

private:
    void OnEnterResult(const GameplayEnterResultEvent&) { StopAudio(); } // or it would go on until the level is gone: time stands still
    void StopAudio() { m_AudioHandle = AudioClipHandle::ReleaseHandle(m_AudioHandle); }

    AudioList::Sounds m_ActiveSound = AudioList::Sounds::NONE;

    AudioClipHandle m_AudioHandle;

    CLASS(SwHunterTimedForceApplier, CyclingForceApplier, m_ActiveSound)
};
