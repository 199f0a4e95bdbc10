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
    m_AppRunningInBackground = Device::isPaused; // the app may already be in the background when it starts
    Device::onPause.Add(this, &AppRunningInBackground::OnPause);
    Device::onFocus.Add(this, &AppRunningInBackground::OnFocus);
}

void AppRunningInBackground::OnPause(bool paused)
{
    Announce(paused);
    MyNetworkManager::Instance()->CheckClientConnections();
}

void AppRunningInBackground::OnFocus(bool) { MyNetworkManager::Instance()->CheckClientConnections(); }

void AppRunningInBackground::Announce(bool inBackground)
{
    m_AppRunningInBackground = inBackground;
    BREvents::Raise(AppRunningInBackgroundChanged{.AppRunningInBackground = inBackground});
}
