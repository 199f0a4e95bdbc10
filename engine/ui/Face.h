#pragma once
#include "engine/render/Texture.h"

struct FT_FaceRec_;
struct hb_font_t;

namespace engine {
// A letter in the atlas. All sizes, outlines and weights are drawn from this one distance field.
struct Glyph {
    Rect part;       // of the texture; empty for a space
    Rect box;        // in ems from the letter's origin, including room for its outline
    int version = 0; // version of the atlas that contains it; 0: none
};

// One font file. Letters are addressed by their glyph index.
class Face {
public:
    static Face* Find(const std::string& file); // in content/fonts, read on first use; null if the file is missing

    uint32_t GlyphIndex(char32_t character) const;      // 0: not in this font
    uint32_t GlyphIndex(const std::string& name) const; // by the glyph's name, as in an icon font
    const Glyph& GlyphAt(uint32_t number);              // drawn into the atlas on first use

    hb_font_t* shaping = nullptr; // measures in thousandths of an em

    explicit Face(std::string bytes);
    ~Face();
    Face(const Face&) = delete;

private:
    std::string m_Bytes;
    FT_FaceRec_* m_Face = nullptr;
    std::vector<Glyph> m_Glyphs;
};

// The texture that all letters share. When it is full, the next frame starts filling it again from the beginning.
struct GlyphAtlas {
    static constexpr int size = 2048;
    static constexpr float emPixels = 64, reach = 10; // pixels per em; pixels covered on each side of an outline

    static Ref<Texture> SharedTexture();
    static void BeginFrame();
};
}
