#pragma once
#include "engine/ui/Canvas.h"
#include "game/loc/Localizers.h"

// Covers the screen from the program's start until the first level is loaded: with logos on the television, with an image on a phone.
class PersistantLoadUI : public BRGameObject {
public:
    static Ref<PersistantLoadUI> Instance() { return m_Instance; }

    void Show(bool withSplashScreen); // false: the logos count as already shown
    void Hide();
    void ShowClientLogo() { m_LoadingGraphics->SetActive(true); }
    Routine WaitUntilAllPresented();
    void FadeOut(); // destroys the cover

    void OnCreate() override;

private:
    std::vector<Ref<WidgetGroup>> Logos() const { return m_SplashScreens->AllInChildren<WidgetGroup>(true); }
    Routine ShowLogosCR();
    static void SendAnalyticsDataAtStart();
    void UpdateLegalLines();

    static inline Ref<PersistantLoadUI> m_Instance;

    Ref<SceneObject> m_SplashScreens;   // every `WidgetGroup` on or below this object is a logo
    Ref<SceneObject> m_LoadingGraphics; // for phones
    Ref<SceneObject> m_FontManager;     // lives for the whole run
    std::vector<Ref<BriLocTextLocalizer>> m_LocalizedLegalLines;

    Ref<WidgetGroup> m_CanvasGroup;
    bool m_LogosDone = false;

    CLASS(PersistantLoadUI, BRGameObject, m_SplashScreens, m_LoadingGraphics, m_FontManager, m_LocalizedLegalLines)
};
