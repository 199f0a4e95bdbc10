#pragma once
#include "engine/animation/Animator.h"
#include "game/foundation/BRMonoBehaviour.h"

// Says when each of a level's freeze rays charges, counted from the level's start. What that looks like is up to its animator.
class TugInFreezeRayManager : public BRGameObject {
public:
    struct FreezeRaySettings {
        Ref<Animator> FreezeRayAnimator;  // knows "Charge"
        float TimeBetweenActivations = 0; // seconds, as the next one
        float InitialDelay = 0;
        bool FireAtStart = false; // after the initial delay; else one interval later
        RECORD(FreezeRayAnimator, TimeBetweenActivations, InitialDelay, FireAtStart)
    };

    void OnCreate() override;
    void OnFrame() override;

private:
    std::vector<FreezeRaySettings> m_FreezeRays;

    std::vector<float> m_Next; // of each, in seconds since the start
    float m_Time = 0;

    CLASS(TugInFreezeRayManager, BRGameObject, m_FreezeRays)
};
