#pragma once
#include "game/audio/AudioList.h"
#include "game/fx/ParticleList.h"

// Tuning values of the control mechanics that apply in every minigame. There is one asset for the whole game.
class MechanicsTweakables : public Asset {
public:
    using Particles = ParticleList::ParticleSystems;
    using Sounds = AudioList::Sounds;

    // Swinging on slings, which hang from above
    float SwingPeckReleaseLerp = .5f;       // release direction: 0 = the body's velocity, 1 = away from the sling
    float SwingAirDashForceCoeff = 100;     // impulse
    float SwingAirDashButtonTimeout = .25f; // seconds; a shorter press dashes, a longer one can catch a sling
    Particles SwingAirDashParticles = Particles::PRT_OMNI_SINGLE_RIDIDIPAWN;
    float SwingAirJumpForceCoeff = 30;            // impulse of the first jump after letting go
    float SwingAirJumpFirstDelay = .1f;           // seconds in the air before the first jump
    float SwingAirJumpNextDelay = .1f;            // seconds between two jumps
    bool SwingUseAirJump = true;                  // true: a press in the air jumps; false: it dashes
    float SwingConsecutiveImpulseReduction = .5f; // each jump's impulse as a fraction of the previous one
    float SwingAlmostGrabHandScale = 1.5f;        // while reaching for a sling
    float SwingAlmostGrabArmScale = 2;
    float SwingHandOffset = .2f;          // along the rope
    Vector3 SwingHandRotation{0, 180, 0}; // degrees, of the hand on the rope
    float SwingHandRightOffset = 0;

    // Spinning
    // Seconds. Compensates for input lag: when the player starts to move, up to this much of the spin is undone.
    float PlayerInputDelay = .3f;

    // Jumping in the air. The build's settings choose between the fart effects and the original ones.
    Particles AirJumpParticleEffect = Particles::PRT_DIR_SINGLE_PLAYERJUMP;
    Particles AirJumpFartParticleEffect = Particles::PRT_DIR_SINGLE_PLAYERJUMP;
    Particles AirJumpOriginalParticleEffect = Particles::PRT_DIR_SINGLE_PLAYERJUMP;
    Sounds AirJumpSoundEffect = Sounds::GEN_AIR_JUMP;
    Sounds AirJumpSoundFartEffect = Sounds::GEN_AIR_JUMP;
    Sounds AirJumpSoundOriginalEffect = Sounds::GEN_AIR_JUMP;

    void ChooseAirJump(bool farts)
    {
        AirJumpParticleEffect = farts ? AirJumpFartParticleEffect : AirJumpOriginalParticleEffect;
        AirJumpSoundEffect = farts ? AirJumpSoundFartEffect : AirJumpSoundOriginalEffect;
    }

    CLASS(MechanicsTweakables, Asset, SwingPeckReleaseLerp, SwingAirDashForceCoeff, SwingAirDashButtonTimeout, SwingAirDashParticles,
          SwingAirJumpForceCoeff, SwingAirJumpFirstDelay, SwingAirJumpNextDelay, SwingUseAirJump, SwingConsecutiveImpulseReduction,
          SwingAlmostGrabHandScale, SwingAlmostGrabArmScale, SwingHandOffset, SwingHandRotation, SwingHandRightOffset, PlayerInputDelay,
          AirJumpFartParticleEffect, AirJumpOriginalParticleEffect, AirJumpSoundFartEffect, AirJumpSoundOriginalEffect)
};
