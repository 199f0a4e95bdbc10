#include "Face.h"
#include "DistanceField.h"
#include "engine/data/Files.h"
#include <ft2build.h>
#include <hb-ft.h>
#include <hb.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace engine {
namespace {
FT_Library FreeType()
{
    static FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

// Flattens a letter's curves into closed polygons.
struct Flattener {
    std::vector<std::vector<Vector2>> outlines;
    float scale;

    Vector2 Point(const FT_Vector* v) const { return Vector2(v->x, v->y) * scale; }
    Vector2 Last() const { return outlines.back().back(); }

    static int MoveTo(const FT_Vector* to, void* self)
    {
        auto& f = *static_cast<Flattener*>(self);
        f.outlines.push_back({f.Point(to)});
        return 0;
    }
    static int LineTo(const FT_Vector* to, void* self)
    {
        auto& f = *static_cast<Flattener*>(self);
        f.outlines.back().push_back(f.Point(to));
        return 0;
    }
    static int CurveTo(const FT_Vector* control, const FT_Vector* to, void* self)
    {
        auto& f = *static_cast<Flattener*>(self);
        const Vector2 a = f.Last(), b = f.Point(control), c = f.Point(to);
        // With this many lines, the polygon deviates from the curve by about a twentieth of a pixel.
        const int steps = std::clamp(static_cast<int>(std::sqrt(glm::length(a - 2.f * b + c)) * 2), 1, 12);
        for (int i = 1; i <= steps; ++i) {
            const float t = static_cast<float>(i) / steps, s = 1 - t;
            f.outlines.back().push_back(a * (s * s) + b * (2 * s * t) + c * (t * t));
        }
        return 0;
    }
    static int CurveTo(const FT_Vector* first, const FT_Vector* second, const FT_Vector* to, void* self)
    {
        auto& f = *static_cast<Flattener*>(self);
        const Vector2 a = f.Last(), b = f.Point(first), c = f.Point(second), d = f.Point(to);
        for (int i = 1; i <= 8; ++i) {
            const float t = i / 8.f, s = 1 - t;
            f.outlines.back().push_back(a * (s * s * s) + b * (3 * s * s * t) + c * (3 * s * t * t) + d * (t * t * t));
        }
        return 0;
    }
};

struct Atlas {
    Ref<Texture> picture;
    int version = 1;
    int x = 0, y = 0, rowHeight = 0; // position of the next letter, in pixels from the top left
    bool isFull = false;
};
Atlas atlas;
}

Ref<Texture> GlyphAtlas::SharedTexture()
{
    if (!atlas.picture)
        atlas.picture = New<Texture>(size, size, Texture::Kind::Mask);
    return atlas.picture;
}
void GlyphAtlas::BeginFrame()
{
    if (atlas.isFull)
        atlas = {atlas.picture, atlas.version + 1};
}

Face* Face::Find(const std::string& file)
{
    static std::map<std::string, std::unique_ptr<Face>> faces;
    const auto found = faces.find(file);
    if (found != faces.end())
        return found->second.get();
    auto bytes = Files::Read("fonts/" + file);
    if (!bytes)
        Log::Write(LogKind::Error, "there is no font 'fonts/" + file + "'");
    return (faces[file] = bytes ? std::make_unique<Face>(std::move(*bytes)) : nullptr).get();
}

Face::Face(std::string bytes) : m_Bytes(std::move(bytes))
{
    if (FT_New_Memory_Face(FreeType(), reinterpret_cast<const FT_Byte*>(m_Bytes.data()), m_Bytes.size(), 0, &m_Face))
        throw Error("FreeType cannot read this font file");
    m_Glyphs.resize(m_Face->num_glyphs);
    // Not hb_ft_font_create, because it measures in the size that the face happens to have at the moment.
    hb_face_t* face = hb_ft_face_create_referenced(m_Face);
    shaping = hb_font_create(face);
    hb_font_set_scale(shaping, 1000, 1000);
    hb_face_destroy(face);
}

Face::~Face()
{
    hb_font_destroy(shaping);
    FT_Done_Face(m_Face);
}

uint32_t Face::GlyphIndex(char32_t character) const { return FT_Get_Char_Index(m_Face, character); }
uint32_t Face::GlyphIndex(const std::string& name) const { return FT_Get_Name_Index(m_Face, name.c_str()); }

const Glyph& Face::GlyphAt(uint32_t number)
{
    static const Glyph nothing;
    if (number >= m_Glyphs.size())
        return nothing;
    Glyph& glyph = m_Glyphs[number];
    if (glyph.version == atlas.version)
        return glyph;
    if (atlas.isFull)
        return nothing;

    glyph = {{}, {}, atlas.version};
    if (FT_Load_Glyph(m_Face, number, FT_LOAD_NO_SCALE | FT_LOAD_NO_BITMAP) || m_Face->glyph->format != FT_GLYPH_FORMAT_OUTLINE)
        return glyph;
    Flattener flattener{{}, GlyphAtlas::emPixels / m_Face->units_per_EM};
    FT_Outline_Funcs steps{};
    steps.move_to = &Flattener::MoveTo;
    steps.line_to = &Flattener::LineTo;
    steps.conic_to = &Flattener::CurveTo;
    steps.cubic_to = &Flattener::CurveTo;
    FT_Outline_Decompose(&m_Face->glyph->outline, &steps, &flattener);
    const DistanceField field = DistanceField::Of(flattener.outlines, GlyphAtlas::reach);
    if (field.pixels.empty())
        return glyph;

    if (atlas.x + field.width > GlyphAtlas::size) {
        atlas.x = 0;
        atlas.y += atlas.rowHeight + 1;
        atlas.rowHeight = 0;
    }
    if (atlas.y + field.height > GlyphAtlas::size) {
        atlas.isFull = true;
        glyph.version = 0;
        return nothing;
    }
    GlyphAtlas::SharedTexture()->SetPart(atlas.x, atlas.y, field.width, field.height, field.pixels);
    constexpr float pixel = 1.f / GlyphAtlas::size, em = 1 / GlyphAtlas::emPixels;
    glyph.part = {atlas.x * pixel, 1 - (atlas.y + field.height) * pixel, field.width * pixel, field.height * pixel};
    glyph.box = {field.left * em, field.bottom * em, field.width * em, field.height * em};
    atlas.x += field.width + 1;
    atlas.rowHeight = std::max(atlas.rowHeight, field.height);
    return glyph;
}
}
