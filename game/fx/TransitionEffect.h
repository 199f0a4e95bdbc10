#pragma once
#include "engine/render/Camera.h"
#include "engine/render/Material.h"
#include "engine/render/Post.h"

using namespace engine;

// Cuts the camera's image into horizontal bands that slide away to one side and uncover the background. An animation sets
// `m_transitionAmount`.
class TransitionEffect : public ImageStep {
public:
    static constexpr int order = AllIsInPlace;

    struct Settings {               // for the lowest and the highest band; the others are interpolated
        float m_Delay = 0;          // share of the transition before the band moves
        float m_numOscilations = 0; // number of swings while it moves
        float m_dampingPower = 0;

        // How far a band has moved, in image widths.
        static float CalcXValue(float transitionValue, const Settings& a, const Settings& b, float alpha, float duration);
        RECORD(m_Delay, m_numOscilations, m_dampingPower)
    };

    float m_transitionAmount = 0; // −1: all bands are gone to the left; 0: none has moved; 1: all are gone to the right

    void OnAfterFrame() override;
    void OnDestroy() override;
    void OnImage(Ref<RenderTexture> from, Ref<RenderTexture> to) override;

private:
    int m_numBands = 8;
    Settings m_topSettings, m_bottomSettings;
    float m_bandHeight = 1; // relative to an equal share of the image height
    // 1: each band shows an equal share of the image, stretched to the band's height; 0: the part that it covers, unstretched
    float m_vHeight = 1;
    LayerMask m_sceneBackgroundLayer = LayerMask::Of({"SceneBackground"}); // what the bands uncover

    Ref<Material> m_material;
    Ref<RenderTexture> m_backgroundTexture;

    CLASS(TransitionEffect, ImageStep, m_transitionAmount, m_numBands, m_topSettings, m_bottomSettings, m_bandHeight, m_vHeight,
          m_sceneBackgroundLayer)
};
