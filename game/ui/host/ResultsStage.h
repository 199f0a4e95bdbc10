#pragma once
#include "engine/animation/Animator.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/ui/Graphic.h"
#include "game/foundation/ETheme.h"
#include "game/session/PlayerData.h"

// Shows the players' apes behind the results, dressed as in the game, each on a rising column. The apes and columns follow the positions of
// the widgets. The level is stopped and not drawn: a backdrop in the colour of its theme replaces it.
class ResultsStage : public Component {
public:
    static constexpr int order = WidgetsAreInPlace;

    void HideLevel(ETheme theme);
    size_t Add(Ref<PlayerData> player, Ref<Rectangle> top); // top: position of the ape's feet; returns the ape's index
    void Act(size_t ape, const char* trigger) { m_Stands[ape].animator->SetTrigger(trigger); }
    void Arrive(size_t ape); // drops the ape onto its column; until then it is out of sight
    // All others look at this ape. Those before it keep showing their feelings, those after it stand idle.
    void Watch(size_t ape);
    void Cheer(size_t ape); // in a spotlight, and larger than the others
    void Applaud(size_t ape);
    void Sulk(size_t ape);

    void OnAfterFrame() override;
    void OnDestroy() override;

private:
    struct Stand {
        Ref<Rectangle> top;
        Ref<Transform> column, ape, light; // the light is only on for winners
        Ref<Animator> animator;
        float size = 1, wantedSize = 1;
        float above = 0, falling = 0; // metres above its column; metres per second
        float across = 0;             // horizontal position of its widget in the last frame, in pixels
        float forward = 0;            // metres; an ape that moves up in the ranking passes in front of the others
    };
    void Dress(SceneObject& ape, const Ref<PlayerData>& player) const;
    void Fall(Stand& stand) const;
    void Place(Stand& stand) const;

    Ref<Camera> m_Camera;
    Ref<Renderer> m_Backdrop;
    std::vector<Color> m_ThemeColors;     // the backdrop's colours, in the order of ETheme
    std::vector<Ref<SceneObject>> m_Apes; // in the order of the players' colours
    Ref<SceneObject> m_Column;
    float m_Size = 1.15f, m_WinnersSize = 1.4f; // scales of the apes

    std::vector<Stand> m_Stands;
    Ref<Texture> m_Picture;    // the backdrop's texture
    Ref<Camera> m_LevelCamera; // draws nothing until OnDestroy restores its m_Layers and m_Background
    LayerMask m_Layers;
    Camera::Background m_Background = Camera::Background::Sky;

    CLASS(ResultsStage, Component, m_Camera, m_Backdrop, m_ThemeColors, m_Apes, m_Column, m_Size, m_WinnersSize)
};
