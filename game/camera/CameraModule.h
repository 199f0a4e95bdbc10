#pragma once
#include "engine/render/Camera.h"
#include "game/foundation/BRMonoBehaviour.h"

class ModularCamera;

// Base of the settings of a module. Each kind of module has its own record.
struct BaseCameraModuleSettings {
    virtual ~BaseCameraModuleSettings() = default;
};

// A view of the level. While the module is loaded, the camera takes its position and rotation. Its field of view is stored in a disabled
// Camera component on the same object.
class BaseCameraModule : public BRGameObject {
public:
    bool b_Initialised = false; // has its values; otherwise the module disables itself

    bool Loaded() const { return b_Loaded; }
    void SetLoaded(bool loaded, Ref<ModularCamera> camera); // called by ModularCamera

    virtual void SetPosAndRot(Vector3 position, Quaternion rotation);
    virtual Vector3 GetPosition() const { return transform().Position(); }
    virtual Quaternion GetRotation() const { return transform().Rotation(); }
    virtual float GetFOV() const { return m_PreviewCamera->fieldOfView; }
    virtual void SetFOV(float fov) { m_PreviewCamera->fieldOfView = fov; }
    virtual void UpdateModule() { UpdatePreviewCamera(); } // runs twice per frame while loaded: the camera calls it too

    virtual void LoadSettings(const BaseCameraModuleSettings& settings) = 0; // throws if they belong to another kind of module
    virtual std::unique_ptr<BaseCameraModuleSettings> GetCurrentSettings() const = 0;

    void OnCreate() override;
    void OnFirstFrame() override;
    void OnFrame() override { UpdateModule(); }

protected:
    virtual void UpdatePreviewCamera() { m_PreviewCamera->fieldOfView = GetFOV(); }
    virtual void OnLoaded() {}
    virtual void OnUnloaded() {}

    bool b_InitialisedInInspector = false; // the level's file contains its values

    Ref<Camera> m_PreviewCamera;
    Ref<ModularCamera> m_ModularCamera; // the camera that has loaded this module, or null

private:
    bool b_Loaded = false;

    CLASS(BaseCameraModule, BRGameObject, b_InitialisedInInspector)
};

// Moves the camera on top of its current view. The module's local position and rotation are added to those of the view.
class BaseAdditiveCameraModule : public BaseCameraModule {
public:
    bool b_DestroyOnUnload = false; // destroys the whole object

    void SetPosAndRot(Vector3 position, Quaternion rotation) override;
    Vector3 GetPosition() const override { return transform().LocalPosition(); }
    Quaternion GetRotation() const override { return transform().LocalRotation(); }

    void OnCreate() override;

protected:
    void OnLoaded() override;
    void OnUnloaded() override;

private:
    CLASS(BaseAdditiveCameraModule, BaseCameraModule, b_DestroyOnUnload)
};
