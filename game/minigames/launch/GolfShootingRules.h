#pragma once
#include "game/characters/BasePuppetBehaviour.h"
#include "game/framework/level/GameRules.h"
#include "game/fx/ParticleList.h"

// How apes aim, how far they are shot and what a press does in the air. Each minigame that shoots apes derives its own rules from these.
class GolfShootingRules : public GameRules {
public:
    using Particles = ParticleList::ParticleSystems;
    using Sounds = AudioList::Sounds;

    // Aiming
    RandomSpan ShootingAngleRange{-75, 20};     // degrees from upright between which the arrow swings; negative is towards +x
    float AimSpeed = 3;                         // seconds that a full circle would take; 0: the arrow stands still
    float MaxPowerPressDuration = .8f;          // seconds until the power meter is full
    Vector3 AimArrowPlacementOffset{0, .2f, 0}; // metres from the ape's `ArrowPlace`

    // The shot: newton seconds for the whole ape, which weighs 10 kg
    RandomSpan ShootingForce{70, 160};    // with an empty and with a full meter
    float FullMeterForceBonus = 25;       // added only when the meter is completely full
    float EnablePlayerCollisionTimer = 1; // seconds after the shot in which apes don't collide with each other
    Particles LaunchParticleEffect = Particles::PRT_DIR_SINGLE_PLAYERLAUNCH;
    Sounds LaunchSoundEffect = Sounds::GEN_SHOOTRELEASE;

    // Little kicks in the air
    float ImpulseForce = 2;                             // newton seconds of the first kick
    float ConsecutiveImpulseReduction = .5f;            // force of each kick, as a share of the one before
    float FirstImpulseDelay = .25f, ImpulseDelay = .5f; // seconds from the shot to the first kick, and between two kicks

    // Coming down
    EGroundRayMode GroundRayCheckMode = EGroundRayMode::AllLocal;
    // An ape that is slower lies still. The unit depends on the minigame: a speed in m/s for LongPlayer, which overrides the check, and a
    // squared speed in (m/s)² for all others. The default of 1 means 1 m/s for both.
    float ZeroVelocityThreshold = 1;

    CLASS(GolfShootingRules, GameRules, ShootingAngleRange, AimSpeed, MaxPowerPressDuration, AimArrowPlacementOffset, ShootingForce,
          FullMeterForceBonus, EnablePlayerCollisionTimer, LaunchParticleEffect, LaunchSoundEffect, ImpulseForce,
          ConsecutiveImpulseReduction, FirstImpulseDelay, ImpulseDelay, GroundRayCheckMode, ZeroVelocityThreshold)
};
