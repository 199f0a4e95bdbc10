#pragma once
#include "engine/animation/Animator.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/ui/Graphic.h"
#include "game/foundation/ETheme.h"
#include "game/session/PlayerData.h"

// The players' apes behind the results, dressed as they played, each on a column that carries it up. The widgets decide where: it only
// follows them. The level behind it stands still and need not be drawn: a backdrop in its world's colour hides it.
class ResultsStage : public Component {
public:
    static constexpr int order = WidgetsAreInPlace;

    void HideLevel(ETheme theme);
    size_t Add(Ref<PlayerData> player, Ref<Rectangle> top); // where its feet are; result: its number
    void Act(size_t ape, const char* trigger) { m_Stands[ape].animator->SetTrigger(trigger); }
    void Arrive(size_t ape); // until then nobody sees it
    void Watch(size_t ape);  // all others look at it: those before it with what they feel, those after it keep still
    void Cheer(size_t ape);  // in the light, and the largest
    void Applaud(size_t ape);
    void Sulk(size_t ape);

    void OnAfterFrame() override;
    void OnDestroy() override;

private:
    struct Stand {
        Ref<Rectangle> top;
        Ref<Transform> column, ape, light; // the winner's
        Ref<Animator> animator;
        float size = 1, wantedSize = 1;
        float above = 0, falling = 0; // metres over its column; metres a second
        float across = 0;             // of its widget, in the last frame
        float forward = 0;            // metres: whoever moves up passes in front of the others
    };
    void Dress(SceneObject& ape, const Ref<PlayerData>& player) const;
    void Fall(Stand& stand) const;
    void Place(Stand& stand) const;

    Ref<Camera> m_Eye;
    Ref<Renderer> m_Backdrop;
    std::vector<Color> m_Worlds;          // the backdrop's colours, in the order of ETheme
    std::vector<Ref<SceneObject>> m_Apes; // in the order of the players' colours
    Ref<SceneObject> m_Column;
    float m_Size = 1.15f, m_WinnersSize = 1.4f; // of the apes

    std::vector<Stand> m_Stands;
    Ref<Texture> m_Picture;  // on the backdrop
    Ref<Camera> m_LevelsEye; // closed meanwhile; what it saw before
    LayerMask m_Layers;
    Camera::Background m_Background = Camera::Background::Sky;

    CLASS(ResultsStage, Component, m_Eye, m_Backdrop, m_Worlds, m_Apes, m_Column, m_Size, m_WinnersSize)
};
