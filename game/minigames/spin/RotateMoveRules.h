#pragma once
#include "game/framework/level/GameRules.h"
#include "game/fx/ParticleList.h"

// How players turn and go. Each game of this mechanic has its own values.
class RotateMoveRules : public GameRules {
public:
    // What the button does.
    enum class EControlsType : uint8_t {
        SPIN_MOVE,        // hold to run, let go to spin
        MOVE_SPIN,        // hold to spin, let go to run
        MOVE_SPIN_BURST,  // drifts; hold to spin, let go for a burst: the longer the stronger
        SPIN_BURST,       // spins; let go for a burst
        SPIN_CHARGE_SHOOT // spins; hold to aim and gather strength, let go to fly
    };
    EControlsType ControlsType = EControlsType::SPIN_MOVE;

    // Turning
    float RotateSpeed = 180;                  // degrees a second
    bool ChangingDirectionOfRotation = false; // the other way round after each run
    float RotateArrowYOffset = .121f;         // metres of ring and arrow above the ground

    // Going
    float PlayerAcceleration = 15; // metres a second, squared
    float PlayerMaxSpeed = 6;      // metres a second; it cuts shoves too
    float RigidbodyDrag = 2;       // sets the running speed: acceleration / drag
    float RigidbodyMass = 1;       // kilograms
    float TapTimeWindow = .2f;     // seconds: a shorter press …
    float TapForceBoost = 3;       // … gives this impulse
    float PlayerFloatingForce = .35f;
    float MinSpeedToStop = 1.5f; // metres a second: a burst is over below it

    // Gathering strength
    float ChargeTime = 0;                     // seconds until the arrow shows all of it
    Vector2 ChargeForceRangeSpan{0};          // impulse without and with all strength
    ValueCurve ChargeCurve;                   // of strength over time
    float SwitchToRotateVelocityTreshold = 0; // metres a second: slower ones spin again
    RandomSpan WobbleAngleRange{-30, 30};     // degrees in which the aim sways meanwhile
    float WobbleSpeed = 55;                   // degrees a second

    // Bumping
    float PlayerHitOtherPushForce = 1.4f; // the faster one gives this share of its speed to the other …
    float BumpVelocityInfluence = 2;      // … to this power
    float PlayerBumpBlockTime = .5f;      // seconds in which the same two do not bump again
    ParticleList::ParticleSystems OnPlayerCollisionHitParticle = ParticleList::ParticleSystems::NONE;
    bool ReflectOnWalls = false; // walls turn whoever runs into them

    CLASS(RotateMoveRules, GameRules, ControlsType, RotateSpeed, ChangingDirectionOfRotation, RotateArrowYOffset, PlayerAcceleration,
          PlayerMaxSpeed, RigidbodyDrag, RigidbodyMass, TapTimeWindow, TapForceBoost, PlayerFloatingForce, MinSpeedToStop, ChargeTime,
          ChargeForceRangeSpan, ChargeCurve, SwitchToRotateVelocityTreshold, WobbleAngleRange, WobbleSpeed, PlayerHitOtherPushForce,
          BumpVelocityInfluence, PlayerBumpBlockTime, OnPlayerCollisionHitParticle, ReflectOnWalls)
};
