#pragma once
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "Painter.h"
#include "Rectangle.h"

namespace engine {
class Graphic;
class Selectable;

// Draws all UI objects that are its descendants, either over the frame or as a surface in the level.
// A disabled canvas draws nothing and takes no input, but the components on it keep running.
class Canvas : public Renderer {
public:
    enum class Space { Screen, World };
    Space space = Space::Screen;
    int order = 0; // the highest is drawn on top
    Ref<Camera> camera;
    Vector2 referenceResolution{1920, 1080}; // in units; fits completely on the screen, and the direction with space left gets more

    float Scale() const;  // pixels per unit
    Vector2 Size() const; // of the screen, in units

    static std::vector<Ref<Canvas>> OnScreen(); // enabled screen canvases, topmost last

    // Visits every active object on the canvas in drawing order, parents first, with its pose and what it inherits.
    using Visit = std::function<void(SceneObject&, const DrawContext&)>;
    void Walk(const Visit& visit) const;
    void Paint(Painter& painter) const;

    static void DrawScreenCanvases(); // draws all screen canvases; called once a frame, after everything else

    void OnEnable() override;
    void OnDisable() override;
    Bounds WorldBounds() const override;
    bool HasTransparent() const override { return space == Space::World; }
    void DrawTransparent(const View& view) override;

    CLASS(Canvas, Renderer, space, order, camera, referenceResolution)
};

// Fades or disables its object and all descendants. Combined with the groups on all parent objects.
class WidgetGroup : public Component {
public:
    float alpha = 1;
    bool interactable = true, blocksPointer = true;

    CLASS(WidgetGroup, Component, alpha, interactable, blocksPointer)
};
}
