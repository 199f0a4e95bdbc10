#pragma once
#include "Bitmap.h"
#include "engine/data/Asset.h"

namespace engine {
// An image on the GPU. Pixel rows count from the top, texture coordinates from the lower left corner.
class Texture : public Asset {
public:
    enum class Kind { Colors, Mask }; // RGBA, four bytes per pixel; or one byte, read as red

    int width = 0, height = 0;
    bool repeats = false; // outside 0 … 1; false: the edge pixels continue
    bool smooth = true;   // interpolates between pixels

    Texture() = default;
    explicit Texture(const Bitmap& bitmap) { Set(bitmap); }
    Texture(int width, int height, Kind kind = Kind::Colors); // transparent at first
    ~Texture() override;

    void Set(const Bitmap& bitmap);
    void SetPart(int x, int y, int width, int height, std::span<const uint8_t> pixels); // in the format of the texture's kind
    Bitmap Read(Rect part = {}) const;                                                  // part in pixels; empty: the whole texture

    unsigned Handle() const { return m_Handle; } // OpenGL name

protected:
    void Make(int width, int height, unsigned format);

    Kind m_Kind = Kind::Colors;
    unsigned m_Handle = 0;
};

// A texture that can be drawn into.
class RenderTexture : public Texture {
public:
    explicit RenderTexture(int width, int height, bool half = false); // half: 16-bit floats, which can exceed white
    ~RenderTexture() override;

    void Clear(Color color, bool depth = true);
    unsigned Target() const { return m_Target; } // OpenGL framebuffer

private:
    unsigned m_Target = 0, m_Depth = 0;
};

// A part of a texture, with a pivot and a size.
class Sprite : public Asset {
public:
    Ref<Texture> texture;
    Rect part{0, 0, 1, 1};   // in texture coordinates
    Vector2 pivot{.5f, .5f}; // fractions of the part, from the lower left
    float pixelsPerUnit = 100;

    Vector2 Size() const; // in pixels
};
}
