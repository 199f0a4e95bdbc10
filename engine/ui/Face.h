#pragma once
#include "engine/render/Texture.h"

struct FT_FaceRec_;
struct hb_font_t;

namespace engine {
// A letter in the atlas: all sizes, outlines and weights are drawn from this one picture.
struct Letter {
    Rect part;    // of the texture; nothing for a space
    Rect box;     // in ems from where the letter stands, with the room for its outline
    int made = 0; // with which atlas
};

// One font file: outlines by number.
class Face {
public:
    static Face* Find(const std::string& file); // in content/fonts, read on first use; none when it is missing

    uint32_t NumberOf(char32_t character) const; // 0: it has none
    uint32_t NumberOf(const std::string& name) const;
    const Letter& LetterOf(uint32_t number); // made on first use

    hb_font_t* shaping = nullptr; // measures in thousandths of an em

    explicit Face(std::string bytes);
    ~Face();
    Face(const Face&) = delete;

private:
    std::string m_Bytes;
    FT_FaceRec_* m_Face = nullptr;
    std::vector<Letter> m_Letters;
};

// The texture that all letters share. When it is full, the next frame starts it anew.
struct LetterAtlas {
    static constexpr int size = 2048;
    static constexpr float emPixels = 64, reach = 10; // pixels of a letter, and around its outline

    static Ref<Texture> Picture();
    static void BeginFrame();
};
}
