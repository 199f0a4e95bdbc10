#pragma once
#include "CameraModule.h"

// The television's camera. It has no view of its own: it stands where its current module is, glides to the next one, and lets additive
// modules shake it on top of that.
class ModularCamera : public BRGameObject {
public:
    static constexpr int order = AllHaveMoved;

    // At once, or over some seconds of game time. Returns the seconds that it takes: 0 when there was no module before.
    float LoadModule(Ref<BaseCameraModule> module, float interpolationDuration = 0, const ValueCurve& interpolationCurve = {});
    void LoadAdditiveModule(Ref<BaseAdditiveCameraModule> module, float duration); // seconds of real time; negative: until it is removed
    void RemoveAdditiveModule(Ref<BaseAdditiveCameraModule> module);
    void SetValuesFromModule(BaseCameraModule& module); // the current module and the camera jump there

    Ref<engine::Camera> Camera() const { return m_Camera; }
    Ref<BaseCameraModule> CurrentModule() const { return m_CurrentModule; }
    Ref<BaseCameraModule> NextModule() const { return m_NextModule; } // while it glides there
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
    void Take(const Pose& pose);
    void MakeCurrent(Ref<BaseCameraModule> module);
    void Glide();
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
