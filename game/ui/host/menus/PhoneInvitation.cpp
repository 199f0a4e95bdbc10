#include "PhoneInvitation.h"
#include "engine/net/PhonePage.h"
#include "engine/render/QrCode.h"
#include "game/net/MyNetworkManager.h"
#include "game/session/RididiPluginConfigurer.h"

REGISTER(PhoneInvitation)

void PhoneInvitation::OnAfterFrame()
{
    if (Time::real < m_NextUpdate)
        return;
    m_NextUpdate = Time::real + 1;
    const Ref<MyNetworkManager> network = MyNetworkManager::Instance();
    m_NoNetwork->SetActive(!network->HasNetwork());
    if (!network->HasNetwork())
        return ShowNoNetwork();
    const std::string& address = network->pageAddress;
    Show(address, address.empty() ? PhonePage::Progress() : PhonePage::Complete);
}

void PhoneInvitation::OnDestroy()
{
    Destroy(m_CodeTexture);
    BRGameObject::OnDestroy();
}

void PhoneInvitation::ShowNoNetwork()
{
    for (const Ref<SceneObject>& part : {Ref(m_Code->object), m_AddressText, m_NoPageSign, m_BuildProgress})
        part->SetActive(false);
    for (const Ref<SceneObject>& camera : m_Cameras)
        camera->SetActive(false);
    m_Reason->SetText(RididiPluginConfigurer::GetNetworkErrorMessage());
    if (m_Title)
        m_Title->SetText("INTRO_TITLE_03");
    if (m_Text)
        m_Text->SetText("LOBBY_LOST_TEXT");
}

void PhoneInvitation::Show(const std::string& address, std::optional<int> progress)
{
    const bool isReady = !address.empty(), isMaking = !isReady && progress;
    if (isReady && address != m_Address) {
        m_Address = address;
        Destroy(m_CodeTexture);
        m_Code->texture = m_CodeTexture = New<Texture>(MakeQrCode("http://" + address));
        m_CodeTexture->smooth = false;
    }
    m_Code->object->SetActive(isReady);
    for (const Ref<SceneObject>& camera : m_Cameras)
        camera->SetActive(isReady);
    m_AddressText->SetActive(!isMaking);
    m_NoPageSign->SetActive(!isReady && !isMaking);
    m_BuildProgress->SetActive(isMaking);
    if (isMaking) {
        m_ProgressImage->fill = *progress * .01f;
        m_Percent->Format(*progress);
    }
    const bool isOffline = !isReady && PhonePage::LacksInternet();
    if (m_Title)
        m_Title->SetText(isMaking ? "LOBBY_SOON_TITLE" : isOffline ? "LOBBY_OFFLINE_TITLE" : "LOBBY_JOIN_TITLE");
    if (m_Text)
        m_Text->SetText(isReady     ? "LOBBY_JOIN_TEXT"
                        : isMaking  ? "LOBBY_SOON_TEXT"
                        : isOffline ? "LOBBY_OFFLINE_TEXT"
                                    : "LOBBY_NOPAGE_TEXT");
}
