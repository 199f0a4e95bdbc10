// The order in which everything runs in a frame. Subsystems don't register for it: they are called here, so only this file may include
// every folder of the engine.
#include "core/Frame.h"
#include "animation/Animator.h"
#include "animation/Tween.h"
#include "audio/Audio.h"
#include "data/Scenes.h"
#include "net/NetworkManager.h"
#include "physics/Physics.h"
#include "physics/RagdollRig.h"
#include "platform/CameraTexture.h"
#include "platform/Input.h"
#include "render/Display.h"
#include "render/ParticleSystem.h"
#include "render/Visibility.h"
#include "ui/Events.h"

namespace engine {
void Frame::Run()
{
    Time::BeginFrame();
    Audio::BeginFrame();
    Lifecycle::RunPostedCalls();
    CameraTexture::Update();
    PreparedScene::Advance();

    Lifecycle::RunFirstFrameHooks();
    Input::BeginFrame();
    NetworkManager::Deliver();
    EventSystem::Update();

    Physics::Advance(Time::game);

    Lifecycle::RunFirstFrameHooks();
    Lifecycle::RunFrameHooks();

    Tween::Advance();
    Lifecycle::RunDelayedCalls();
    Lifecycle::ResumeRoutines();

    RagdollRig::RestoreAnimatedPose();
    Animator::AdvanceAll();

    Lifecycle::RunFirstFrameHooks();
    Lifecycle::RunAfterFrameHooks();
    Audio::EndFrame();

    ParticleSystem::AdvanceAll();
    Visibility::Update();
    if (Display::IsOpen()) {
        Display::Draw();
        Display::Present();
    }

    Lifecycle::ResumeAtEndOfFrame();

    Lifecycle::DestroyPending();
    if (Lifecycle::IsSceneSwitchPending()) {
        Lifecycle::LeaveScene();
        Physics::BeginScene();
        PreparedScene::BecomeCurrent();
        Lifecycle::EnterScene();
    }
}
}
