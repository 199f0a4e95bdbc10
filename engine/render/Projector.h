#pragma once
#include "Renderer.h"

namespace engine {
// Throws a flat picture along its z axis onto the solid things in its way, over edges and steps. The picture is the material's
// "_ShadowTex"; what it leaves clear stays as it is.
class Projector : public Renderer {
public:
    float orthographicSize = 1;          // metres from the picture's middle to its upper edge
    float nearClip = .1f, farClip = 100; // metres along its way
    LayerMask onto = AllLayers;          // nothing else gets the picture
    Ref<Texture> texture;                // in place of the material's, from the start

    Matrix4 ToPicture() const; // from the world: 0 … 1 inside

    void OnCreate() override;
    Bounds WorldBounds() const override;
    size_t MaterialCount() const override { return std::max<size_t>(sharedMaterials.size(), 1); }
    Ref<Material> ModelMaterial(size_t) const override;

    CLASS(Projector, Renderer, orthographicSize, nearClip, farClip, onto, texture)
};
}
