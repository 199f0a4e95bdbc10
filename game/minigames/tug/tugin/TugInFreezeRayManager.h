#pragma once
#include "engine/animation/Animator.h"
#include "game/foundation/BRMonoBehaviour.h"

// Triggers the charging of a level's freeze rays at set times, counted from the level's start. Each ray's animator does the rest.
class TugInFreezeRayManager : public BRGameObject {
public:
    struct FreezeRaySettings {
        Ref<Animator> FreezeRayAnimator;  // has the trigger "Charge"
        float TimeBetweenActivations = 0; // seconds
        float InitialDelay = 0;           // seconds
        bool FireAtStart = false;         // first charge after the initial delay; false: one interval later
        RECORD(FreezeRayAnimator, TimeBetweenActivations, InitialDelay, FireAtStart)
    };

    void OnCreate() override;
    void OnFrame() override;

private:
    std::vector<FreezeRaySettings> m_FreezeRays;

    std::vector<float> m_Next; // next charge of each ray, in seconds since the start
    float m_Time = 0;

    CLASS(TugInFreezeRayManager, BRGameObject, m_FreezeRays)
};
