#pragma once
#include "engine/core/Core.h"
#include "engine/data/Registry.h"
#include "Material.h"

namespace engine {
class Bones;
class Mesh;
struct View;

// Base class of everything that is visible in the level. Each frame it is tested against the views of all active cameras. All components of
// its object, even disabled ones, receive OnBecameVisible and OnBecameInvisible.
class Renderer : public Component {
public:
    std::vector<Ref<Material>> sharedMaterials; // empty: the model's materials are used
    PropertyBlock propertyBlock;                // overrides the materials' values
    bool castsShadow = true;
    // For signs on the ground: objects less than this many metres in front of it don't hide it. Characters always do.
    float showsThrough = 0;

    // This renderer's own copies, made on first use and named "… (Instance)". If a copy is destroyed, the shared material is used again.
    Ref<Material> material();
    std::vector<Ref<Material>> materials();
    void SetMaterials(std::vector<Ref<Material>> materials); // materials() returns a copy of the list: change it and pass it back whole
    void SetMaterial(Ref<Material> material);
    Ref<Material> SharedMaterial() const;

    virtual Bounds WorldBounds() const; // a point if there is nothing to draw
    bool IsVisible() const { return m_IsVisible; }

    // For renderers that draw themselves, such as world canvases and lines. Called with the transparent objects, from far to near.
    virtual void DrawTransparent(const View&) {}
    virtual bool HasTransparent() const { return false; }

    ~Renderer() override;
    void OnEnable() override;
    void OnDisable() override;

    // The material to draw with: the own copy if it exists, else the shared one, else the model's.
    Ref<Material> MaterialToDraw(size_t index) const;
    virtual size_t MaterialCount() const { return sharedMaterials.size(); }
    virtual Ref<Material> ModelMaterial(size_t) const { return {}; }

private:
    friend struct Visibility;
    Ref<Material> OwnMaterial(size_t index);

    std::vector<Ref<Material>> m_Own;    // own copies, or materials that were set instead
    std::vector<Ref<Material>> m_Copies; // destroyed with this renderer
    bool m_IsVisible = false;

    CLASS(Renderer, Component, sharedMaterials, castsShadow, showsThrough)
};

class MeshRenderer : public Renderer {
public:
    Ref<Mesh> mesh;
    std::string colors; // "blue": replaces the model's material `Case` by `Case blue`, if that exists

    Bounds WorldBounds() const override;
    size_t MaterialCount() const override;
    Ref<Material> ModelMaterial(size_t index) const override;

private:
    mutable Bounds m_Bounds;
    mutable std::pair<uint64_t, uint32_t> m_BoundsOf; // id and version of the mesh that m_Bounds belongs to
    mutable std::vector<Ref<Material>> m_OfModel;
    mutable std::pair<uint64_t, std::string> m_OfModelFor; // mesh id and colours that m_OfModel belongs to

    CLASS(MeshRenderer, Renderer, mesh, colors)
};

// Its mesh follows the bones of the nearest Bones component on its object or a parent.
class SkinnedMeshRenderer : public MeshRenderer {
public:
    Bounds WorldBounds() const override; // 1.5 m from the pelvis in each direction
    Ref<Bones> bones() const;

private:
    mutable Ref<Bones> m_Bones;

    CLASS(SkinnedMeshRenderer, MeshRenderer)
};

// A sprite in the level.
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

// A ribbon behind a moving object. After Clear, or when enabled again, it starts at the current position.
class TrailRenderer : public Renderer {
public:
    float time = 1; // seconds until a point disappears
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

// A ribbon through points in world space.
class LineRenderer : public Renderer {
public:
    std::vector<Vector3> positions;
    float startWidth = .1f, endWidth = .1f;
    Color startColor, endColor;
    bool shines = false; // true: a ray of light with soft edges; false: a cord

    Bounds WorldBounds() const override;
    bool HasTransparent() const override { return true; }
    void DrawTransparent(const View& view) override;

private:
    void DrawCord(const View& view) const;
    void DrawLight(const View& view) const;

    CLASS(LineRenderer, Renderer, positions, startWidth, endWidth, startColor, endColor, shines)
};
}
