#pragma once
#include "engine/render/Texture.h"
#include "Look.h"
#include "Rectangle.h"

namespace engine {
class Painter;
class TextLook;
struct DrawContext;

// Base class of everything visible on a canvas. A graphic fills its rectangle.
class Graphic : public Component {
public:
    Color color;
    bool blocksPointer = true; // a press on it does not reach the graphics behind it

    virtual void Draw(Painter& painter, const DrawContext& context) = 0;
    virtual const Look* Surface() const { return nullptr; } // if not null, text and icons on it are outlined in tones of its colour
    virtual float PressedOffset() const { return 0; }       // how far it is pressed down, in canvas units; its children move with it
    virtual float Lip() const { return 0; }                 // how far it reaches below its rectangle

    void CheckPosition() const; // throws if its file lacks `x:` or `y:`

    CLASS(Graphic, Component, color, blocksPointer)
};

enum class FillKind { Horizontal, Vertical, Round };

// A sprite, an icon, or a shape drawn according to a Look.
class Image : public Graphic {
public:
    Ref<Sprite> picture;
    Ref<Look> look;
    Ref<TextLook> outline; // of an icon
    float fill = 1;        // visible fraction: from the left, from the bottom, or clockwise from the top (icons: from the bottom)
    FillKind fillKind = FillKind::Horizontal;
    bool keepAspect = false;
    float radius = -2, lip = -1; // replace those of the look; radius −2 and lip −1 keep them. Radius −1: fully round
    Vector2 focus{.5f, .5f};     // origin of a backdrop's rays, in fractions of the area

    float pressDepth = 0;  // 1: pressed. Its control writes `pressDepth` and `highlight`
    Ref<Sprite> highlight; // replaces `picture` while the gamepad has selected the control

    void Draw(Painter& painter, const DrawContext& context) override;
    const Look* Surface() const override { return look.Get(); }
    float Radius() const { return radius >= -1 ? radius : look ? look->radius : 0; }
    float Lip() const override { return lip >= 0 ? lip : look ? look->lip : 0; }
    float PressedOffset() const override { return .75f * Lip() * Clamp01(pressDepth); }

    CLASS(Image, Graphic, picture, look, outline, fill, fillKind, keepAspect, radius, lip, focus)
};

// Shows a texture that code provides, such as a photo, a video or the view of a camera.
class RawImage : public Graphic {
public:
    Ref<Texture> texture;
    Rect part{0, 0, 1, 1}; // of the texture; a negative height flips it vertically
    float radius = 0;      // −1: fully round

    void Draw(Painter& painter, const DrawContext& context) override;

    CLASS(RawImage, Graphic, texture, part, radius)
};
}
