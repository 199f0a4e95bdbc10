#include "GubboClientUI.h"
#include "game/debug/ShortcutController.h"
#include "game/debug/SimpleProfile.h"
#include "game/foundation/Extensions.h"
#include "game/foundation/RididiEnvironment.h"
#include "game/net/ClientPrefs.h"
#include "game/net/GubboClientManager.h"
#include "game/net/GubboNetworking.h"
#include "game/net/MyNetworkManager.h"
#include "game/platform/Vibration.h"

REGISTER(GubboClientUI, ToggleSettingsPanel, ShowSettingsPanel, LeaveGame, OpenPrivacyLink, OpenPrivacySettingsLink, OpenTermsLink,
         OnConnectionHelpClick, OnPropsButtonPressed, HideNoWifiPanel, OnShowAnimalOpened, ResetProgression, UnlockAll, GainStars,
         ResetAllData)
REGISTER(UIExitConfirmation, SetVisibility)

void UIExitConfirmation::SetVisibility(bool visible)
{
    if (IsActiveAndEnabled() == visible)
        return;
    object->SetActive(visible);
    BringToFront(object);
    PushVisible(visible);
}

bool UIExitConfirmation::ListenToKeysUpdate()
{
    if (ShortcutController::IsKeyPressedWithoutModifiers(Key::Escape)) {
        AudioHelper::PlayAudio(AudioList::Sounds::GEN_CLIENT_SETINGS_BUTTON);
        SetVisibility(false);
    }
    return false;
}

void GubboClientUI::OnCreate()
{
    UIClientGeneric::OnCreate();
    Inject(gubboClientSceneContext, *object);
    m_GameListUI->object->SetActive(false);
    m_GameListUI->OnMinigameSelected.Add(this, &GubboClientUI::OnMinigameSelected);
    CreateScreens();
    m_TakePhotoScreen->OnPhotoConfirmed.Add(this, &GubboClientUI::OnPhotoConfirmed);
    m_PropsPanel->OnPropsSelected.Add(this, &GubboClientUI::OnPropsSelected);
    m_PropsPanel->OnItemUnWrapped.Add(this, &GubboClientUI::OnItemUnwrapped);
    m_ConnectionHelp->Hide();
    m_FPS->SetActive(RididiEnvironment::IsDevelopment());
}

void GubboClientUI::OnDestroy()
{
    m_GameListUI->OnMinigameSelected.Remove(this, &GubboClientUI::OnMinigameSelected);
    m_PropsPanel->OnPropsSelected.Remove(this, &GubboClientUI::OnPropsSelected);
    UIClientGeneric::OnDestroy();
}

void GubboClientUI::OnFirstFrame()
{
    UIClientGeneric::OnFirstFrame();
    m_SettingsPanel->SetActive(false);
    m_PropsPanel->SetPanelVisible(false);
    m_DebugButtons->SetActive(RididiEnvironment::IsDevelopment());
    m_BongoTimeSection->SetActive(false);
    m_PausePanel->SetActive(false);
    for (const Ref<SceneObject>& row : m_WebPageRows)
        row->SetActive(!RididiEnvironment::WebPages().empty());
    PrepareTopBar();
    if (!ClientPrefs::Instance().HasRunOnce) {
        ShowPermanentControls(false);
        BREvents::AddListener(this, &GubboClientUI::OnUserExitedIntroScreen);
    }
    UnlockInitialItems();
    m_ClientTopBar->RefreshUnlockedItems(false);
    SimpleProfile::PrintMemoryUsage();
    StartRoutine(CheckWifiCR());
    OnStartLevel();
}

void GubboClientUI::ShowPermanentControls(bool show)
{
    m_SettingsButton->SetActive(show);
    m_PropsButton->SetActive(show);
    m_ClientTopBar->object->SetActive(show);
}

void GubboClientUI::OnFrame()
{
    UIClientGeneric::OnFrame();
    m_OwnApe->SetActive(IsInState(UIClientStates::EMPTY));
    Device::handlesBack = HandlesBack();
    if (!MyNetworkManager::Instance()->IsClientConnected())
        return;
    if (m_ConnectionHelp->object->IsActive())
        m_ConnectionHelp->Hide();
    if (IsSettingsShown() && m_ShowConnectionHelpButton->IsActive()) // the settings still show the content for phones without a television
        ToggleSettingsPanel(false);
}

// Swiping back must not end a player's game. While choosing a television it leaves the app, unless the player has opened something.
bool GubboClientUI::HandlesBack() const
{
    const Ref<ServerSelect> way = gubboClientSceneContext->ServerSelect();
    return !IsInState(UIClientStates::SERVER_SELECT) || way->AsksForAddress() || m_ConnectionHelp->object->IsActive() ||
           WindowFocusManager::Instance().CurrentWindowRoot() != Ref<ISelectableNavigation>(way);
}

// Settings

void GubboClientUI::ToggleSettingsPanel(bool playSound)
{
    const bool wasShown = IsSettingsShown();
    if (wasShown) {
        if (playSound)
            AudioHelper::PlayAudio(AudioList::Sounds::GEN_CLIENT_SETINGS_BUTTON);
        WindowFocusManager::Instance().PopFocus(this);
    } else {
        const auto privacy = static_cast<MobilePermissionsHandler::PrivacySetting>(ClientPrefs::Instance().AnalyticsPrivacySetting);
        D::NetLog("Privacy setting: " + std::string(EnumName(privacy)));
        m_PrivacySettingsRow->SetActive(privacy != MobilePermissionsHandler::ALL_DATA_HIDE_USER_SETTINGS &&
                                        privacy != MobilePermissionsHandler::UNKNOWN);
        WindowFocusManager::Instance().PushFocus(this);
    }
    m_SettingsPanel->SetActive(!wasShown);
    RefreshSettingsButtons();
}

void GubboClientUI::RefreshSettingsButtons()
{
    BringToFront(m_SettingsPanel);
    const bool canLeave = MyNetworkManager::Instance()->CanDisconnect(), isOnSofa = IsOnSofa();
    for (const Ref<SceneObject>& row : m_GameRows)
        row->SetActive(canLeave && !isOnSofa);
    m_OptionsRow->SetActive(canLeave && isOnSofa); // during a game, the row that pauses it also opens the options
    m_HowToPlayRow->SetActive(canLeave);
    m_LeaveButton->SetActive(canLeave);
    m_ShowConnectionHelpButton->SetActive(!canLeave);
}

// Whether there is no game to pause or leave: while photos are taken, and with all menus except those on the loading cover. The television
// then shows the sofa or, after a lost survival game, the board with a menu that leads back to the sofa.
bool GubboClientUI::IsOnSofa() const
{
    if (!IsInState(GubboClientState::EClientUIState::CONTROL))
        return IsInState(GubboClientState::EClientUIState::TAKE_PHOTO);
    const auto menu = m_ClientState->GetControlState();
    return menu && !menu->PanelName.starts_with("LoadingReady");
}

void GubboClientUI::ShowSettingsPanel()
{
    if (!IsSettingsShown())
        return ToggleSettingsPanel(true);
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_CLIENT_SETINGS_BUTTON);
    RefreshSettingsButtons();
}

void GubboClientUI::EnableNavigation() { D::CoreLog("Focused UI: " + object->name); }
void GubboClientUI::DisableNavigation() { D::CoreLog("UI lost focus: " + object->name); }

bool GubboClientUI::ListenToKeysUpdate()
{
    if (ShortcutController::IsKeyPressedWithoutModifiers(Key::Escape) && !ProcessConnectionHelpBackButton())
        ToggleSettingsPanel(true);
    return false;
}

void GubboClientUI::LeaveGame()
{
    ToggleSettingsPanel(false);
    gubboClientSceneContext->ClientManager()->LeaveGame();
}

void GubboClientUI::OpenPrivacyLink()
{
    D::CoreLog("Opening privacy policy.");
    Device::OpenPage(RididiEnvironment::WebPages() + "/legal/privacy-policy/");
}
void GubboClientUI::OpenTermsLink()
{
    D::CoreLog("Opening terms.");
    Device::OpenPage(RididiEnvironment::WebPages() + "/legal/terms-of-use/");
}
void GubboClientUI::OpenPrivacySettingsLink()
{
    D::CoreLog("Opening privacy settings link.");
    gubboClientSceneContext->ClientManager()->RedirectToPrivacySettings();
}

void GubboClientUI::OnConnectionHelpClick()
{
    BringToFront(m_ConnectionHelp->object);
    m_ConnectionHelp->Show();
}

// Clothes, photo and games

void GubboClientUI::OnPropsButtonPressed()
{
    m_PropsPanel->SetPanelVisible(!m_PropsPanel->object->IsActive());
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_CLIENT_CUST_BUTTON);
}

void GubboClientUI::OnPropsSelected(const std::vector<int32_t>& propIds)
{
    GubboNetworking::Instance()->SendProps(propIds);
    ClientPrefs& prefs = ClientPrefs::Instance();
    const std::vector<int32_t> worn = propIds; // a copy, because `propIds` may be the stored list itself
    prefs.EquippedPropIds = worn;
    for (int32_t id : worn)
        std::erase(prefs.WrappedPropIds, id);
    prefs.Save();
    m_ClientTopBar->RefreshUnlockedItems(false);
}

void GubboClientUI::OnPhotoConfirmed(const Bitmap& photo)
{
    GubboNetworking::Instance()->SendPhotoTaken(photo);
    const Ref<PlayerData> player = PlayerData::LocalData();
    if (player && player->Avatar()) // the television then lets the player make the ape on the couch hop
        OnSendAvatarData(photo, player->Avatar()->LocalizedPlayerName());
}
void GubboClientUI::OnSendAvatarData(const Bitmap& photo, std::string name)
{
    GubboNetworking::Instance()->SendAvatarData(photo, std::move(name));
}
void GubboClientUI::OnMinigameSelected(uint8_t gameId, uint8_t theme, uint8_t mode)
{
    GubboNetworking::Instance()->SendSelectedGameId(gameId, theme, mode);
}

void GubboClientUI::OnShowAnimalOpened()
{
    clientSceneContext->ClientUI()->TintPlayerColoredElements();
    Vibration::Instance()->VibrateDefault();
}

// Stars

void GubboClientUI::PrepareTopBar()
{
    m_ClientTopBar->SetTiers(Setting().ItemStarRequirementProgression);
    m_ClientTopBar->SetTotalPointsWithoutAnimate(ClientPrefs::Instance().StarsCount);
    if (PlayerAvatarUnlocker::Instance()->AreAllItemsUnlocked())
        m_ClientTopBar->SetAllItemsUnlocked();
    m_ClientTopBar->TierCrossedEvent.Add(this, &GubboClientUI::OnTierCrossedEvent);
}

// New players start with six items, half of them for each kind of ape, besides the three empty slots.
void GubboClientUI::UnlockInitialItems()
{
    ClientPrefs& prefs = ClientPrefs::Instance();
    for (size_t count = prefs.UnlockedPropIds.size(); count < 9; ++count) {
        const int32_t id = PlayerAvatarUnlocker::Instance()->UnlockRandomItem(count > 5, count < 6);
        std::erase(prefs.WrappedPropIds, id);
    }
    prefs.Save();
}

// Stores the stars together with the presents they pay for, so that nothing is lost if the app closes while the bar fills.
void GubboClientUI::StarsGained(int count)
{
    ClientPrefs& prefs = ClientPrefs::Instance();
    const int64_t stars = int64_t(prefs.StarsCount) + count;
    prefs.StarsCount = static_cast<int32_t>(std::clamp<int64_t>(stars, 0, std::numeric_limits<int32_t>::max()));
    for (int presents = m_ClientTopBar->TiersCompletedBy(count); presents > 0; --presents)
        if (PlayerAvatarUnlocker::Instance()->UnlockRandomItem(false, false) == -1)
            break;
    m_ClientTopBar->AddPointsAndAnimateBar(count);
    prefs.Save();
}

void GubboClientUI::OnTierCrossedEvent()
{
    if (PlayerAvatarUnlocker::Instance()->AreAllItemsUnlocked()) {
        m_ClientTopBar->SetAllItemsUnlocked();
        m_PropsPanel->SetAllItemsUnlocked();
    }
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_CLIENT_PRIZE_ALERT);
    m_ClientTopBar->RefreshUnlockedItems(true);
    m_PropsPanel->OnPresentReceived();
}

// Developers

void GubboClientUI::PretendStars(int count)
{
    RididItarsGainedChangedEvent event;
    event.Message = Shared<StarGainedMessage>::Make();
    event.Message->StarGained = count;
    BREvents::Raise(event);
}

void GubboClientUI::ResetProgression()
{
    ClientPrefs& prefs = ClientPrefs::Instance();
    prefs.ResetUnlockedItems();
    for (EAvatarPropId nothing : {EAvatarPropId::NONE_HEAD, EAvatarPropId::NONE_BODY, EAvatarPropId::NONE_FEET})
        prefs.EquippedPropIds.push_back(static_cast<int32_t>(nothing));
    UnlockInitialItems();
    m_ClientTopBar->SetTotalPointsWithoutAnimate(0);
    m_ClientTopBar->RefreshUnlockedItems(false);
    GubboNetworking::Instance()->SendProps({});
}

void GubboClientUI::ResetAllData()
{
    ClientPrefs::Instance().ResetAll();
    m_ClientTopBar->RefreshUnlockedItems(false);
}
