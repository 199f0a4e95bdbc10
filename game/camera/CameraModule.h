#pragma once
#include "engine/render/Camera.h"
#include "game/foundation/BRMonoBehaviour.h"

class ModularCamera;

// What can be tuned about a module, as a record of its own for each kind.
struct BaseCameraModuleSettings {
    virtual ~BaseCameraModuleSettings() = default;
};

// One way to look at the level: where it stands, the camera stands while it is loaded. A camera component beside it, which is switched
// off, holds its field of view.
class BaseCameraModule : public BRGameObject {
public:
    bool b_Initialised = false; // has its values. One that has none switches itself off

    bool Loaded() const { return b_Loaded; }
    void SetLoaded(bool loaded, Ref<ModularCamera> camera); // called by the camera

    virtual void SetPosAndRot(Vector3 position, Quaternion rotation);
    virtual Vector3 GetPosition() const { return transform().Position(); }
    virtual Quaternion GetRotation() const { return transform().Rotation(); }
    virtual float GetFOV() const { return m_PreviewCamera->fieldOfView; }
    virtual void SetFOV(float fov) { m_PreviewCamera->fieldOfView = fov; }
    virtual void UpdateModule() { UpdatePreviewCamera(); } // the camera calls it too while it uses the module: twice a frame

    virtual void LoadSettings(const BaseCameraModuleSettings& settings) = 0; // throws when they are another kind's
    virtual std::unique_ptr<BaseCameraModuleSettings> GetCurrentSettings() const = 0;

    void OnCreate() override;
    void OnFirstFrame() override;
    void OnFrame() override { UpdateModule(); }

protected:
    virtual void UpdatePreviewCamera() { m_PreviewCamera->fieldOfView = GetFOV(); }
    virtual void OnLoaded() {}
    virtual void OnUnloaded() {}

    bool b_InitialisedInInspector = false; // its values stand in the file

    Ref<Camera> m_PreviewCamera;
    Ref<ModularCamera> m_ModularCamera; // that has loaded it

private:
    bool b_Loaded = false;

    CLASS(BaseCameraModule, BRGameObject, b_InitialisedInInspector)
};

// Moves the camera on top of whatever it looks at. Its place is an offset from it.
class BaseAdditiveCameraModule : public BaseCameraModule {
public:
    bool b_DestroyOnUnload = false; // its whole object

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
