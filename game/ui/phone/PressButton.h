#pragma once
#include "engine/animation/Animator.h"
#include "engine/ui/Controls.h"
#include "game/audio/AudioHelper.h"
#include "game/loc/Localizers.h"

// The big button with which every game is played. It reports each press before it animates anything.
class PressButton : public Selectable, public PointerDownHandler, public PointerUpHandler {
public:
    bool PlaySoundOnTrigger = false, VibrateOnPress = true;
    bool VibrateWhilePressing = false; // in games that are played by holding

    bool HasShownGlow() const { return m_HasShownGlow; } // also true after the first press, which makes the glow unnecessary
    void ShowGlow(bool show);
    void SetButtonInteractable(bool isInteractable);
    void TintIfDisabled(); // reapplies the disabled colour, which player colours may have overwritten
    void SetTextureForButton(Ref<Texture> texture);
    void ChangeText(const std::string& newText);

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;

private:
    void Animate(const char* trigger);
    void VibrateForPress() const;

    std::vector<Ref<Graphic>> m_GraphicElementsToUpdate; // tinted while the button is disabled
    Color m_DisabledColor;
    Ref<BriLocTextLocalizer> m_ButtonText;
    uint8_t m_ButtonID = 0;
    Ref<Image> m_ButtonIcon;
    AudioList::Sounds m_TriggerSound = AudioList::Sounds::GEN_BUTTON_PRESS;
    Ref<Animator> m_GlowAnim;
    std::vector<int64_t> m_HoldVibrationPattern{0, 25, 500}; // milliseconds: wait, vibrate, pause

    Ref<Animator> m_Animator;
    std::optional<int> m_PressedPointer; // the finger that holds it
    double m_PressedButtonTime = 0;
    bool m_HasShownGlow = false;

    CLASS(PressButton, Selectable, PlaySoundOnTrigger, VibrateOnPress, VibrateWhilePressing, m_GraphicElementsToUpdate, m_DisabledColor,
          m_ButtonText, m_ButtonID, m_ButtonIcon, m_TriggerSound, m_GlowAnim, m_HoldVibrationPattern)
};
