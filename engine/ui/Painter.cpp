#include "Painter.h"
#include "Face.h"

namespace engine {
// Enlarges a shape by the space for its soft edges.
static Rect Grown(const Rect& rect, float by) { return {rect.x - by, rect.y - by, rect.width + 2 * by, rect.height + 2 * by}; }

// The corner radius, limited to what the shape allows. A negative radius means fully rounded.
static float Rounded(const Rect& shape, float radius)
{
    const float most = std::min(std::abs(shape.width), std::abs(shape.height)) / 2;
    return radius < 0 ? most : std::min(radius, most);
}

Quad* Painter::Add(Kind kind, const DrawContext& context, Texture* texture, size_t count)
{
    if (m_Batches.empty() || m_Batches.back().kind != kind || m_Batches.back().texture != texture ||
        m_Batches.back().clip != context.clip) {
        Batch& batch = m_Batches.emplace_back();
        batch.kind = kind;
        batch.texture = texture;
        batch.first = m_Count;
        if (context.clip)
            batch.clip = context.clip;
    }
    if (m_Count + count > m_Quads.size())
        m_Quads.resize(std::max<size_t>(1024, (m_Count + count) * 2));
    m_Count += count;
    return &m_Quads[m_Count - count];
}

std::span<Quad> Painter::Glyphs(const DrawContext& context, size_t count)
{
    if (count == 0)
        return {};
    return {Add(Kind::Glyph, context, m_GlyphAtlas.Get(), count), count};
}

static void Fade(Quad& quad, float alpha)
{
    quad.lower.a *= alpha;
    quad.upper.a *= alpha;
}

// The shaders measure from the centre of the shape. `part` is the area that the quad covers, relative to that centre.
static void Measure(Quad& quad, const Rect& covered, const Rect& shape, float radius)
{
    const Vector2 middle = shape.Center();
    quad.part = {covered.x - middle.x, covered.y - middle.y, covered.width, covered.height};
    quad.shape = {shape.width / 2, shape.height / 2, Rounded(shape, radius), 0};
}

// Full-screen overlays are fully transparent most of the time, but drawing them would cost as much as drawing opaque ones.
static bool IsClear(const DrawContext& context, Color color) { return color.a * context.alpha < .002f; }

void Painter::Box(const DrawContext& context, const Rect& place, float radius, Color lower, Color upper)
{
    if (IsClear(context, lower) && IsClear(context, upper))
        return;
    if (Rounded(place, radius) <= 0) {
        Quad& quad = Add(Kind::Plain, context, place);
        quad.lower = lower;
        quad.upper = upper;
        return Fade(quad, context.alpha);
    }
    const Rect covered = Grown(place, 1);
    Quad& quad = Add(Kind::Box, context, covered);
    Measure(quad, covered, place, radius);
    quad.lower = lower;
    quad.upper = upper;
    Fade(quad, context.alpha);
}

void Painter::Gloss(const DrawContext& context, const Rect& shape, float radius, float share, float alpha)
{
    const float height = shape.height * share;
    const Rect covered{shape.x, shape.y + shape.height - height, shape.width, height};
    Quad& quad = Add(Kind::Box, context, covered);
    Measure(quad, covered, shape, radius);
    quad.lower = {1, 1, 1, 0};
    quad.upper = {1, 1, 1, alpha};
    Fade(quad, context.alpha);
}

void Painter::Lip(const DrawContext& context, const Rect& face, float radius, float depth, Color lower, Color upper)
{
    const float round = Rounded(face, radius);
    const Rect below{face.x, face.y - depth, face.width, face.height};
    const Rect covered = Grown({below.x, below.y, below.width, depth + round}, 1); // only the strip that the face doesn't cover
    Quad& quad = Add(Kind::Below, context, covered);
    Measure(quad, covered, below, round);
    quad.more = {0, depth, 0, 0};
    quad.lower = lower;
    quad.upper = upper;
    Fade(quad, context.alpha);
}

void Painter::Shadow(const DrawContext& context, const Rect& face, float radius, float lip, float drop, float blur, Color color)
{
    const Rect shade{face.x, face.y - lip - drop, face.width, face.height};
    const Rect covered = Grown(shade, blur);
    Quad& quad = Add(Kind::Shadow, context, covered);
    Measure(quad, covered, shade, radius);
    quad.shape.w = blur;
    quad.more = {0, lip + drop, drop, 0};
    quad.lower = quad.upper = color;
    Fade(quad, context.alpha);
}

void Painter::Line(const DrawContext& context, const Rect& place, float radius, float width, Color color)
{
    const Rect covered = Grown(place, 1);
    Quad& quad = Add(Kind::Line, context, covered);
    Measure(quad, covered, place, radius);
    quad.shape.w = width;
    quad.lower = quad.upper = color;
    Fade(quad, context.alpha);
}

void Painter::Ring(const DrawContext& context, const Rect& place, float width, float rim, float fill, Color color)
{
    const Rect covered = Grown(place, 1);
    Quad& quad = Add(Kind::Ring, context, covered);
    Measure(quad, covered, place, -1);
    quad.shape = {std::min(place.width, place.height) / 2, width, rim, Clamp01(fill)};
    quad.lower = quad.upper = color;
    Fade(quad, context.alpha);
}

void Painter::Rays(const DrawContext& context, Vector2 focus, Color lower, Color upper)
{
    const Rect& area = context.area;
    Quad& quad = Add(Kind::Rays, context, area);
    quad.part = {-focus.x * area.width, -focus.y * area.height, area.width, area.height};
    quad.lower = lower;
    quad.upper = upper;
    Fade(quad, context.alpha);
}

void Painter::Picture(const DrawContext& context, const Rect& place, Ref<Texture> texture, const Rect& part, float radius, Color color,
                      float dial)
{
    if (IsClear(context, color))
        return;
    if (!texture)
        return;
    Quad& quad = Add(dial < 1 ? Kind::Dial : Kind::Picture, context, place, texture.Get());
    quad.part = part;
    quad.shape = {place.width / 2, place.height / 2, Rounded(place, radius), Clamp01(dial)};
    quad.lower = quad.upper = color;
    Fade(quad, context.alpha);
}

void Painter::Clear()
{
    m_Count = 0;
    m_Batches.clear();
    m_GlyphAtlas = GlyphAtlas::SharedTexture();
}

// Each kind has its own small shader: without a GPU, a single shader for all kinds takes six times as long.
static Ref<Material> MaterialFor(Painter::Kind kind)
{
    static constexpr const char* words[] = {"PLAIN", "BOX",    "BOX BELOW", "BOX SHADOW",   "BOX LINE",
                                            "RING",  "LETTER", "PICTURE",   "PICTURE DIAL", "RAYS"};
    static_assert(std::size(words) == static_cast<size_t>(Painter::Kind::Count));
    static std::array<Ref<Material>, std::size(words)> materials;
    const int number = static_cast<int>(kind);
    Ref<Material>& material = materials[number];
    if (!material) {
        const auto shader = Shader::Load("ui");
        if (!shader)
            throw Error("there is no shader 'ui'");
        material = New<Material>(shader->With(words[number]));
    }
    return material;
}

void Painter::Draw(const Matrix4& toClip)
{
    std::optional<Rect> clip;
    for (size_t i = 0; i < m_Batches.size(); ++i) {
        const Batch& batch = m_Batches[i];
        const size_t end = i + 1 < m_Batches.size() ? m_Batches[i + 1].first : m_Count;
        if (batch.clip != clip) {
            clip = batch.clip;
            Graphics::SetClip(
                clip ? std::optional(Rect{clip->x, Graphics::TargetSize().y - clip->y - clip->height, clip->width, clip->height})
                     : std::nullopt);
        }
        const Ref<Material> material = MaterialFor(batch.kind);
        material->mainTexture = batch.texture;
        Graphics::DrawQuads(std::span(m_Quads).subspan(batch.first, end - batch.first), material, toClip);
    }
    if (clip)
        Graphics::SetClip(std::nullopt);
}
}
