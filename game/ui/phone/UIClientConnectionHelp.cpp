#include "UIClientConnectionHelp.h"
#include "game/net/MyNetworkManager.h"
#include "GubboClientUI.h"
#include "ServerSelect.h"

REGISTER(UIClientConnectionHelp, ShowPage1, ShowPage2, Hide, GoToCustomIPSetup, ProcessBackButton)

void UIClientConnectionHelp::Show()
{
    m_CustomIpButton->interactable = !MyNetworkManager::Instance()->CanDisconnect();
    ShowPage1();
}

void UIClientConnectionHelp::ShowPage(const Ref<SceneObject>& page)
{
    object->SetActive(true);
    m_Page1Section->SetActive(page == m_Page1Section);
    m_Page2Section->SetActive(page == m_Page2Section);
}

void UIClientConnectionHelp::GoToCustomIPSetup()
{
    Hide();
    const Ref<GubboClientUI> screen = gubboClientSceneContext->SpecificClientUI();
    if (screen->IsSettingsShown())
        screen->ToggleSettingsPanel(false);
    gubboClientSceneContext->ServerSelect()->ShowIPSetupPanel();
}

bool UIClientConnectionHelp::ProcessBackButton()
{
    if (!object->IsActive())
        return false;
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_CLIENT_SETINGS_BUTTON);
    if (m_Page2Section->IsActive())
        ShowPage1();
    else
        Hide();
    return true;
}
