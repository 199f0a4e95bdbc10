#pragma once
#include "engine/ui/Canvas.h"
#include "game/loc/Localizers.h"
#include "game/net/MyNetworkManager.h"
#include "game/ui/shared/UIConfirmationWindow.h"

// How to get in and play, slide by slide: before the very first party, and whenever somebody asks for help.
class UIHelpIntroduction : public FocusableUI {
public:
    struct FinishedHelpAndIntroEvent : BRBaseEvent {}; // somebody has had enough of it

    void Toggle(bool toggled, bool withSound);
    void ShowSlide(int index);
    void ShowNext(), ShowPrevious(); // beyond either end it closes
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
    std::vector<Ref<SceneObject>> m_SlideList, m_LabelList, m_SlidePointerList; // pictures, words, and dots that say how many there are
    Ref<SceneObject> m_FirstSelectable;

    Ref<Group> m_CanvasGroup;
    Ref<SceneObject> m_LastSelected; // when it lost the focus
    int m_CurrentSlideIndex = 0;
    bool m_StopsSounds = false; // in a game; the sofa may be heard
    Ref<UIConfirmationWindow> m_HotspotConfirmation;

    CLASS(UIHelpIntroduction, FocusableUI, m_HotSpotButton, m_HotSpotInfo, m_HotSpotNameText, m_HotSpotPasswordText, m_HotSpotIPText,
          m_SlideList, m_LabelList, m_SlidePointerList, m_FirstSelectable)
};
