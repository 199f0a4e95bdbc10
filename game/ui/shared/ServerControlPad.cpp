// Lets the console's gamepad hold down menu items, as phones do.
#include "CustomGamePanel.h"
#include "engine/platform/Input.h"
#include "game/foundation/D.h"
#include "ServerControlUI.h"

static Ref<SceneObject> SelectedObject()
{
    const Ref<EventSystem> events = EventSystem::Current();
    return events ? events->Selected() : Ref<SceneObject>();
}

static void SelectObject(const Ref<SceneObject>& object)
{
    if (const Ref<EventSystem> events = EventSystem::Current())
        events->Select(object);
}

void ServerControlUI::EnableNavigation()
{
    FocusableUI::EnableNavigation();
    m_CanvasGroup->interactable = true;
    if (m_LastQz5SelectedGO)
        SelectObject(m_LastQz5SelectedGO);
}

void ServerControlUI::DisableNavigation()
{
    if (m_LastQz5SelectedGO) {
        D::UILog("Removing QZ5 controller press!");
        RaiseQZ5ControllerSubmitEvent(m_LastQz5SelectedGO, false);
    }
    FocusableUI::DisableNavigation();
    SelectObject(nullptr);
    m_CanvasGroup->interactable = false;
}

bool ServerControlUI::ListenToKeysUpdate()
{
    FocusableUI::ListenToKeysUpdate();
    const Ref<SceneObject> selected = m_LastQz5SelectedGO = SelectedObject();
    if (!selected) {
        if (Input::Down("Cancel"))
            RaiseQZ5ControllerCancelEvent();
        return true;
    }
    // In a slow frame, both can be true.
    const bool isPressed = Input::Down("Submit"), isLetGo = Input::Up("Submit") && !Input::Held("Submit");
    if (isPressed)
        RaiseQZ5ControllerSubmitEvent(selected, true);
    if (isLetGo)
        RaiseQZ5ControllerSubmitEvent(selected, false);
    if (isPressed || isLetGo)
        return false;
    if (!Input::Down("Cancel"))
        return !Input::Up("Cancel");
    RaiseQZ5ControllerCancelEvent();
    return false;
}

// Lets the mouse hold down menu buttons, as the gamepad does.
void ServerControlUI::OnItemAdded(Ref<ControlUIItem> item)
{
    const auto button = item.As<ControlUIButton>();
    if (!button)
        return;
    button->OnButtonDown.Add([this, button](const std::string&, bool) { RaiseQZ5ControllerSubmitEvent(button->object, true); });
    button->OnButtonUp.Add([this, button](const std::string&) { RaiseQZ5ControllerSubmitEvent(button->object, false); });
}

void ServerControlUI::RaiseQZ5ControllerSubmitEvent(const Ref<SceneObject>& selected, bool keyDown)
{
    if (!keyDown)
        RestoreQZ5PressedNavigation();
    else if (const auto control = selected->Get<Selectable>())
        SaveQZ5PressedNavigation(control);
    const auto item = selected->Get<ControlUIItem>();
    if (!item)
        return;
    const auto button = item.As<ControlUIButton>();
    const bool isInstant = button && button->IsInstant, isPressed = keyDown && item->ControlInteractable();

    GubboControlEvent event;
    event.PlayerGuid = ControlUI::CONTROLLER_GUID;
    event.Message = Shared<ControlMessage>::Make();
    event.Message->PanelId = m_ControlUI->PanelId();
    event.Message->ItemId = item->ItemId();
    event.Message->Value = isPressed;
    event.Message->Instant = isInstant;
    OnControl(event);

    m_FillSound = AudioClipHandle::ReleaseHandle(m_FillSound);
    if (isInstant)
        AudioHelper::PlayAudio(AudioList::Sounds::MENU_BUTTON);
    else if (isPressed)
        m_FillSound = AudioHelper::PlayAudio(AudioList::Sounds::GEN_CLIENT_READY_FILL);
}

bool ServerControlUI::ListensToCancel() const
{
    const Ref<ControlUICustomGamePanel> panel = m_ControlUI->CustomGamePanel();
    return panel && panel->IsAsking();
}

void ServerControlUI::RaiseQZ5ControllerCancelEvent()
{
    if (ListensToCancel())
        m_ControlUI->CustomGamePanel()->HandleCancel();
}

void ServerControlUI::SaveQZ5PressedNavigation(const Ref<Selectable>& pressed)
{
    RestoreQZ5PressedNavigation();
    m_LastQz5PressedSelectable = pressed;
    m_PressedBtnNavigation = std::exchange(pressed->navigation, {Navigation::Mode::None});
}

void ServerControlUI::RestoreQZ5PressedNavigation()
{
    if (m_LastQz5PressedSelectable)
        m_LastQz5PressedSelectable->navigation = m_PressedBtnNavigation;
    m_LastQz5PressedSelectable = nullptr; // a second call must not overwrite later changes of the links
}
