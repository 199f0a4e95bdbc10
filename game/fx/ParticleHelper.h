#pragma once
#include "game/foundation/ETheme.h"
#include "ParticleList.h"
#include "RididiParticleSystem.h"

// The game's only way to an effect. Levels have a ParticleManager; without one nothing plays.
struct ParticleHelper {
    struct PlayConfig {
        std::string Name;                           // of the effect's template
        Vector3 Position{0}, NormalVector{0, 1, 0}; // where, and where it sprays to
        float Duration = -1;                        // seconds; −1: its own
        bool KeepRunning = false;                   // until it is stopped
        Ref<Transform> FollowTransform;
        bool FollowPositionOnly = false;
    };

    // None when nothing was started.
    static Ref<RididiParticleSystem> PlayParticleSystem(const PlayConfig& config);
    static Ref<RididiParticleSystem> PlayParticleSystem(ParticleList::ParticleSystems system, Vector3 position, Vector3 normal,
                                                        float duration = -1, bool keepRunning = false, Ref<Transform> followTransform = {},
                                                        bool followPositionOnly = false);
    static Ref<RididiParticleSystem> PlayParticleSystemColored(ParticleList::ParticleSystems system, Vector3 position, Vector3 normal,
                                                               Color color);
    static Ref<RididiParticleSystem> PlayThemeParticle(ETheme theme, ParticleList::ParticleSystems system, Vector3 position, Vector3 normal,
                                                       float duration = -1, bool keepRunning = false, Ref<Transform> followTransform = {});

    static Vector3 ToCamera(Vector3 from); // where most effects spray to; up when nobody looks

    static void StopParticleSystem(Ref<RididiParticleSystem> instance, bool KillInstantly); // else what flies finishes
    static void StopAllParticleSystems();
};
