#pragma once
#include "Bitmap.h"
#include "engine/data/Asset.h"

namespace engine {
// A picture on the graphics card. Rows count from the top, texture coordinates from the lower left corner.
class Texture : public Asset {
public:
    enum class Kind { Colors, Mask }; // four bytes a pixel; one, read as the first channel

    int width = 0, height = 0;
    bool repeats = false; // outside 0 … 1; otherwise the edge goes on
    bool smooth = true;   // between pixels

    Texture() = default;
    explicit Texture(const Bitmap& bitmap) { Set(bitmap); }
    Texture(int width, int height, Kind kind = Kind::Colors); // clear
    ~Texture() override;

    void Set(const Bitmap& bitmap);
    void SetPart(int x, int y, int width, int height, std::span<const uint8_t> pixels); // of the texture's kind
    Bitmap Read(Rect part = {}) const;                                                  // in pixels; empty: all of it

    unsigned Handle() const { return m_Handle; } // the driver's number

protected:
    void Make(int width, int height, unsigned format);

    Kind m_Kind = Kind::Colors;
    unsigned m_Handle = 0;
};

// A texture that can be drawn on.
class RenderTexture : public Texture {
public:
    explicit RenderTexture(int width, int height, bool half = false); // half: 16 bits a channel, beyond white too
    ~RenderTexture() override;

    void Clear(Color color, bool depth = true);
    unsigned Target() const { return m_Target; } // the driver's number for drawing

private:
    unsigned m_Target = 0, m_Depth = 0;
};

// A part of a texture as a flat picture of a certain size.
class Sprite : public Asset {
public:
    Ref<Texture> texture;
    Rect part{0, 0, 1, 1};   // in texture coordinates
    Vector2 pivot{.5f, .5f}; // fractions of the part, from the lower left
    float pixelsPerUnit = 100;

    Vector2 Size() const; // in pixels
};
}
