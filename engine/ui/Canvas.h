#pragma once
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "Painter.h"
#include "Rectangle.h"

namespace engine {
class Graphic;
class Selectable;

// What is below it is flat and drawn by it: over the picture, or standing in the level.
// A disabled one draws nothing and takes no input; everything on it goes on.
class Canvas : public Renderer {
public:
    enum class Space { Screen, World };
    Space space = Space::Screen;
    int order = 0; // the highest lies on top
    Ref<Camera> camera;
    Vector2 referenceResolution{1920, 1080}; // fits whole on the screen; the longer side gains units

    float Scale() const;  // pixels a unit
    Vector2 Size() const; // of the screen, in units

    static std::vector<Ref<Canvas>> OnScreen(); // those that draw, the topmost last

    // Everything on it in drawing order: what an object hands down to its children, and the object itself.
    using Visit = std::function<void(SceneObject&, const Sight&)>;
    void Walk(const Visit& visit) const;
    void Paint(Painter& painter) const;

    static void DrawOver(); // all that are on the screen; called once a frame, after everything else

    void OnEnable() override;
    void OnDisable() override;
    Bounds WorldBounds() const override;
    bool HasTransparent() const override { return space == Space::World; }
    void DrawTransparent(const View& view) override;

    CLASS(Canvas, Renderer, space, order, camera, referenceResolution)
};

// Together with all groups above it.
class Group : public Component {
public:
    float alpha = 1;
    bool interactable = true, blocksPointer = true;

    CLASS(Group, Component, alpha, interactable, blocksPointer)
};
}
