#pragma once
#include "game/framework/level/GameRules.h"
#include "game/fx/ParticleList.h"

// Tuning values for how players spin and run. Each game with this control mechanic has its own.
class RotateMoveRules : public GameRules {
public:
    // What the button does.
    enum class EControlsType : uint8_t {
        SPIN_MOVE,        // hold to run, release to spin
        MOVE_SPIN,        // hold to spin, release to run
        MOVE_SPIN_BURST,  // drifts; hold to spin, release for a burst. A longer hold makes it stronger
        SPIN_BURST,       // spins; release for a burst
        SPIN_CHARGE_SHOOT // spins; hold to aim and charge, release to fly
    };
    EControlsType ControlsType = EControlsType::SPIN_MOVE;

    // Spinning
    float RotateSpeed = 180;                  // degrees per second
    bool ChangingDirectionOfRotation = false; // each spin goes in the opposite direction of the last one
    float RotateArrowYOffset = .121f;         // height of ring and arrow above the ground, in metres

    // Running
    float PlayerAcceleration = 15; // metres per second squared
    float PlayerMaxSpeed = 6;      // metres per second; also limits the speed after a shove
    float RigidbodyDrag = 2;       // sets the running speed: acceleration / drag
    float RigidbodyMass = 1;       // kilograms
    float TapTimeWindow = .2f;     // seconds; a shorter press is a tap
    float TapForceBoost = 3;       // extra impulse for a tap
    float PlayerFloatingForce = .35f;
    float MinSpeedToStop = 1.5f; // metres per second: a player who gets slower than this has finished a burst

    // Charging a shot. After t seconds, the shot has the strength ChargeCurve(t), but the arrow shows ChargeCurve(t / ChargeTime). So the
    // arrow shows the real strength only if ChargeTime is 1. AI players without a target tap, or hold the button for at least a random time
    // between TapTimeWindow + 0.5 seconds and ChargeTime.
    float ChargeTime = 0;                     // seconds
    Vector2 ChargeForceRangeSpan{0};          // impulse at no and at full strength
    ValueCurve ChargeCurve;                   // strength over time: 0 … 1, or more
    float SwitchToRotateVelocityTreshold = 0; // metres per second; a flying player who is slower spins again
    RandomSpan WobbleAngleRange{-30, 30};     // degrees between which the aim sways while charging
    float WobbleSpeed = 55;                   // degrees per second

    // Bumping into players and walls
    // The faster player shoves the other with the impulse PlayerHitOtherPushForce * speed ^ BumpVelocityInfluence. It is weaker if the
    // player does not run straight into the other.
    float PlayerHitOtherPushForce = 1.4f;
    float BumpVelocityInfluence = 2;
    float PlayerBumpBlockTime = .5f; // seconds before the same two players can shove each other again
    ParticleList::ParticleSystems OnPlayerCollisionHitParticle = ParticleList::ParticleSystems::NONE;
    bool ReflectOnWalls = false; // players who run into a wall are turned away from it

    CLASS(RotateMoveRules, GameRules, ControlsType, RotateSpeed, ChangingDirectionOfRotation, RotateArrowYOffset, PlayerAcceleration,
          PlayerMaxSpeed, RigidbodyDrag, RigidbodyMass, TapTimeWindow, TapForceBoost, PlayerFloatingForce, MinSpeedToStop, ChargeTime,
          ChargeForceRangeSpan, ChargeCurve, SwitchToRotateVelocityTreshold, WobbleAngleRange, WobbleSpeed, PlayerHitOtherPushForce,
          BumpVelocityInfluence, PlayerBumpBlockTime, OnPlayerCollisionHitParticle, ReflectOnWalls)
};
