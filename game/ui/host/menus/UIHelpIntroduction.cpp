#include "UIHelpIntroduction.h"
#include "DialogManager.h"
#include "game/audio/AudioHelper.h"
#include "game/debug/ShortcutController.h"
#include "game/foundation/BRTimeManager.h"
#include "game/session/FlowManager.h"

REGISTER(UIHelpIntroduction, ShowNext, ShowPrevious, ConfirmHotspot)

void UIHelpIntroduction::OnCreate()
{
    FocusableUI::OnCreate();
    m_CanvasGroup = object->Get<WidgetGroup>();
    BREvents::AddListener(this, &UIHelpIntroduction::OnIPChanged);
    object->SetActive(false);
}

void UIHelpIntroduction::OnFirstFrame()
{
    FocusableUI::OnFirstFrame();
    UpdateHotspotInfo();
}

void UIHelpIntroduction::Toggle(bool toggled, bool withSound)
{
    if (toggled == IsVisible())
        return;
    if (!toggled)
        CloseConfirmation();
    if (toggled)
        m_StopsSounds = !FlowManager::Instance()->IsInLobby();
    BRTimeManager::Instance()->SetPaused(toggled, m_StopsSounds);
    object->SetActive(toggled);
    if (toggled) {
        m_LastSelected = nullptr;
        ShowSlide(0);
        if (withSound)
            AudioHelper::ChangeMusic(AudioList::Sounds::INTRODUCTION_GETSTARTED, false);
    }
    PushVisible(toggled);
}

void UIHelpIntroduction::ExitScreen()
{
    Toggle(false, false);
    BREvents::Raise(FinishedHelpAndIntroEvent());
}

// Slides

void UIHelpIntroduction::ShowSlide(int index)
{
    constexpr int aboutWifi = 2;
    m_CurrentSlideIndex = index;
    for (const auto* parts : {&m_SlideList, &m_LabelList, &m_SlidePointerList})
        for (size_t i = 0; i < parts->size(); ++i)
            (*parts)[i]->SetActive(static_cast<int>(i) == index);
    m_HotSpotButton->SetActive(QZ5Hotspot::IsOffered && index == aboutWifi);
}

void UIHelpIntroduction::ShowNext()
{
    if (m_CurrentSlideIndex + 1 < static_cast<int>(m_SlideList.size()))
        ShowSlide(m_CurrentSlideIndex + 1);
    else
        ExitScreen();
}

void UIHelpIntroduction::ShowPrevious()
{
    if (m_CurrentSlideIndex > 0)
        ShowSlide(m_CurrentSlideIndex - 1);
    else
        ExitScreen();
}

// The next slide needs no key here: the button for it is selected from the start.
bool UIHelpIntroduction::ListenToKeysUpdate()
{
    using Keys = ShortcutController;
    if (Keys::IsKeyPressedWithoutModifiers(QZ5ControllerMap::BUTTON_EAST))
        ShowPrevious();
    else if (m_HotSpotButton->IsActive() && Keys::IsKeyPressedWithoutModifiers(QZ5ControllerMap::BUTTON_NORTH))
        ConfirmHotspot();
    return false;
}

void UIHelpIntroduction::EnableNavigation()
{
    m_CanvasGroup->interactable = true;
    EventSystem::Current()->Select(m_LastSelected ? m_LastSelected : m_FirstSelectable);
}

void UIHelpIntroduction::DisableNavigation()
{
    const Ref<EventSystem> events = EventSystem::Current();
    m_LastSelected = events->Selected();
    events->Select(nullptr);
    m_CanvasGroup->interactable = false;
}

// The television's Wi-Fi hotspot

void UIHelpIntroduction::ConfirmHotspot()
{
    AudioHelper::PlayAudio(AudioList::Sounds::MENU_BUTTON);
    if (!m_HotspotConfirmation)
        m_HotspotConfirmation = DialogManager::Instance()->AskForHotspot({this, &UIHelpIntroduction::HotspotConfirmationCallback});
}

void UIHelpIntroduction::HotspotConfirmationCallback(Ref<UIConfirmationWindow>, bool confirm)
{
    if (confirm)
        DialogManager::ToggleHotspot(); // the new address is shown automatically
    CloseConfirmation();
}

void UIHelpIntroduction::CloseConfirmation()
{
    if (m_HotspotConfirmation)
        std::exchange(m_HotspotConfirmation, nullptr)->HideAndDestroy();
}

void UIHelpIntroduction::UpdateHotspotInfo()
{
    const Ref<MyNetworkManager> network = MyNetworkManager::Instance();
    m_HotSpotInfo->SetActive(network->IsQZ5HotspotRunning());
    if (!network->IsQZ5HotspotRunning())
        return;
    const QZ5Hotspot::WifiInfo& info = network->HotspotInfo();
    m_HotSpotNameText->SetText(info.WifiName);
    m_HotSpotPasswordText->SetText(info.WifiPassword);
    m_HotSpotIPText->SetText(info.IPAddress);
}
