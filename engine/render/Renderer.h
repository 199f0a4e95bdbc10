#pragma once
#include "engine/core/Core.h"
#include "engine/data/Registry.h"
#include "Material.h"

namespace engine {
class Bones;
class Mesh;
struct View;

// Whatever is seen in the level. Each frame it is tested against the views of all active cameras, and its object's components hear
// OnBecameVisible and OnBecameInvisible, disabled ones too.
class Renderer : public Component {
public:
    std::vector<Ref<Material>> sharedMaterials; // when empty, those that the model names
    PropertyBlock propertyBlock;                // wins over the materials
    bool castsShadow = true;
    float showsThrough = 0; // metres of what stands before it and yet doesn't hide it, unless it is a character: for signs on the ground

    // Own copies, made on first use and named "… (Instance)"; other objects keep theirs. Where a copy was destroyed, the shared one shows.
    Ref<Material> material();
    std::vector<Ref<Material>> materials();
    void SetMaterials(std::vector<Ref<Material>> materials); // lists are copies: change one and write it back whole
    void SetMaterial(Ref<Material> material);
    Ref<Material> SharedMaterial() const;

    virtual Bounds WorldBounds() const; // a point when there is nothing to see
    bool IsVisible() const { return m_IsVisible; }

    // What draws itself among the scene's transparent things, from far to near: world canvases, lines.
    virtual void DrawTransparent(const View&) {}
    virtual bool HasTransparent() const { return false; }

    ~Renderer() override;
    void OnEnable() override;
    void OnDisable() override;

    // The materials to draw with: own copies where they live, else shared ones, else the model's.
    Ref<Material> MaterialToDraw(size_t index) const;
    virtual size_t MaterialCount() const { return sharedMaterials.size(); }
    virtual Ref<Material> ModelMaterial(size_t) const { return {}; }

private:
    friend struct Visibility;
    Ref<Material> OwnMaterial(size_t index);

    std::vector<Ref<Material>> m_Own;    // or what was set in their place
    std::vector<Ref<Material>> m_Copies; // go with it
    bool m_IsVisible = false;

    CLASS(Renderer, Component, sharedMaterials, castsShadow, showsThrough)
};

class MeshRenderer : public Renderer {
public:
    Ref<Mesh> mesh;
    std::string colors; // "blue": where the model says `Case` it is `Case blue`, if there is such a material

    Bounds WorldBounds() const override;
    size_t MaterialCount() const override;
    Ref<Material> ModelMaterial(size_t index) const override;

private:
    mutable Bounds m_Bounds;
    mutable std::pair<uint64_t, uint32_t> m_BoundsOf; // the mesh and its version
    mutable std::vector<Ref<Material>> m_OfModel;
    mutable std::pair<uint64_t, std::string> m_OfModelFor; // this mesh and these colours

    CLASS(MeshRenderer, Renderer, mesh, colors)
};

// Its mesh follows the bones of the nearest Bones component above.
class SkinnedMeshRenderer : public MeshRenderer {
public:
    Bounds WorldBounds() const override; // a ball of 1.5 m about the pelvis
    Ref<Bones> bones() const;

private:
    mutable Ref<Bones> m_Bones;

    CLASS(SkinnedMeshRenderer, MeshRenderer)
};

// A flat picture that stands in the level.
class SpriteRenderer : public Renderer {
public:
    Ref<Sprite> sprite;
    Color color;
    bool flipX = false, flipY = false;

    Bounds WorldBounds() const override;
    bool HasTransparent() const override { return true; }
    void DrawTransparent(const View& view) override;

    CLASS(SpriteRenderer, Renderer, sprite, color, flipX, flipY)
};

// A ribbon behind a moving object. Cleared or enabled again it starts at the present place.
class TrailRenderer : public Renderer {
public:
    float time = 1; // seconds until a point is gone
    float startWidth = .1f, endWidth = 0;
    Color startColor, endColor{1, 1, 1, 0};
    float minVertexDistance = .05f;

    void Clear() { m_Points.clear(); }

    static constexpr int order = AllIsInPlace;
    void OnEnable() override;
    void OnAfterFrame() override;
    Bounds WorldBounds() const override;
    bool HasTransparent() const override { return true; }
    void DrawTransparent(const View& view) override;

private:
    struct Point {
        Vector3 position;
        double time;
    };
    std::vector<Point> m_Points; // oldest first

    CLASS(TrailRenderer, Renderer, time, startWidth, endWidth, startColor, endColor, minVertexDistance)
};

// A ribbon through points of the world.
class LineRenderer : public Renderer {
public:
    std::vector<Vector3> positions;
    float startWidth = .1f, endWidth = .1f;
    Color startColor, endColor;
    bool shines = false; // a ray of light, soft at its sides; else a cord

    Bounds WorldBounds() const override;
    bool HasTransparent() const override { return true; }
    void DrawTransparent(const View& view) override;

private:
    void DrawCord(const View& view) const;
    void DrawLight(const View& view) const;

    CLASS(LineRenderer, Renderer, positions, startWidth, endWidth, startColor, endColor, shines)
};
}
