#include "UIConfirmationWindow.h"
#include "game/debug/ShortcutController.h"
#include "QZ5ControllerMap.h"

REGISTER(UIConfirmationWindow)

void UIConfirmationWindow::OnCreate()
{
    FocusableUI::OnCreate();
    NegativeButton->onClick.Add(this, &UIConfirmationWindow::OnNegative);
    PositiveButton->onClick.Add(this, &UIConfirmationWindow::OnPositive);
}

void UIConfirmationWindow::ShowWithCallback(const std::string& titleKey, const std::string& messageKey, const std::string& positiveKey,
                                            const std::string& negativeKey, Answer callback)
{
    m_TitleText->SetText(titleKey);
    m_MessageText->SetText(messageKey);
    m_PositiveButtonText->SetText(positiveKey);
    m_NegativeButtonText->SetText(negativeKey);
    object->SetActive(true);
    m_callback = callback;
    WindowFocusManager::Instance().PushFocus(this);
}

void UIConfirmationWindow::HideAndDestroy()
{
    m_callback = {};
    WindowFocusManager::Instance().PopFocus(this);
    object->SetActive(false);
    Destroy(object);
}

void UIConfirmationWindow::EnableNavigation()
{
    FocusableUI::EnableNavigation();
    m_FirstSelectable->Select();
}

void UIConfirmationWindow::DisableNavigation()
{
    FocusableUI::DisableNavigation();
    if (const Ref<EventSystem> events = EventSystem::Current())
        events->Select(nullptr);
}

// The back button answers "no".
bool UIConfirmationWindow::ListenToKeysUpdate()
{
    if (ShortcutController::IsKeyPressedWithoutModifiers(QZ5ControllerMap::BUTTON_EAST))
        OnNegative();
    return false;
}
