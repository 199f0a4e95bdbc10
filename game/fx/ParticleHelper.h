#pragma once
#include "game/foundation/ETheme.h"
#include "ParticleList.h"
#include "RididiParticleSystem.h"

// Starts and stops particle effects. Game code uses nothing else for this. Without a `ParticleManager` in the level, nothing plays.
struct ParticleHelper {
    struct PlayConfig {
        std::string Name;                           // of the effect's template
        Vector3 Position{0}, NormalVector{0, 1, 0}; // position, and direction in which it sprays
        float Duration = -1;                        // seconds; −1: the effect's own
        bool KeepRunning = false;                   // until it is stopped
        Ref<Transform> FollowTransform;
        bool FollowPositionOnly = false;
    };

    // Returns null if no effect was started.
    static Ref<RididiParticleSystem> PlayParticleSystem(const PlayConfig& config);
    static Ref<RididiParticleSystem> PlayParticleSystem(ParticleList::ParticleSystems system, Vector3 position, Vector3 normal,
                                                        float duration = -1, bool keepRunning = false, Ref<Transform> followTransform = {},
                                                        bool followPositionOnly = false);
    static Ref<RididiParticleSystem> PlayParticleSystemColored(ParticleList::ParticleSystems system, Vector3 position, Vector3 normal,
                                                               Color color);
    static Ref<RididiParticleSystem> PlayThemeParticle(ETheme theme, ParticleList::ParticleSystems system, Vector3 position, Vector3 normal,
                                                       float duration = -1, bool keepRunning = false, Ref<Transform> followTransform = {});

    static Vector3 ToCamera(Vector3 from); // the direction in which most effects spray; up if there is no camera

    static void StopParticleSystem(Ref<RididiParticleSystem> instance, bool KillInstantly); // false: flying particles finish
    static void StopAllParticleSystems();
};
