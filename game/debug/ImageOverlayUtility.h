#pragma once
#include "engine/render/Material.h"
#include "engine/render/Post.h"

using namespace engine;

// Draws an image over the camera's view, to compare the two. Only in development builds.
class ImageOverlayUtility : public ImageStep {
public:
    // each has a shader of the same name
    enum class OverlayWindowModes { Transparent, HighContrast, HighContrastInverse, Edges, Difference };

    void OnCreate() override;
    void OnImage(Ref<RenderTexture> from, Ref<RenderTexture> to) override;

private:
    OverlayWindowModes overlayWindowMode = OverlayWindowModes::Transparent;
    float intensity = .5f; // 0: the overlay is invisible
    Ref<Texture> overlayTexture;

    std::map<OverlayWindowModes, Ref<Material>> m_Materials;

    CLASS(ImageOverlayUtility, ImageStep, overlayWindowMode, intensity, overlayTexture)
};
