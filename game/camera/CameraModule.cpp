#include "CameraModule.h"
#include "ModularCamera.h"

REGISTER(BaseCameraModule)
REGISTER(BaseAdditiveCameraModule)

void BaseCameraModule::OnCreate()
{
    m_PreviewCamera = object->GetOrAdd<Camera>();
    m_PreviewCamera->SetEnabled(false);
    b_Initialised = b_InitialisedInInspector;
}

void BaseCameraModule::OnFirstFrame()
{
    if (b_Initialised)
        return;
    Log::Write(LogKind::Warning, "Camera module: " + object->name + " not initialised.", this);
    SetEnabled(false);
}

void BaseCameraModule::SetLoaded(bool loaded, Ref<ModularCamera> camera)
{
    b_Loaded = loaded;
    m_ModularCamera = loaded ? camera : nullptr;
    loaded ? OnLoaded() : OnUnloaded();
}

void BaseCameraModule::SetPosAndRot(Vector3 position, Quaternion rotation)
{
    transform().SetPosition(position);
    transform().SetRotation(rotation);
}

void BaseAdditiveCameraModule::OnCreate()
{
    BaseCameraModule::OnCreate();
    BaseAdditiveCameraModule::SetPosAndRot(Vector3(0), Quaternion(1, 0, 0, 0));
}

void BaseAdditiveCameraModule::SetPosAndRot(Vector3 position, Quaternion rotation)
{
    transform().SetLocalPosition(position);
    transform().SetLocalRotation(rotation);
}

void BaseAdditiveCameraModule::OnLoaded() { SetPosAndRot(Vector3(0), Quaternion(1, 0, 0, 0)); }

void BaseAdditiveCameraModule::OnUnloaded()
{
    if (b_DestroyOnUnload)
        Destroy(object);
}
