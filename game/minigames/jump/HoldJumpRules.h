#pragma once
#include "game/framework/level/GameRules.h"
#include "game/fx/ParticleList.h"

// How one kind of bouncing ground throws runners.
struct BounceSetting {
    Vector2 ExtraForceSpan{0}; // force after an impact at 0 m/s, and after one at 25 m/s or more
    ForceMode ExtraForceMode = ForceMode::Force;
    float MinimumYBounce = 8, MaximumYBounce = 30;
    float MinimumXBounce = 3.5f, MaximumXBounce = 8;
    Vector2 MaxVelocityBeforeApply{0}; // a runner that rises faster than y first gets this velocity

    RECORD(ExtraForceSpan, ExtraForceMode, MinimumYBounce, MaximumYBounce, MinimumXBounce, MaximumXBounce, MaxVelocityBeforeApply)
};

// Tuning values for runners. Speeds are in metres per second. Start a minigame's rules from settings/Rules/Running.
class HoldJumpRules : public GameRules {
public:
    using Effect = ParticleList::ParticleSystems;
    using Sound = AudioList::Sounds;

    float RunningForce = .2f;                        // speed on the ground
    float FirstJumpHeight = 0, SecondJumpHeight = 0; // upward speed
    float XAngleFirst = 0, XAngleSecond = 0;         // forward speed that a jump adds
    float MaxYVel = 11.5f, MaxXVel = 6.5f;           // speed limits during the first jump
    float FalllingTreshholdVelocity = 0;             // below this upward speed, a jump becomes a fall
    float HoldJumpGroundRaySize = .5f;               // metres above the ground up to which a runner counts as standing
    float GubboCollisionCooldown = .25f;             // seconds before the same two runners can collide again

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
