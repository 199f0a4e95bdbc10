#pragma once
#include "engine/ui/Canvas.h"
#include "game/loc/Localizers.h"
#include "game/net/MyNetworkManager.h"
#include "game/ui/shared/UIConfirmationWindow.h"

// Slides about how to join and play. They open when a player asks for help, and by themselves on a new television.
class UIHelpIntroduction : public FocusableUI {
public:
    struct FinishedHelpAndIntroEvent : BRBaseEvent {}; // a player has closed the slides

    void Toggle(bool toggled, bool withSound);
    void ShowSlide(int index);
    void ShowNext(), ShowPrevious(); // close the window beyond the last or first slide
    void ExitScreen();
    void ConfirmHotspot();
    void UpdateHotspotInfo();

    bool AllowsOpeningOptions() const override { return false; }
    void EnableNavigation() override;
    void DisableNavigation() override;
    bool ListenToKeysUpdate() override;
    void OnCreate() override;
    void OnFirstFrame() override;

private:
    void OnIPChanged(const MyNetworkManager::ServerIPConfigChanged&) { UpdateHotspotInfo(); }
    void HotspotConfirmationCallback(Ref<UIConfirmationWindow>, bool confirm);
    void CloseConfirmation();

    Ref<SceneObject> m_HotSpotButton; // on the slide about the Wi-Fi
    Ref<SceneObject> m_HotSpotInfo;
    Ref<BriLocTextLocalizer> m_HotSpotNameText, m_HotSpotPasswordText, m_HotSpotIPText;
    std::vector<Ref<SceneObject>> m_SlideList, m_LabelList, m_SlidePointerList; // for each slide: its image, text and page dot
    Ref<SceneObject> m_FirstSelectable;

    Ref<WidgetGroup> m_CanvasGroup;
    Ref<SceneObject> m_LastSelected; // when the window lost the focus
    int m_CurrentSlideIndex = 0;
    bool m_StopsSounds = false; // true in a game; in the living room, sounds continue
    Ref<UIConfirmationWindow> m_HotspotConfirmation;

    CLASS(UIHelpIntroduction, FocusableUI, m_HotSpotButton, m_HotSpotInfo, m_HotSpotNameText, m_HotSpotPasswordText, m_HotSpotIPText,
          m_SlideList, m_LabelList, m_SlidePointerList, m_FirstSelectable)
};
