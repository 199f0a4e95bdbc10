#pragma once
#include "CameraEffectsController.h"
#include "engine/animation/Animator.h"
#include "game/foundation/EventWrappers.h"
#include "game/framework/level/SceneContext.h"
#include "ModularCamera.h"
#include "SimpleModules.h"

class ServerPlayer;

// Through this the rest of the game moves the television's camera: it chooses modules, shakes, and knows what is to be kept in view.
class BaseModularCameraController : public BRGameObject {
public:
    struct TrackObjectEvent : BRBaseEvent {
        Ref<SceneObject> obj;
    };
    struct UntrackObjectEvent : BRBaseEvent {
        Ref<SceneObject> obj;
    };
    struct ShakeCamera : BRBaseEvent {
        float intensity = 0, duration = 0; // metres, seconds
    };

    Ref<engine::Camera> Camera() const { return m_Camera ? m_Camera->Camera() : nullptr; }
    Ref<::ModularCamera> ModularCamera() const { return m_Camera; }
    Ref<BaseCameraModule> NextOrCurrentModule() const;

    void LoadModule(Ref<BaseCameraModule> module, float interpolationDuration = 0, const ValueCurve& interpolationCurve = {});
    void LoadStartModules(float interpolationDuration = 0, const ValueCurve& interpolationCurve = {});
    void LoadAdditiveModule(Ref<BaseAdditiveCameraModule> module) { m_Camera->LoadAdditiveModule(module, -1); } // until it is removed
    void RemoveAdditiveModule(Ref<BaseAdditiveCameraModule> module) { m_Camera->RemoveAdditiveModule(module); }

    void Shake(float intensity, float duration, const ValueCurve& curve = {}); // metres, seconds of real time
    void ShakeSmall() { Shake(.05f, .3f); }
    void ShakeMedium() { Shake(.12f, .3f); }
    void ShakeBig() { Shake(.2f, .4f); }

    template<class Module>
    Ref<Module> CreateModule() // on an object of its own
    {
        return New<SceneObject>(std::string(Class::Of<Module>().name))->template Add<Module>();
    }
    virtual Ref<FixedCameraModule> CreatePOIModule(const Transform& lookAt, float fov); // looks there from where the camera is
    void SetObjectTracked(Ref<SceneObject> target, bool track);

    void OnCreate() override;
    void OnEnable() override;
    void OnFirstFrame() override { LoadStartModules(); }
    void OnDisable() override;

protected:
    virtual void TrackedObjectsChanged() {}
    virtual void OnTrackObject(const TrackObjectEvent& event) { SetObjectTracked(event.obj, true); }
    virtual void OnUntrackObject(const UntrackObjectEvent& event) { SetObjectTracked(event.obj, false); }
    virtual void OnModuleStartedLoading(float interpolationDuration) {}

    Ref<::ModularCamera> m_Camera;
    Ref<BaseCameraModule> m_StartModule;
    Ref<BaseAdditiveCameraModule> m_StartAdditiveModule;

    std::vector<Ref<SceneObject>> m_TrackedObjects; // in the order of asking
    Vector3 m_POIOffset{0, 1, 0};                   // metres above a point of interest

private:
    void OnShakeCamera(const ShakeCamera& event) { Shake(event.intensity, event.duration); }

    CLASS(BaseModularCameraController, BRGameObject, m_Camera, m_StartModule, m_StartAdditiveModule, m_POIOffset)
};

// Also keeps the players sharp: everything between the nearest and the farthest point of interest is in focus.
class PostProcessModularCameraController : public BaseModularCameraController {
public:
    void AddPointOfInterest(Ref<Transform> point);
    void RemovePointOfInterest(Ref<Transform> point);

    void OnCreate() override;
    void OnFrame() override;

protected:
    void OnModuleStartedLoading(float interpolationDuration) override;

    Ref<CameraEffectsController> m_CameraEffectsController; // the first one below it, if none is set

private:
    void FocusOnPointsOfInterest();

    float m_Coc = 100;   // the smaller, the more is in focus around them
    int m_FrameSkip = 5; // it looks only at every fifth frame, and glides between

    std::vector<Ref<Transform>> m_PointsOfInterest;
    int m_CurrentFrame = 0;

    CLASS(PostProcessModularCameraController, BaseModularCameraController, m_CameraEffectsController, m_Coc, m_FrameSkip)
};

// Base of every level's own camera controller.
class MinigameCameraBase : public PostProcessModularCameraController, public ISceneContextInjector {
public:
    virtual void StartIntroCamera();                                                           // the start module's own animation
    void ShowClosely(const std::vector<Ref<ServerPlayer>>& apes, float interpolationDuration); // whole; it cuts off nobody else either
    void ShowAllAgain(float interpolationDuration);                                            // as before that

    void OnCreate() override;

protected:
    Ref<Animator> m_StartCameraAnimator; // none: it has no animation

private:
    Ref<FixedCameraModule> m_CloseUp;
    Ref<BaseCameraModule> m_BeforeCloseUp;

    CLASS(MinigameCameraBase, PostProcessModularCameraController)
};

// Keeps its object in view.
class CameraTrackedObject : public Component {
public:
    void TrackMe();
    void UntrackMe();

    void OnFirstFrame() override;
    void OnDestroy() override;

private:
    bool b_TrackOnStart = true;

    bool b_ShouldBeTracked = false;

    CLASS(CameraTrackedObject, Component, b_TrackOnStart)
};

// Keeps its object in focus.
class DOFPOI : public BRGameObject, public ISceneContextInjector {
public:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

    CLASS(DOFPOI, BRGameObject)
};

class StartCameraAnimFinishedEventWrapper : public VqEventWrapper {
public:
    void Init() override { m_EventToRaise = Raises(StartCameraFinishedEvent); }

private:
    StartCameraAnimFinished StartCameraFinishedEvent;
    CLASS(StartCameraAnimFinishedEventWrapper, VqEventWrapper, StartCameraFinishedEvent)
};
