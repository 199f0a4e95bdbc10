#pragma once
#include "game/net/GubboClientSceneContext.h"

// What to do when no television is found, on two pages.
class UIClientConnectionHelp : public BRGameObject, public IGubboClientSceneContextInjector {
public:
    void Show();
    void ShowPage1() { ShowPage(m_Page1Section); }
    void ShowPage2() { ShowPage(m_Page2Section); }
    void Hide() { object->SetActive(false); }
    void GoToCustomIPSetup();
    bool ProcessBackButton(); // true: it was used here

    void OnFirstFrame() override { Inject(gubboClientSceneContext, *object); }

private:
    void ShowPage(const Ref<SceneObject>& page);

    Ref<SceneObject> m_Page1Section, m_Page2Section;
    Ref<Button> m_CustomIpButton;

    CLASS(UIClientConnectionHelp, BRGameObject, m_Page1Section, m_Page2Section, m_CustomIpButton)
};
