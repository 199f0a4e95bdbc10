#pragma once
#include "game/audio/AudioList.h"
#include "game/fx/ParticleList.h"

// What the control mechanics have in common, whatever minigame they are played in. One for the whole game.
class MechanicsTweakables : public Asset {
public:
    using Particles = ParticleList::ParticleSystems;
    using Sounds = AudioList::Sounds;

    // Swinging
    float SwingPeckReleaseLerp = .5f;       // from the body's own direction (0) to away from the sling (1)
    float SwingAirDashForceCoeff = 100;     // impulse
    float SwingAirDashButtonTimeout = .25f; // seconds in which a press is a dash; and before the next sling can be caught
    Particles SwingAirDashParticles = Particles::PRT_OMNI_SINGLE_RIDIDIPAWN;
    float SwingAirJumpForceCoeff = 30;            // impulse of the first jump after letting go
    float SwingAirJumpFirstDelay = .1f;           // seconds in the air before it
    float SwingAirJumpNextDelay = .1f;            // … and between two
    bool SwingUseAirJump = true;                  // presses in the air jump; else they dash
    float SwingConsecutiveImpulseReduction = .5f; // each jump's part of the one before
    float SwingAlmostGrabHandScale = 1.5f;        // while reaching for a sling
    float SwingAlmostGrabArmScale = 2;
    float SwingHandOffset = .2f;          // along the rope
    Vector3 SwingHandRotation{0, 180, 0}; // on it
    float SwingHandRightOffset = 0;

    // Spinning
    float PlayerInputDelay = .3f; // seconds: so much of the spin since the press is taken back when the player sets off

    // Jumping in the air. The build decides which of the two it is.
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
