#pragma once
#include "Renderer.h"

namespace engine {
// Projects a texture along its z axis onto the solid objects in its range, over edges and steps. The texture is the material's
// "_ShadowTex"; its transparent parts change nothing.
class Projector : public Renderer {
public:
    float orthographicSize = 1;          // metres from the texture's centre to its upper edge
    float nearClip = .1f, farClip = 100; // metres along the z axis
    LayerMask onto = AllLayers;          // only objects on these layers receive the texture
    Ref<Texture> texture;                // if set, replaces the material's texture on creation

    Matrix4 ToPicture() const; // from world space; 0 … 1 inside the projection

    void OnCreate() override;
    Bounds WorldBounds() const override;
    size_t MaterialCount() const override { return std::max<size_t>(sharedMaterials.size(), 1); }
    Ref<Material> ModelMaterial(size_t) const override;

    CLASS(Projector, Renderer, orthographicSize, nearClip, farClip, onto, texture)
};
}
