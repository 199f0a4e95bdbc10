#pragma once
#include "game/framework/level/GameRules.h"
#include "game/fx/ParticleList.h"

// How an ape sways on the spot.
struct WobbleSpecs {
    float WobblingConservationForce = 10;    // newton seconds, each time it passes upright; 0: the sway dies down
    float WobblingStrengthMultiplier = 1.4f; // of the spring
    bool OverrideCapsule = false;            // an ape's usual capsule reaches down to the feet and would scrape over the ground
    Vector3 CapsuleCenter{0, .53f, 0};
    float CapsuleHeight = .79f, CapsuleRadius = .2f;
    RECORD(WobblingConservationForce, WobblingStrengthMultiplier, OverrideCapsule, CapsuleCenter, CapsuleHeight, CapsuleRadius)
};

// What all games share in which apes sway, leap and stick. They begin with settings/Rules/Swaying. Forces are impulses in newton seconds on
// a capsule of 16 kg.
class WobbleJumpRules : public GameRules {
public:
    using Particles = ParticleList::ParticleSystems;
    using Sounds = AudioList::Sounds;

    // Swaying
    ::WobbleSpecs WobbleSpecs;
    float SpringForce = 170;                     // newton metres per radian
    Vector2 StartWobbleAngleSpread{0};           // degrees that it leans at the start
    bool StartWobbleAngleRandomDirection = true; // to either side
    float WobblingMultiplierWhenHanging = 1.85f; // of the pushes under a ceiling
    float RoomBesideWalls = .05f;                // metres that it keeps free there: the more, the farther it can lean
    float ClingsUpright = 0;                     // degrees that it bends upwards at walls and poles

    // Leaping
    float jumpStrength = 160;
    bool multipleJumps = false; // from the air too
    Particles PlayerJumpVfx = Particles::NONE;
    float HandsRagdollInAir = .75f, LegsRagdollInAir = .75f; // how limp they are
    float UpperLegWeight = 1.6796f, LowerLegWeight = .7905f; // kilograms, each
    float PlayerCollisionReEnableInterval = .5f;             // seconds after take-off before it meets others
    Sounds PlayerHitPlayerSfx = Sounds::GEN_AIR_CH_HIT;
    Particles PlayerHitPlayerVfx = Particles::NONE;

    // Landing
    float MaxVelocityMagnitudeJointSnap = .5f; // metres a second: who is faster does not stick
    float MaxDistanceJointSnap = .2f;          // metres between feet or head and the surface

    // Stomping
    float AirStompForce = 300;
    float AirStompDelay = 1;                     // seconds in the air before it
    float AirStompEffectVelocityThreshold = -13; // metres a second: from then on it breaks and shakes things
    Particles AirStompStartParticle = Particles::NONE, AirStompDropParticle = Particles::NONE;
    Sounds PlayerAirStompSfx = Sounds::NONE, AirStompDropSfx = Sounds::NONE;

    CLASS(WobbleJumpRules, GameRules, WobbleSpecs, SpringForce, StartWobbleAngleSpread, StartWobbleAngleRandomDirection,
          WobblingMultiplierWhenHanging, RoomBesideWalls, ClingsUpright, jumpStrength, multipleJumps, PlayerJumpVfx, HandsRagdollInAir,
          LegsRagdollInAir, UpperLegWeight, LowerLegWeight, PlayerCollisionReEnableInterval, PlayerHitPlayerSfx, PlayerHitPlayerVfx,
          MaxVelocityMagnitudeJointSnap, MaxDistanceJointSnap, AirStompForce, AirStompDelay, AirStompEffectVelocityThreshold,
          AirStompStartParticle, PlayerAirStompSfx, AirStompDropParticle, AirStompDropSfx)
};
