#pragma once
#include "game/framework/level/GameRules.h"
#include "game/fx/ParticleList.h"

// How one kind of bouncing ground throws runners.
struct BounceSetting {
    Vector2 ExtraForceSpan{0}; // after an impact at rest, and after one at 25 m/s or more
    ForceMode ExtraForceMode = ForceMode::Force;
    float MinimumYBounce = 8, MaximumYBounce = 30;
    float MinimumXBounce = 3.5f, MaximumXBounce = 8;
    Vector2 MaxVelocityBeforeApply{0}; // who rises faster than its y gets this speed first

    RECORD(ExtraForceSpan, ExtraForceMode, MinimumYBounce, MaximumYBounce, MinimumXBounce, MaximumXBounce, MaxVelocityBeforeApply)
};

// What somebody might tune about apes that run by themselves. Speeds are metres a second. These belong together, and to a gravity of 28: an
// ape jumps 3 m high and 4.9 m far, and is back within a second.
class HoldJumpRules : public GameRules {
public:
    using Effect = ParticleList::ParticleSystems;
    using Sound = AudioList::Sounds;

    float RunningForce = 4.8f;                         // its speed on the ground
    float FirstJumpHeight = 13, SecondJumpHeight = 10; // speed upwards
    float XAngleFirst = .5f, XAngleSecond = 1;         // speed that a jump adds to the run
    float MaxYVel = 14, MaxXVel = 8;                   // no first jump is faster than this
    float FalllingTreshholdVelocity = 0;               // slower upwards than this, a jump becomes a fall
    float MaxFallingVelocity = 11;                     // faster ones would sink into the ground before they are stopped
    float HoldJumpGroundRaySize = .1f;                 // metres: so near above the ground it stands
    float GubboCollisionCooldown = .25f;               // seconds in which the same two do not meet again

    Effect RididiJumpParticle = Effect::PRT_MONKYJUMP, RididiDoubleJumpParticle = Effect::PRT_DIR_SINGLE_PLAYERAIRJUMP;
    Effect RididiLandParticle = Effect::PRT_IMP_WHITEPUFF_SMALL;
    Effect RididiCollisonTurnParticle = Effect::PRT_COLLISIONEFFECT, RididiWallTurnParticle = Effect::PRT_IMP_WHITEPUFF_SMALL;
    Sound JumpSound = Sound::GEN_JUMP, DoubleJumpSound = Sound::GEN_AIR_JUMP, LandSound = Sound::GEN_CH_LAND;
    Sound WallHitSound = Sound::GEN_CH_HIT_WALL, PlayerHitSound = Sound::GEN_CH_HIT_CH;
    Sound CoconutCollectSound = Sound::GEN_ITEM_COLLECT, StealVOSound = Sound::GEN_HYPE_BOB_STEAL;

    BounceSetting WallBounceSettings, BoardBounceSettings;

    CLASS(HoldJumpRules, GameRules, RunningForce, FirstJumpHeight, SecondJumpHeight, XAngleFirst, XAngleSecond, MaxYVel, MaxXVel,
          FalllingTreshholdVelocity, MaxFallingVelocity, HoldJumpGroundRaySize, GubboCollisionCooldown, RididiJumpParticle,
          RididiDoubleJumpParticle, RididiLandParticle, RididiCollisonTurnParticle, RididiWallTurnParticle, JumpSound, DoubleJumpSound,
          LandSound, WallHitSound, PlayerHitSound, CoconutCollectSound, StealVOSound, WallBounceSettings, BoardBounceSettings)
};
