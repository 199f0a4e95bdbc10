#pragma once
#include "CameraEffectsController.h"
#include "engine/animation/Animator.h"
#include "game/foundation/EventWrappers.h"
#include "game/framework/level/SceneContext.h"
#include "ModularCamera.h"
#include "SimpleModules.h"

class ServerPlayer;

// Controls the television's camera for the rest of the game: loads modules, shakes it, and keeps the list of objects to keep in view.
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
    Ref<Module> CreateModule() // on a new object
    {
        return New<SceneObject>(std::string(Class::Of<Module>().name))->template Add<Module>();
    }
    virtual Ref<FixedCameraModule> CreatePOIModule(const Transform& lookAt, float fov); // at the camera's current position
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

    std::vector<Ref<SceneObject>> m_TrackedObjects; // in the order in which they were added
    Vector3 m_POIOffset{0, 1, 0};                   // metres from a point of interest to the point at which the camera looks

private:
    void OnShakeCamera(const ShakeCamera& event) { Shake(event.intensity, event.duration); }

    CLASS(BaseModularCameraController, BRGameObject, m_Camera, m_StartModule, m_StartAdditiveModule, m_POIOffset)
};

// Also keeps the players in focus: everything between the nearest and the farthest point of interest is sharp.
class PostProcessModularCameraController : public BaseModularCameraController {
public:
    void AddPointOfInterest(Ref<Transform> point);
    void RemovePointOfInterest(Ref<Transform> point);

    void OnCreate() override;
    void OnFrame() override;

protected:
    void OnModuleStartedLoading(float interpolationDuration) override;

    Ref<CameraEffectsController> m_CameraEffectsController; // if none is set: the first one on this object or its children

private:
    void FocusOnPointsOfInterest();

    float m_Coc = 100;   // the smaller, the more is in focus around the points of interest
    int m_FrameSkip = 5; // updates the focus smoothly, once in this many frames; 0: only in the first frame

    std::vector<Ref<Transform>> m_PointsOfInterest;
    int m_CurrentFrame = 0;

    CLASS(PostProcessModularCameraController, BaseModularCameraController, m_CameraEffectsController, m_Coc, m_FrameSkip)
};

// Base of every level's own camera controller.
class MinigameCameraBase : public PostProcessModularCameraController, public ISceneContextInjector {
public:
    virtual void StartIntroCamera(); // plays the start module's animation
    // Moves close to these apes. They are completely visible, and no other ape is cut off at the edge of the screen.
    void ShowClosely(const std::vector<Ref<ServerPlayer>>& apes, float interpolationDuration);
    void ShowAllAgain(float interpolationDuration); // returns to the view before ShowClosely

    void OnCreate() override;

protected:
    Ref<Animator> m_StartCameraAnimator; // null if the start module has no animation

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
