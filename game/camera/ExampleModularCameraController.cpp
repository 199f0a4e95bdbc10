#include "ExampleModularCameraController.h"
#include "engine/platform/Input.h"

REGISTER(ExampleModularCameraController)

void ExampleModularCameraController::OnFrame()
{
    if (Input::Down(Key::Digit1))
        LoadModule(m_FixedLookAt);
    if (Input::Down(Key::Digit2))
        LoadModule(m_FollowTracking, 2);
    if (Input::Down(Key::Digit3))
        LoadModule(m_InspectorTrackingCamera, 1);
    if (Input::Down(Key::Digit4))
        CreateAndAssignTrackingModule();
    if (Input::Down(Key::Digit5))
        Toggle(m_StartAdditiveModule);
    if (Input::Down(Key::Digit6))
        LoadAdditiveModule(m_InspectorShakeModule);
    if (Input::Down(Key::Digit7))
        LoadModule(m_StartModule, 3);
    if (Input::Down(Key::Digit8))
        Shake(.05f, .3f);
    if (Input::Down(Key::F))
        Toggle(m_FadeModule);
}

void ExampleModularCameraController::Toggle(Ref<BaseAdditiveCameraModule> module)
{
    module->Loaded() ? RemoveAdditiveModule(module) : LoadAdditiveModule(module);
}

void ExampleModularCameraController::CreateAndAssignTrackingModule()
{
    if (!m_RuntimeTrackingModule) {
        m_RuntimeTrackingModule = CreateModule<TrackingCameraModule>();
        m_RuntimeTrackingModule->Initialise({2, 10, 5}, ModularCamera()->transform().Rotation(), m_TrackedObjects);
        m_RuntimeTrackingModule->LoadDefaultSettings();
        TrackingCameraModuleSettings settings = m_RuntimeTrackingModule->Settings();
        settings.enableTranslation = false;
        m_RuntimeTrackingModule->LoadSettings(settings);
    }
    LoadModule(m_RuntimeTrackingModule, 1);
}
