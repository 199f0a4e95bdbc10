#pragma once
#include "engine/animation/Tween.h"
#include "engine/ui/Label.h"
#include "game/foundation/BRMonoBehaviour.h"

// Shown above a piece: one star for each hop that it has won, or a countdown of its hops. The stars stay side by side on the screen when
// the piece rotates.
class UIBoardStarsWidget : public BRGameObject {
public:
    void InitStar(int starCount); // hidden until `ShowStars`
    void ShowStars();
    void HideStar(); // the last one
    void InitNumber(int count);
    void HideNumber(); // lowers the number by one; 0 is not shown
    void HideWidget();

    void OnCreate() override;
    void OnAfterFrame() override;

private:
    Tween Grow(Transform& what, float size) const;

    Ref<Transform> m_StarsLayoutGroup;
    Ref<SceneObject> m_StarTemplate;
    Ref<Label> m_NumberText;
    Ref<Transform> m_Number;    // grows and shrinks when the number changes
    float m_PopDuration = .25f; // seconds

    std::vector<Ref<SceneObject>> m_Stars; // not used up yet

    CLASS(UIBoardStarsWidget, BRGameObject, m_StarsLayoutGroup, m_StarTemplate, m_NumberText, m_Number, m_PopDuration)
};
