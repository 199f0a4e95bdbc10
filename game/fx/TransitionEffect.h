#pragma once
#include "engine/render/Camera.h"
#include "engine/render/Material.h"
#include "engine/render/Post.h"

using namespace engine;

// Cuts the camera's picture into bands that slide away to one side, and uncovers its background. An animation drives the amount.
class TransitionEffect : public ImageStep {
public:
    static constexpr int order = AllIsInPlace;

    struct Settings {               // of the lowest and the highest band; those between lie between them
        float m_Delay = 0;          // share of the way, before it moves
        float m_numOscilations = 0; // swings on its way
        float m_dampingPower = 0;

        // How far it is away, in widths of the picture.
        static float CalcXValue(float transitionValue, const Settings& a, const Settings& b, float alpha, float duration);
        RECORD(m_Delay, m_numOscilations, m_dampingPower)
    };

    float m_transitionAmount = 0; // −1 … 1: all are gone to the left or to the right

    void OnAfterFrame() override;
    void OnDestroy() override;
    void OnImage(Ref<RenderTexture> from, Ref<RenderTexture> to) override;

private:
    int m_numBands = 8;
    Settings m_topSettings, m_bottomSettings;
    float m_bandHeight = 1; // of its part of the picture
    float m_vHeight = 1;    // 1: shows its own part, however high it is; 0: all that it covers
    LayerMask m_sceneBackgroundLayer = LayerMask::Of({"SceneBackground"}); // what is uncovered

    Ref<Material> m_material;
    Ref<RenderTexture> m_backgroundTexture;

    CLASS(TransitionEffect, ImageStep, m_transitionAmount, m_numBands, m_topSettings, m_bottomSettings, m_bandHeight, m_vHeight,
          m_sceneBackgroundLayer)
};
