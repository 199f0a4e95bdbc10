#pragma once
#include "engine/animation/Tween.h"
#include "engine/ui/Label.h"
#include "game/foundation/BRMonoBehaviour.h"

// Over a piece: a star for each hop that it has won, or a number of hops that counts down. Always side by side in the picture, however the
// piece turns.
class UIBoardStarsWidget : public BRGameObject {
public:
    void InitStar(int starCount); // hidden until they are shown
    void ShowStars();
    void HideStar(); // the last one
    void InitNumber(int count);
    void HideNumber(); // one less
    void HideWidget();

    void OnCreate() override;
    void OnAfterFrame() override;

private:
    Tween Grow(Transform& what, float size) const;

    Ref<Transform> m_StarsLayoutGroup;
    Ref<SceneObject> m_StarTemplate;
    Ref<Label> m_NumberText;
    Ref<Transform> m_Number;    // what grows and shrinks
    float m_PopDuration = .25f; // seconds

    std::vector<Ref<SceneObject>> m_Stars; // still to be spent

    CLASS(UIBoardStarsWidget, BRGameObject, m_StarsLayoutGroup, m_StarTemplate, m_NumberText, m_Number, m_PopDuration)
};
