#pragma once
#include "engine/render/Texture.h"
#include "Look.h"
#include "Rectangle.h"

namespace engine {
class Painter;
class TextLook;
struct Sight;

// Whatever is seen on a canvas. It fills its rectangle.
class Graphic : public Component {
public:
    Color color;
    bool blocksPointer = true; // a finger on it does not reach what lies below

    virtual void Draw(Painter& painter, const Sight& sight) = 0;
    virtual const Look* Surface() const { return nullptr; } // what stands on it takes its tones
    virtual float Sunk() const { return 0; }                // and sinks with it
    virtual float Lip() const { return 0; }                 // how far it reaches below its rectangle

    void CheckPlace() const; // throws what its file forgot

    CLASS(Graphic, Component, color, blocksPointer)
};

enum class FillKind { Horizontal, Vertical, Round };

// A shape from numbers, a picture or an icon.
class Image : public Graphic {
public:
    Ref<Sprite> picture;
    Ref<Look> look;
    Ref<TextLook> outline; // of an icon
    float fill = 1;        // shows this part only: from the left, from below, or clockwise from the top (icons: from below)
    FillKind fillKind = FillKind::Horizontal;
    bool keepAspect = false;
    float radius = -2, lip = -1; // in place of the look's own; radius −1: fully round
    Vector2 focus{.5f, .5f};     // where a backdrop's rays come from

    float sunk = 0;        // 1: pressed. This and the next are written by its control
    Ref<Sprite> highlight; // in place of the picture while the pad is there

    void Draw(Painter& painter, const Sight& sight) override;
    const Look* Surface() const override { return look.Get(); }
    float Radius() const { return radius >= -1 ? radius : look ? look->radius : 0; }
    float Lip() const override { return lip >= 0 ? lip : look ? look->lip : 0; }
    float Sunk() const override { return .75f * Lip() * Clamp01(sunk); }

    CLASS(Image, Graphic, picture, look, outline, fill, fillKind, keepAspect, radius, lip, focus)
};

// A picture that code provides: a photo, a film, what a camera sees.
class RawImage : public Graphic {
public:
    Ref<Texture> texture;
    Rect part{0, 0, 1, 1}; // of it; a negative height flips
    float radius = 0;      // −1: fully round

    void Draw(Painter& painter, const Sight& sight) override;

    CLASS(RawImage, Graphic, texture, part, radius)
};
}
