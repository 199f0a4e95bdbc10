#pragma once
#include "engine/animation/Animator.h"
#include "engine/animation/Tween.h"
#include "engine/ui/Canvas.h"
#include "game/camera/CameraEffectsController.h"
#include "MinigameHints.h"

// Says something over the picture, with a title or without. Anybody may ask for it on the bus.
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
    static std::string WithLineBreaks(std::string text); // that were written as \n
    Routine PlaySoundWhenShownCR();
    void EndBlur();

    Title m_Title, m_TitleBig; // the second for long ones
    Ref<BriLocTextLocalizer> m_DescriptionTextWithTitle, m_DescriptionTextWithoutTitle;
    Ref<Rectangle> m_Panel;               // all that it shows
    std::vector<Ref<Rectangle>> m_Places; // in the order of HintPosition

    Ref<CameraEffectsController> m_CameraEffectsController;
    Ref<Animator> m_Animator;
    Shared<HintSetup> m_HintSetup; // shown last
    Tween m_CurrentHintSequence;   // hides it
    RoutineHandle m_Sound;

    CLASS(UIServerMessageWidget, BRGameObject, m_Title, m_TitleBig, m_DescriptionTextWithTitle, m_DescriptionTextWithoutTitle, m_Panel,
          m_Places)
};
