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

// What somebody might tune about apes that run by themselves. Speeds are metres a second. Games begin with settings/Rules/Running.
class HoldJumpRules : public GameRules {
public:
    using Effect = ParticleList::ParticleSystems;
    using Sound = AudioList::Sounds;

    float RunningForce = .2f;                        // its speed on the ground
    float FirstJumpHeight = 0, SecondJumpHeight = 0; // speed upwards
    float XAngleFirst = 0, XAngleSecond = 0;         // speed that a jump adds to the run
    float MaxYVel = 11.5f, MaxXVel = 6.5f;           // no first jump is faster than this
    float FalllingTreshholdVelocity = 0;             // slower upwards than this, a jump becomes a fall
    float HoldJumpGroundRaySize = .5f;               // metres: so near above the ground it stands
    float GubboCollisionCooldown = .25f;             // seconds in which the same two do not meet again

    Effect RididiJumpParticle = Effect::NONE, RididiDoubleJumpParticle = Effect::NONE, RididiLandParticle = Effect::NONE;
    Effect RididiCollisonTurnParticle = Effect::NONE, RididiWallTurnParticle = Effect::NONE;
    Sound JumpSound = Sound::NONE, DoubleJumpSound = Sound::GEN_AIR_JUMP, LandSound = Sound::NONE;
    Sound WallHitSound = Sound::NONE, PlayerHitSound = Sound::NONE;
    Sound CoconutCollectSound = Sound::GEN_ITEM_COLLECT, StealVOSound = Sound::GEN_HYPE_BOB_STEAL;

    BounceSetting WallBounceSettings, BoardBounceSettings;

    CLASS(HoldJumpRules, GameRules, RunningForce, FirstJumpHeight, SecondJumpHeight, XAngleFirst, XAngleSecond, MaxYVel, MaxXVel,
          FalllingTreshholdVelocity, HoldJumpGroundRaySize, GubboCollisionCooldown, RididiJumpParticle, RididiDoubleJumpParticle,
          RididiLandParticle, RididiCollisonTurnParticle, RididiWallTurnParticle, JumpSound, DoubleJumpSound, LandSound, WallHitSound,
          PlayerHitSound, CoconutCollectSound, StealVOSound, WallBounceSettings, BoardBounceSettings)
};
