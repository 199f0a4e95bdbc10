#pragma once
#include "engine/render/Material.h"
#include "engine/render/Post.h"

using namespace engine;

// Lays a picture over what the camera sees, to compare the two. Only in development builds.
class ImageOverlayUtility : public ImageStep {
public:
    enum class OverlayWindowModes { Transparent, HighContrast, HighContrastInverse, Edges, Difference }; // each a shader of that name

    void OnCreate() override;
    void OnImage(Ref<RenderTexture> from, Ref<RenderTexture> to) override;

private:
    OverlayWindowModes overlayWindowMode = OverlayWindowModes::Transparent;
    float intensity = .5f; // 0: nothing of it
    Ref<Texture> overlayTexture;

    std::map<OverlayWindowModes, Ref<Material>> m_Materials;

    CLASS(ImageOverlayUtility, ImageStep, overlayWindowMode, intensity, overlayTexture)
};
