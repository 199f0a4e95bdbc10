#pragma once
#include "game/net/GubboClientSceneContext.h"

// Two pages of help for players whose phone finds no television.
class UIClientConnectionHelp : public BRGameObject, public IGubboClientSceneContextInjector {
public:
    void Show();
    void ShowPage1() { ShowPage(m_Page1Section); }
    void ShowPage2() { ShowPage(m_Page2Section); }
    void Hide() { object->SetActive(false); }
    void GoToCustomIPSetup();
    bool ProcessBackButton(); // true if it handled the press

    void OnFirstFrame() override { Inject(gubboClientSceneContext, *object); }

private:
    void ShowPage(const Ref<SceneObject>& page);

    Ref<SceneObject> m_Page1Section, m_Page2Section;
    Ref<Button> m_CustomIpButton;

    CLASS(UIClientConnectionHelp, BRGameObject, m_Page1Section, m_Page2Section, m_CustomIpButton)
};
