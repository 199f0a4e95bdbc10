#pragma once
#include "CameraControllers.h"
#include "TrackingModules.h"

// For trying out camera modules: the keys 1 to 8 and F switch views, and start shakes, idle movement and fades.
class ExampleModularCameraController : public BaseModularCameraController {
public:
    void OnFrame() override;

private:
    void CreateAndAssignTrackingModule(); // creates the module on first use
    void Toggle(Ref<BaseAdditiveCameraModule> module);

    Ref<BaseCameraModule> m_FixedLookAt, m_FollowTracking, m_InspectorTrackingCamera;
    Ref<CameraShakeModule> m_InspectorShakeModule;
    Ref<FadeOverlayAdditiveModule> m_FadeModule;

    Ref<TrackingCameraModule> m_RuntimeTrackingModule;

    CLASS(ExampleModularCameraController, BaseModularCameraController, m_FixedLookAt, m_FollowTracking, m_InspectorTrackingCamera,
          m_InspectorShakeModule, m_FadeModule)
};
