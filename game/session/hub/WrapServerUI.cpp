#include "WrapServerUI.h"
#include "game/ui/host/MinigameLoadingScreen.h"
#include "game/ui/shared/ServerControlUI.h"
#include "WrapGameState.h"
#include "WrapPlayerManager.h"

REGISTER(WrapServerUI)
REGISTER(WrapCameraController)
REGISTER(MissingPhotoText)

void WrapServerUI::OnCreate()
{
    InLevel::OnCreate();
    SetAfterSessionSlideVisible(false);
    m_TitleUI->SetActive(false); // a celebration starts without the title
    m_HelpIcon->SetActive(false);
    CreateState(EServerUIState::SHOW_CONNECT, {}, {this, &WrapServerUI::OnEnterConnect});
    CreateState(EServerUIState::SHOW_MENU, {}, {this, &WrapServerUI::OnEnterMenu});
    UpdateHotspotInfo();
    BREvents::AddListener(this, &WrapServerUI::OnServerIPConfigChanged);
}

void WrapServerUI::SetHotspotCanBeVisible(bool visible)
{
    m_HotspotCanBeVisible = visible;
    m_HelpIcon->SetActive(true);
    UpdateHotspotInfo();
}

void WrapServerUI::UpdateHotspotInfo()
{
    const Ref<MyNetworkManager> manager = MyNetworkManager::Instance();
    const bool isRunning = manager->IsQZ5HotspotRunning();
    m_HotspotInfo->SetActive(isRunning && m_HotspotCanBeVisible);
    if (!isRunning)
        return;
    const QZ5Hotspot::WifiInfo& info = manager->HotspotInfo();
    m_HospotNameText->SetText(info.WifiName);
    m_HospotPasswordText->SetText(info.WifiPassword);
    m_HospotIPText->SetText(info.IPAddress);
}

void WrapServerUI::UpdateTitleUI(bool canShowRemote)
{
    using enum WrapGameState::EWrapGameState;
    const Ref<WrapGameState> game = wrapSceneContext->SpecificGameState();
    if (game->IsInState(CELEBRATION) || game->IsInState(LOADING_SESSION))
        return;
    const Ref<WrapPlayerManager> players = wrapSceneContext->SpecificPlayerManager();
    const bool isWaiting = game->IsInState(WAITING_FOR_PLAYERS), isAnybodyThere = players->PlayerCount() > 0;
    const Ref<ServerControlUI> menu = ServerControlUI::Instance();
    const Ref<MinigameLoadingScreen> cover = MinigameLoadingScreen::Instance();
    const bool isCovered = cover && cover->IsVisible();
    const bool showsMenu = canShowRemote && isWaiting && isAnybodyThere && players->CanShowRemoteUI() && !isCovered;
    if (showsMenu && !menu->IsVisible())
        menu->SetVisible(true, "LobbyPanel");
    else if (!showsMenu && menu->IsVisible())
        menu->SetVisible(false);
    ChangeState(isWaiting && !isAnybodyThere ? EServerUIState::SHOW_CONNECT : EServerUIState::SHOW_MENU);
}

void WrapServerUI::Show(const char* view, bool title)
{
    wrapSceneContext->SpecificCameraController()->MainCameraSwitchTo(view);
    m_TitleUI->SetActive(title);
}

void WrapCameraController::MainCameraSwitchTo(const std::string& trigger)
{
    for (const char* view : {"Menu", "Connect", "Celebrate"}) // clear a trigger that has not been processed yet
        m_StartCameraAnimator->ResetTrigger(view);
    m_StartCameraAnimator->SetTrigger(trigger);
}

void MissingPhotoText::OnFrame()
{
    const std::vector<Ref<PlayerData>> players = MyNetworkManager::Instance()->GetPlayers(false, false);
    const auto missing =
        std::ranges::find_if(players, [](const Ref<PlayerData>& player) { return !player->HasAllData && player->Avatar(); });
    if (missing == players.end())
        return;
    const Ref<BriLocTextLocalizer> text = object->Get<BriLocTextLocalizer>();
    text->ShouldLocalizeText = false;
    if (const std::string now = BriLocalized("GEN_PHOTO_MISSING", (*missing)->Avatar()->LocalizedPlayerName()); text->Text() != now)
        text->SetText(now);
}
