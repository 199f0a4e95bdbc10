#pragma once
#include "CameraModule.h"

// The television's camera. It has no view of its own, but takes that of its current module, or moves smoothly to the next one. Additive
// modules can move it on top of that, for instance to shake it.
class ModularCamera : public BRGameObject {
public:
    static constexpr int order = AllHaveMoved;

    // Switches to this module at once, or over some seconds of game time. Returns the actual duration: 0 if no module was loaded before.
    float LoadModule(Ref<BaseCameraModule> module, float interpolationDuration = 0, const ValueCurve& interpolationCurve = {});
    void LoadAdditiveModule(Ref<BaseAdditiveCameraModule> module, float duration); // seconds of real time; negative: until it is removed
    void RemoveAdditiveModule(Ref<BaseAdditiveCameraModule> module);
    void SetValuesFromModule(BaseCameraModule& module); // immediately moves the camera and its current module to the view of `module`

    Ref<engine::Camera> Camera() const { return m_Camera; }
    Ref<BaseCameraModule> CurrentModule() const { return m_CurrentModule; }
    Ref<BaseCameraModule> NextModule() const { return m_NextModule; } // null unless a transition is running
    Vector3 NonAdditivePosition() const { return m_NonAdditive.position; }

    void OnCreate() override;
    void OnFrame() override;

private:
    struct Pose {
        Vector3 position{0};
        Quaternion rotation{1, 0, 0, 0};
        float fieldOfView = 60;
    };
    struct Additive {
        Ref<BaseAdditiveCameraModule> module;
        float age = 0, duration = 0; // seconds
    };
    static Pose PoseOf(const BaseCameraModule& module);
    void ApplyPose(const Pose& pose);
    void MakeCurrent(Ref<BaseCameraModule> module);
    void Interpolate();
    void AddAdditives();
    void Remove(size_t index);

    bool b_FOVFromModules = true;

    Ref<engine::Camera> m_Camera;
    Ref<BaseCameraModule> m_CurrentModule, m_NextModule;
    bool b_InterpolatingBetweenModules = false;
    float m_InterpolationTimer = 0, m_CurrentInterpolationDuration = 0; // seconds
    ValueCurve m_CurrentInterpolationCurve;
    Pose m_InterpolationStart, m_NonAdditive;
    std::vector<Additive> m_AdditiveModules; // in the order of loading

    CLASS(ModularCamera, BRGameObject, b_FOVFromModules)
};
