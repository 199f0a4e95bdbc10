#include "AppRunningInBackground.h"
#include "engine/platform/Device.h"
#include "MyNetworkManager.h"

REGISTER(AppRunningInBackground)

Ref<AppRunningInBackground> AppRunningInBackground::Instance()
{
    if (!m_Instance && !Frame::IsClosing()) {
        const Ref<SceneObject> holder = New<SceneObject>("AppRunningInBackground");
        holder->SurviveScenes();
        holder->Add<AppRunningInBackground>();
    }
    return m_Instance;
}

void AppRunningInBackground::OnCreate()
{
    BRGameObject::OnCreate();
    if (m_Instance)
        return Destroy(this);
    m_Instance = this;
    Device::onPause.Add(this, &AppRunningInBackground::OnPause);
    Device::onFocus.Add(this, &AppRunningInBackground::OnFocus);
}

static void CheckConnections()
{
    if (const Ref<MyNetworkManager> manager = MyNetworkManager::Instance()) // none yet in the first scenes
        manager->CheckClientConnections();
}

void AppRunningInBackground::OnPause(bool paused)
{
    Announce(paused);
    CheckConnections();
}

void AppRunningInBackground::OnFocus(bool) { CheckConnections(); }

void AppRunningInBackground::Announce(bool inBackground)
{
    m_AppRunningInBackground = inBackground;
    BREvents::Raise(AppRunningInBackgroundChanged{.AppRunningInBackground = inBackground});
}
