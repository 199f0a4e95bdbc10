#pragma once
#include "engine/animation/Animator.h"
#include "engine/animation/Tween.h"
#include "engine/ui/Canvas.h"
#include "game/camera/CameraEffectsController.h"
#include "MinigameHints.h"

// Shows a message over the game, with or without a title. Any code can request one by raising ShowHintEvent.
class UIServerMessageWidget : public BRGameObject {
public:
    struct ShowHintEvent : BRBaseEvent {
        Shared<HintSetup> m_setup;
    };
    struct HideHintEvent : BRBaseEvent {};

    void ShowHint(Shared<HintSetup> setup);
    void HideHint();
    std::string GenTitleText() const;

    void OnCreate() override;
    void OnDisable() override { EndBlur(); }

private:
    struct Title {
        Ref<SceneObject> Frame;
        Ref<BriLocTextLocalizer> Text;
        RECORD(Frame, Text)
    };
    void OnShowHint(const ShowHintEvent& event) { ShowHint(event.m_setup); }
    void OnHideHint(const HideHintEvent&) { HideHint(); }
    void ShowTitle();
    static std::string WithLineBreaks(std::string text); // turns the two characters \n into a line break
    Routine PlaySoundWhenShownCR();
    void EndBlur();

    Title m_Title, m_TitleBig; // m_TitleBig is for long titles
    Ref<BriLocTextLocalizer> m_DescriptionTextWithTitle, m_DescriptionTextWithoutTitle;
    Ref<Rectangle> m_Panel;               // contains everything visible
    std::vector<Ref<Rectangle>> m_Places; // in the order of HintPosition

    Ref<CameraEffectsController> m_CameraEffectsController;
    Ref<Animator> m_Animator;
    Shared<HintSetup> m_HintSetup; // the latest message
    Tween m_CurrentHintSequence;   // hides the message after its time
    RoutineHandle m_Sound;
    bool m_IsBlurring = false; // true while this widget blurs the game, so that EndBlur never ends the blur of another object

    CLASS(UIServerMessageWidget, BRGameObject, m_Title, m_TitleBig, m_DescriptionTextWithTitle, m_DescriptionTextWithoutTitle, m_Panel,
          m_Places)
};
