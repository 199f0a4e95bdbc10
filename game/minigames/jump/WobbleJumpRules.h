#pragma once
#include "game/framework/level/GameRules.h"
#include "game/fx/ParticleList.h"

// How an ape sways on the spot.
struct WobbleSpecs {
    float WobblingConservationForce = 10;    // newton seconds, applied each time the ape swings through upright; 0: the sway dies down
    float WobblingStrengthMultiplier = 1.4f; // multiplies SpringForce
    bool OverrideCapsule = false; // use the next three fields: the usual capsule reaches down to the feet, and would scrape over the ground
    Vector3 CapsuleCenter{0, .53f, 0};
    float CapsuleHeight = .79f, CapsuleRadius = .2f;
    RECORD(WobblingConservationForce, WobblingStrengthMultiplier, OverrideCapsule, CapsuleCenter, CapsuleHeight, CapsuleRadius)
};

// Tuning values for all minigames in which apes sway, leap and stick. Start a minigame's rules from settings/Rules/Swaying. Forces are
// impulses in newton seconds on a capsule of 16 kg.
class WobbleJumpRules : public GameRules {
public:
    using Particles = ParticleList::ParticleSystems;
    using Sounds = AudioList::Sounds;

    // Swaying
    ::WobbleSpecs WobbleSpecs;
    float SpringForce = 170;                     // newton metres per radian
    Vector2 StartWobbleAngleSpread{0};           // degrees, smallest and largest lean at the start
    bool StartWobbleAngleRandomDirection = true; // lean to a random side
    float WobblingMultiplierWhenHanging = 1.85f; // scales the pushes that keep an ape swaying while it hangs from a ceiling
    float RoomBesideWalls = .05f;                // metres kept free beside a wall; more room lets the ape lean farther
    float ClingsUpright = 0;                     // degrees by which apes on walls and poles bend upwards

    // Leaping
    float jumpStrength = 160;
    bool multipleJumps = false; // can also jump in the air
    Particles PlayerJumpVfx = Particles::NONE;
    float HandsRagdollInAir = .75f, LegsRagdollInAir = .75f; // 0: limbs follow the animation, 1: limbs are limp
    float UpperLegWeight = 1.6796f, LowerLegWeight = .7905f; // kilograms, each
    float PlayerCollisionReEnableInterval = .5f;             // seconds after take-off until it collides with other apes again
    Sounds PlayerHitPlayerSfx = Sounds::GEN_AIR_CH_HIT;
    Particles PlayerHitPlayerVfx = Particles::NONE;

    // Landing
    float MaxVelocityMagnitudeJointSnap = .5f; // metres per second; faster apes do not stick
    float MaxDistanceJointSnap = .2f;          // metres between feet or head and the surface

    // Stomping
    float AirStompForce = 300;
    float AirStompDelay = 1;                     // seconds in the air before a stomp is possible
    float AirStompEffectVelocityThreshold = -13; // metres per second; a stomp at least this fast breaks ground and shakes the camera
    Particles AirStompStartParticle = Particles::NONE, AirStompDropParticle = Particles::NONE;
    Sounds PlayerAirStompSfx = Sounds::NONE, AirStompDropSfx = Sounds::NONE;

    CLASS(WobbleJumpRules, GameRules, WobbleSpecs, SpringForce, StartWobbleAngleSpread, StartWobbleAngleRandomDirection,
          WobblingMultiplierWhenHanging, RoomBesideWalls, ClingsUpright, jumpStrength, multipleJumps, PlayerJumpVfx, HandsRagdollInAir,
          LegsRagdollInAir, UpperLegWeight, LowerLegWeight, PlayerCollisionReEnableInterval, PlayerHitPlayerSfx, PlayerHitPlayerVfx,
          MaxVelocityMagnitudeJointSnap, MaxDistanceJointSnap, AirStompForce, AirStompDelay, AirStompEffectVelocityThreshold,
          AirStompStartParticle, PlayerAirStompSfx, AirStompDropParticle, AirStompDropSfx)
};
