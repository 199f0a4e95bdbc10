#pragma once
#include "game/characters/BasePuppetBehaviour.h"
#include "game/framework/level/GameRules.h"
#include "game/fx/ParticleList.h"

// How apes aim, how far they are shot and what a press does in the air. Each game that shoots apes makes its own from it.
class GolfShootingRules : public GameRules {
public:
    using Particles = ParticleList::ParticleSystems;
    using Sounds = AudioList::Sounds;

    // Aiming
    RandomSpan ShootingAngleRange{-75, 20};     // degrees from upright: the arrow swings between them, forwards first
    float AimSpeed = 3;                         // seconds in which it would sweep a full circle; 0: it stands still
    float MaxPowerPressDuration = .8f;          // seconds until its meter is full
    Vector3 AimArrowPlacementOffset{0, .2f, 0}; // metres from the ape's `ArrowPlace`

    // The shot: newton seconds for the whole ape, which weighs 10 kg
    RandomSpan ShootingForce{70, 160};    // with an empty and with a full meter
    float FullMeterForceBonus = 25;       // more, only when it is quite full
    float EnablePlayerCollisionTimer = 1; // seconds in which apes fly through each other
    Particles LaunchParticleEffect = Particles::PRT_DIR_SINGLE_PLAYERLAUNCH;
    Sounds LaunchSoundEffect = Sounds::GEN_SHOOTRELEASE;

    // Little kicks in the air
    float ImpulseForce = 2;                             // of the first one
    float ConsecutiveImpulseReduction = .5f;            // the next one's part of it
    float FirstImpulseDelay = .25f, ImpulseDelay = .5f; // seconds after the shot, and between two

    // Coming down
    EGroundRayMode GroundRayCheckMode = EGroundRayMode::AllLocal;
    float ZeroVelocityThreshold = 1; // squared metres a second: slower than this it lies still

    CLASS(GolfShootingRules, GameRules, ShootingAngleRange, AimSpeed, MaxPowerPressDuration, AimArrowPlacementOffset, ShootingForce,
          FullMeterForceBonus, EnablePlayerCollisionTimer, LaunchParticleEffect, LaunchSoundEffect, ImpulseForce,
          ConsecutiveImpulseReduction, FirstImpulseDelay, ImpulseDelay, GroundRayCheckMode, ZeroVelocityThreshold)
};
