#pragma once
#include "engine/data/Files.h"
#include "game/camera/CameraControllers.h"
#include "game/camera/TrackingModules.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/debug/LevelRun.h"
#include "game/level/hazards/Bouncers.h"
#include "game/level/items/PickupObjectBase.h"

// A test level, `tests/course`, with everything that levels are built from. Its AI players can only hop.

struct CourseContext : SceneContext {
    std::string LevelName() const override { return "Course"; }
    CLASS(CourseContext, SceneContext)
};

// Hops forwards on each press and each release of the button.
struct CourseRunner : ServerPlayer {
    enum class EPlayerState { HOP = static_cast<int>(EState::HIGHEST) + 1 };
    int arrivals = 0; // the runner restarts after each one

    void OnCreate() override
    {
        ServerPlayer::OnCreate();
        CreateState(EPlayerState::HOP);
    }
    void OnPlayerInitialized() override
    {
        ServerPlayer::OnPlayerInitialized();
        BREvents::Raise(BaseModularCameraController::TrackObjectEvent{.obj = MovableRoot()->object});
    }
    void ChangeToDefaultState() override
    {
        Puppet->GroundRayMode = EGroundRayMode::WorldDown;
        Puppet->ChangeState(EBasePuppetState::Animated);
        ChangeState(EPlayerState::HOP);
        ShowActionButton(true);
    }
    void OnPlayerRespawnedAndVisible() override { ChangeToDefaultState(); }
    void OnPlayerButtonDownEvent(uint8_t) override { Hop(); }
    void OnPlayerButtonUpEvent(float, uint8_t) override { Hop(); }

    void Hop()
    {
        if (!Puppet->IsInState(EBasePuppetState::Animated))
            return;
        Puppet->SetAllMuscleWeights(1, 0);
        StartRoutine(Puppet->GiveImpulsToMuslesByGroupCR(RagdollMuscleGroup::Spine, {32, 50, 0}, true, "Flying"));
    }
    void OnFrame() override
    {
        ServerPlayer::OnFrame();
        constexpr float end = 25;
        if (MovableRoot()->Position().x > end && IsInState(EPlayerState::HOP)) {
            ++arrivals;
            Respawn();
        }
    }
    CLASS(CourseRunner, ServerPlayer)
};

// Any player can pick it up.
struct CoursePlum : PickupObjectBase {
    static inline int taken = 0;
    bool CanPickup(ServerPlayer&) override { return true; }
    void OnPickup(ServerPlayer& player) override
    {
        ++taken;
        PickupObjectBase::OnPickup(player);
    }
    CLASS(CoursePlum, PickupObjectBase)
};

struct CourseDrum : GlowingBouncingBongo {
    float GetGlowingDuration() const override { return 1; }
    CLASS(CourseDrum, GlowingBouncingBongo)
};

// Keeps all players in view.
struct CourseCamera : MinigameCameraBase {
    void TrackedObjectsChanged() override { m_StartModule.As<BaseTrackingCameraModule>()->Initialise(m_TrackedObjects); }
    CLASS(CourseCamera, MinigameCameraBase)
};

// Each program that plays the course must include this file exactly once.
REGISTER(CourseContext)
REGISTER(CourseRunner)
REGISTER(CoursePlum)
REGISTER(CourseDrum)
REGISTER(CourseCamera)
