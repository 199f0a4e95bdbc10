#include "ServerOptionsUI.h"
#include "DialogManager.h"
#include "game/audio/AudioHelper.h"
#include "game/audio/VorkaleeAudio.h"
#include "game/debug/ShortcutController.h"
#include "game/foundation/BRTimeManager.h"
#include "game/foundation/D.h"
#include "game/session/FlowManager.h"
#include "game/session/ServerPrefs.h"
#include "game/ui/shared/PadNavigation.h"
#include "UICredits.h"

REGISTER(ServerOptionsUI, SetOptionsVisible, OnTutorialToggled, OnSubtitlesToggled, OnShowIPToggled, OnHotspotToggled, OnCreditsClicked,
         AskToRestart)

static void Click() { AudioHelper::PlayControl(AudioList::Sounds::MENU_BUTTON); }

static void ShowSwitch(const Ref<SceneObject>& on, const Ref<SceneObject>& off, bool value)
{
    on->SetActive(value);
    off->SetActive(!value);
}

void ServerOptionsUI::OnCreate()
{
    FocusableUI::OnCreate();
    m_CanvasGroup = object->Get<WidgetGroup>();
    m_MusicSlider->onValueChanged.Add(this, &ServerOptionsUI::OnMusicSlided);
    m_SfxSlider->onValueChanged.Add(this, &ServerOptionsUI::OnSfxSlided);
    m_VOSlider->onValueChanged.Add(this, &ServerOptionsUI::OnVOSlided);
    BREvents::AddListener(this, &ServerOptionsUI::OnServerIPConfigChanged);
    object->SetActive(false);
}

// Opening and closing

void ServerOptionsUI::OnDisable() { ServerPrefs::Instance().Save(); }

void ServerOptionsUI::SetOptionsVisible(bool visible)
{
    if (visible == IsVisible())
        return;
    object->SetActive(visible);
    m_LastSelected = nullptr;
    if (visible)
        ShowSettings();
    else
        CloseDialog();
    BRTimeManager::Instance()->SetPaused(visible, true);
    PushVisible(visible);
}

void ServerOptionsUI::ShowSettings()
{
    constexpr float steps = 10; // of a slider
    const ServerPrefs& prefs = ServerPrefs::Instance();
    OnMusicSlided(m_MusicSlider->value = prefs.MusicVolume * steps);
    OnSfxSlided(m_SfxSlider->value = prefs.SfxVolume * steps);
    OnVOSlided(m_VOSlider->value = prefs.VoiceOverVolume * steps);
    ShowTutorialMode();
    ShowSwitch(m_SubtitlesOnGraphic, m_SubtitlesOffGraphic, prefs.UseSubtitles);
    ShowSwitch(m_ShowWifiOnGraphic, m_ShowWifiOffGraphic, prefs.ShowIP);
    m_ShowIPInfoSection->SetActive(prefs.ShowIP);
    m_RestartButton->SetActive(!FlowManager::Instance()->IsInLobby());
    m_ToggleHotspotButton->SetActive(QZ5Hotspot::IsOffered);

    const Ref<MyNetworkManager> network = MyNetworkManager::Instance();
    const bool hasHotspot = network->IsQZ5HotspotRunning();
    ShowSwitch(m_Qz5HotspotOnGraphic, m_Qz5HotspotOffGraphic, hasHotspot);
    ShowAddress(network->HotspotInfo());
    m_HotspotSection->SetActive(hasHotspot);
}

void ServerOptionsUI::ShowAddress(const QZ5Hotspot::WifiInfo& wifi)
{
    const auto orNone = [](const std::string& text) { return text.empty() ? "N/A" : text; };
    m_IPLabel->SetText(orNone(MyNetworkManager::Instance()->CurrentIpAddress()));
    m_HotspotNetworkLabel->SetText(orNone(wifi.WifiName));
    m_HotspotPasswordLabel->SetText(orNone(wifi.WifiPassword));
    m_HotspotSection->SetActive(!wifi.WifiName.empty());
}

// Focus

void ServerOptionsUI::EnableNavigation()
{
    FocusableUI::EnableNavigation();
    for (const Ref<FocusingSelectable>& control : object->AllInChildren<FocusingSelectable>(true))
        control->SetEnabled(true);
    m_CanvasGroup->interactable = true;
    EventSystem::Current()->Select(m_LastSelected ? m_LastSelected : m_FirstSelectable->object);
}

void ServerOptionsUI::DisableNavigation()
{
    FocusableUI::DisableNavigation();
    for (const Ref<FocusingSelectable>& control : object->AllInChildren<FocusingSelectable>(true))
        control->SetEnabled(false);
    const Ref<EventSystem> events = EventSystem::Current();
    m_LastSelected = events->Selected();
    D::UIWarningFormat("DEBUG : Options : DisableNavigation Selected = [{0}]", m_LastSelected ? m_LastSelected->name : "");
    events->Select(nullptr);
    m_CanvasGroup->interactable = false;
}

bool ServerOptionsUI::ListenToKeysUpdate()
{
    using Keys = ShortcutController;
    if (Keys::IsKeyPressedWithoutModifiers(QZ5ControllerMap::BUTTON_OPTIONS) ||
        Keys::IsKeyPressedWithoutModifiers(QZ5ControllerMap::BUTTON_EAST))
        SetOptionsVisible(false);
    else if (m_RestartButton->IsActive() && Keys::IsKeyPressedWithoutModifiers(QZ5ControllerMap::BUTTON_WEST))
        AskToRestart();
    return false;
}

// Volumes

static void SetVolume(float& stored, std::string_view parameter, float VorkaleeAudioManager::* loudest, float value)
{
    Click();
    stored = value * .1f;
    AudioHelper::SetMixerParameter(parameter, AudioHelper::LinearToDecibel(stored, (*VorkaleeAudioManager::VorkaleeInstance()).*loudest));
}

void ServerOptionsUI::OnMusicSlided(float value)
{
    SetVolume(ServerPrefs::Instance().MusicVolume, "MusicVolume", &VorkaleeAudioManager::MaxMusicVolume, value);
}
void ServerOptionsUI::OnSfxSlided(float value)
{
    SetVolume(ServerPrefs::Instance().SfxVolume, "SfxVolume", &VorkaleeAudioManager::MaxSfxVolume, value);
}
void ServerOptionsUI::OnVOSlided(float value)
{
    SetVolume(ServerPrefs::Instance().VoiceOverVolume, "VoiceOverVolume", &VorkaleeAudioManager::MaxVoiceoverVolume, value);
}

// Switches

void ServerOptionsUI::ShowTutorialMode()
{
    for (size_t mode = 0; mode < m_TutorialToggleGraphics.size(); ++mode)
        m_TutorialToggleGraphics[mode]->SetActive(mode == static_cast<size_t>(ServerPrefs::Instance().TutorialMode));
}

void ServerOptionsUI::OnTutorialToggled()
{
    ETutorialMode& mode = ServerPrefs::Instance().TutorialMode;
    mode = static_cast<ETutorialMode>((static_cast<int>(mode) + 1) % 3);
    ShowTutorialMode();
    Click();
}

void ServerOptionsUI::OnSubtitlesToggled()
{
    Click();
    bool& isOn = ServerPrefs::Instance().UseSubtitles;
    isOn = !isOn;
    ShowSwitch(m_SubtitlesOnGraphic, m_SubtitlesOffGraphic, isOn);
}

void ServerOptionsUI::OnShowIPToggled()
{
    Click();
    bool& isOn = ServerPrefs::Instance().ShowIP;
    isOn = !isOn;
    ShowSwitch(m_ShowWifiOnGraphic, m_ShowWifiOffGraphic, isOn);
    m_ShowIPInfoSection->SetActive(isOn);
}

// Buttons that open other screens

void ServerOptionsUI::OnCreditsClicked()
{
    UICredits::Instance()->Show();
    Click();
}

void ServerOptionsUI::OnHotspotToggled()
{
    Click();
    if (!m_OpenDialog)
        m_OpenDialog = DialogManager::Instance()->AskForHotspot({this, &ServerOptionsUI::HotspotDialogDoneCallback});
}

void ServerOptionsUI::HotspotDialogDoneCallback(Ref<UIConfirmationWindow>, bool confirm)
{
    if (confirm)
        ShowSwitch(m_Qz5HotspotOnGraphic, m_Qz5HotspotOffGraphic, DialogManager::ToggleHotspot());
    CloseDialog();
}

void ServerOptionsUI::AskToRestart()
{
    if (!m_OpenDialog)
        m_OpenDialog = DialogManager::Instance()->AskToRestart({this, &ServerOptionsUI::RestartDialogDoneCallback});
}

void ServerOptionsUI::RestartDialogDoneCallback(Ref<UIConfirmationWindow>, bool confirm)
{
    CloseDialog();
    if (!confirm || FlowManager::Instance()->IsInLobby())
        return;
    SetOptionsVisible(false);
    FlowManager::Instance()->RestartGame(false);
}

void ServerOptionsUI::CloseDialog()
{
    if (m_OpenDialog)
        std::exchange(m_OpenDialog, nullptr)->HideAndDestroy();
}
