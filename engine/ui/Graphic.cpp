#include "Graphic.h"
#include "GlyphPainter.h"
#include "Icons.h"
#include "Painter.h"

namespace engine {
REGISTER(Graphic)
REGISTER(Image)
REGISTER(RawImage)

void Graphic::CheckPosition() const
{
    if (!transform().IsRectangle())
        throw Error("its object has no position on the canvas; add the lines x: and y:");
    if (const auto& rectangle = static_cast<const Rectangle&>(transform()); !rectangle.hasX || !rectangle.hasY)
        throw Error(rectangle.hasX ? "its object has no line y:" : "its object has no line x:");
}

// The largest centred part of the area with this aspect ratio.
static Rect WithAspect(const Rect& area, float aspect)
{
    if (!(aspect > 0) || !std::isfinite(aspect))
        return area;
    const float width = std::min(area.width, area.height * aspect), height = width / aspect;
    return {area.x + (area.width - width) / 2, area.y + (area.height - height) / 2, width, height};
}

static float Smaller(const Rect& rect) { return std::min(rect.width, rect.height); }

// The left or lower part of a letter, up to a position in ems.
static Glyph CutOff(Glyph glyph, FillKind kind, float end)
{
    const auto cut = [end](float from, float& length, float& ofPicture) {
        const float share = Clamp01((end - from) / length);
        length *= share;
        ofPicture *= share;
    };
    if (kind == FillKind::Horizontal)
        cut(glyph.box.x, glyph.box.width, glyph.part.width);
    else
        cut(glyph.box.y, glyph.box.height, glyph.part.height);
    return glyph;
}

static void DrawIcon(const Icon& icon, const Image& image, float shown, Painter& painter, const DrawContext& context)
{
    const Rect place = WithAspect(context.area, 1);
    const Vector2 foot(place.x, place.y + place.height * (.5f - Icons::middle));
    const GlyphPainter glyphPainter = GlyphPainter::Of(image.outline.Get(), image.color, context, place.height);
    Glyph source = icon.face->GlyphAt(icon.number);
    if (shown < 1)
        source = CutOff(source, image.fillKind, image.fillKind == FillKind::Horizontal ? shown : shown - .5f + Icons::middle);
    const GlyphPainter::PlacedGlyph glyph{&source, foot, place.width, Icons::grow};
    glyphPainter.Draw(painter, context, {&glyph, 1});
}

static void DrawSolid(const Look& look, const Image& image, Rect face, Painter& painter, const DrawContext& context)
{
    static const Color shade = Color::FromHex(0x0b1030);
    const Tones tones = Tones::Of(image.color);
    const float radius = image.Radius(), lip = image.Lip(), alpha = image.color.a;
    if (look.shadow > 0)
        painter.Shadow(context, face, radius, lip, look.shadowDrop + look.shadowDropShare * Smaller(face),
                       look.shadowBlur + look.shadowBlurShare * Smaller(face), shade.WithAlpha(look.shadow * alpha));
    const float sunk = image.PressedOffset();
    face.y -= sunk;
    if (lip - sunk > 0) // a high lip is darker at the bottom
        painter.Lip(context, face, radius, lip - sunk, Lerp(tones.deep, tones.dark, (lip - 20) / 60), tones.deep);
    painter.Box(context, face, radius, tones.face, tones.light);
    static constexpr float shining = .38f, inset = .035f; // shining: fraction of the height; inset: fraction of the shorter side
    const float edge = inset * Smaller(face);
    if (look.gloss > 0 && radius >= 0)
        painter.Gloss(context, {face.x + edge, face.y + edge, face.width - 2 * edge, face.height - 2 * edge}, std::max(1.f, radius - edge),
                      shining, look.gloss * alpha);
}

// The colour of the part that is not filled yet.
static Color Empty(Color color)
{
    const bool isWhite = color.r == 1 && color.g == 1 && color.b == 1;
    return isWhite ? color.WithAlpha(.16f * color.a) : Tones::Of(color).dark.WithAlpha(.45f * color.a);
}

void Image::Draw(Painter& painter, const DrawContext& context)
{
    const float shown = std::isfinite(fill) ? Clamp01(fill) : 0; // callers may have divided by zero, as in lists with one entry
    if (shown <= 0)
        return;
    Rect place = context.area;
    Sprite* sprite = highlight ? highlight.Get() : picture.Get();
    if (auto icon = dynamic_cast<const Icon*>(sprite))
        return DrawIcon(*icon, *this, shown, painter, context);
    if (sprite) {
        if (!sprite->texture)
            sprite->Prepare();
        if (keepAspect)
            place = WithAspect(place, sprite->Size().x / sprite->Size().y);
        Rect part = sprite->part;
        if (fillKind == FillKind::Horizontal) {
            place.width *= shown;
            part.width *= shown;
        } else if (fillKind == FillKind::Vertical) {
            place.height *= shown;
            part.height *= shown;
        }
        return painter.Picture(context, place, sprite->texture, part, Radius(), color, fillKind == FillKind::Round ? shown : 1);
    }

    const Look* shape = look.Get();
    if (fillKind == FillKind::Round && shown < 1 && (!shape || shape->kind != Look::Kind::Line))
        return painter.Ring(context, place, Smaller(place) / 2, 0, shown, color);
    // Bars keep their round ends, even when they are nearly empty.
    if (fillKind == FillKind::Horizontal)
        place.width = std::max(place.width * shown, Radius() ? std::min(place.width, place.height) : 0);
    else if (fillKind == FillKind::Vertical)
        place.height = std::max(place.height * shown, Radius() ? std::min(place.width, place.height) : 0);

    if (!shape)
        return painter.Box(context, place, Radius(), color, color);
    const Color fillColor = shape->isTrack ? Empty(color) : color;
    switch (shape->kind) {
    case Look::Kind::Solid:
        if (!shape->isTrack)
            return DrawSolid(*shape, *this, place, painter, context);
        return painter.Box(context, place, Radius(), fillColor, fillColor);
    case Look::Kind::Line:
        if (Radius() < 0 && place.width == place.height)
            return painter.Ring(context, place, shape->line, shape->rim, fillKind == FillKind::Round ? shown : 1, fillColor);
        return painter.Line(context, place, Radius(), shape->line, fillColor);
    case Look::Kind::Backdrop:
        return painter.Rays(context, focus, Tones::Of(color).dark, color);
    }
}

void RawImage::Draw(Painter& painter, const DrawContext& context) { painter.Picture(context, context.area, texture, part, radius, color); }
}
