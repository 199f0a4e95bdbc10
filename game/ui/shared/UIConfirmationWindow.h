#pragma once
#include "game/loc/Localizers.h"
#include "WindowFocusManager.h"

// A yes/no dialog on the television. The code that opens it receives the answer and must close it.
class UIConfirmationWindow : public FocusableUI {
public:
    using Answer = Callback<void(Ref<UIConfirmationWindow>, bool)>; // true: accepted

    Ref<Button> NegativeButton, PositiveButton;

    void ShowWithCallback(const std::string& titleKey, const std::string& messageKey, const std::string& positiveKey,
                          const std::string& negativeKey, Answer callback);
    void HideAndDestroy();

    bool AllowsOpeningOptions() const override { return false; }
    void EnableNavigation() override;
    void DisableNavigation() override;
    bool ListenToKeysUpdate() override;
    void OnCreate() override;

private:
    void OnNegative() { Answer{m_callback}(this, false); } // call a copy: the callback closes the window, which clears m_callback
    void OnPositive() { Answer{m_callback}(this, true); }

    Ref<Selectable> m_FirstSelectable;
    Ref<BriLocTextLocalizer> m_TitleText, m_MessageText, m_PositiveButtonText, m_NegativeButtonText;

    Answer m_callback;

    CLASS(UIConfirmationWindow, FocusableUI, NegativeButton, PositiveButton, m_FirstSelectable, m_TitleText, m_MessageText,
          m_PositiveButtonText, m_NegativeButtonText)
};
