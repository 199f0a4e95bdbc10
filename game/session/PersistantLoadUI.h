#pragma once
#include "engine/ui/Canvas.h"
#include "game/loc/Localizers.h"

// Covers the screen from the program's start: the television shows its logos, a phone a picture. It goes when there is something to see.
class PersistantLoadUI : public BRGameObject {
public:
    static Ref<PersistantLoadUI> Instance() { return m_Instance; }

    void Show(bool withSplashScreen); // without logos they count as shown
    void Hide();
    void ShowClientLogo() { m_LoadingGraphics->SetActive(true); }
    Routine WaitUntilAllPresented();
    void FadeOut(); // for good

    void OnCreate() override;

private:
    std::vector<Ref<Group>> Logos() const { return m_SplashScreens->AllInChildren<Group>(true); }
    Routine ShowLogosCR();
    static void SendAnalyticsDataAtStart();
    void UpdateLegalLines();

    static inline Ref<PersistantLoadUI> m_Instance;

    Ref<SceneObject> m_SplashScreens;   // every group on and below it is a logo
    Ref<SceneObject> m_LoadingGraphics; // for phones
    Ref<SceneObject> m_FontManager;     // for the whole run
    std::vector<Ref<BriLocTextLocalizer>> m_LocalizedLegalLines;

    Ref<Group> m_CanvasGroup;
    bool m_LogosDone = false;

    CLASS(PersistantLoadUI, BRGameObject, m_SplashScreens, m_LoadingGraphics, m_FontManager, m_LocalizedLegalLines)
};
