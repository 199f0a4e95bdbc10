#include "Texture.h"
#include "engine/core/Core.h"
#include "engine/data/AssetFolder.h"
#include "engine/data/Files.h"
#include "Gl.h"

namespace engine {
static const AssetFolder<Texture> pictures("pictures", ".png", [](const std::string& path, Texture& made) {
    const std::optional<std::string> file = Files::Read(path);
    const std::optional<Bitmap> picture =
        file ? Bitmap::Decode({reinterpret_cast<const uint8_t*>(file->data()), file->size()}) : std::nullopt;
    if (!picture)
        throw Error(path + " is not a readable PNG image");
    made.Set(*picture);
});

// Textures on the GPU have premultiplied alpha, so that edges stay clean when they are filtered. Bitmaps don't.
static std::vector<uint8_t> ToGpuFormat(const Bitmap& bitmap)
{
    std::vector<uint8_t> rows(bitmap.pixels.size());
    const size_t row = static_cast<size_t>(bitmap.width) * 4;
    for (int y = 0; y < bitmap.height; ++y) {
        const uint8_t* from = &bitmap.pixels[y * row];
        uint8_t* to = &rows[(bitmap.height - 1 - y) * row];
        for (size_t i = 0; i < row; i += 4) {
            const unsigned alpha = from[i + 3];
            for (int c = 0; c < 3; ++c)
                to[i + c] = (from[i + c] * alpha + 127) / 255;
            to[i + 3] = alpha;
        }
    }
    return rows;
}

Texture::Texture(int width, int height, Kind kind) : m_Kind(kind)
{
    Make(width, height, kind == Kind::Mask ? GL_R8 : GL_RGBA8);
    const std::vector<uint8_t> clear(static_cast<size_t>(width) * height * (kind == Kind::Mask ? 1 : 4));
    SetPart(0, 0, width, height, clear);
}

Texture::~Texture()
{
    if (m_Handle && Display::IsOpen()) {
        glDeleteTextures(1, &m_Handle);
    }
}

void Texture::Make(int newWidth, int newHeight, unsigned format)
{
    if (newWidth <= 0 || newHeight <= 0)
        throw Error("cannot create a texture of " + std::to_string(newWidth) + " × " + std::to_string(newHeight) + " pixels");
    gl::EnsureContext();
    if (m_Handle)
        glDeleteTextures(1, &m_Handle);
    width = newWidth;
    height = newHeight;
    glGenTextures(1, &m_Handle);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, m_Handle);
    glTexStorage2D(GL_TEXTURE_2D, 1, format, width, height);
}

void Texture::Set(const Bitmap& bitmap)
{
    if (m_Kind != Kind::Colors)
        throw Error("cannot copy an RGBA image to a mask texture");
    if (!m_Handle || width != bitmap.width || height != bitmap.height)
        Make(bitmap.width, bitmap.height, GL_RGBA8);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, m_Handle);
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, ToGpuFormat(bitmap).data());
}

void Texture::SetPart(int x, int y, int partWidth, int partHeight, std::span<const uint8_t> pixels)
{
    const size_t row = static_cast<size_t>(partWidth) * (m_Kind == Kind::Mask ? 1 : 4);
    if (x < 0 || y < 0 || partWidth < 0 || partHeight < 0 || x + partWidth > width || y + partHeight > height ||
        pixels.size() < row * partHeight)
        throw Error("cannot set pixels outside a texture, or from too little data");
    std::vector<uint8_t> rows;
    if (m_Kind == Kind::Mask) {
        rows.resize(row * partHeight);
        for (int i = 0; i < partHeight; ++i)
            std::memcpy(&rows[(partHeight - 1 - i) * row], &pixels[i * row], row);
    } else {
        Bitmap part(partWidth, partHeight);
        std::memcpy(part.pixels.data(), pixels.data(), part.pixels.size());
        rows = ToGpuFormat(part);
    }
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, m_Handle);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, height - y - partHeight, partWidth, partHeight, m_Kind == Kind::Mask ? GL_RED : GL_RGBA,
                    GL_UNSIGNED_BYTE, rows.data());
    glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
}

Bitmap Texture::Read(Rect part) const
{
    const int left = static_cast<int>(part.x), top = static_cast<int>(part.y);
    const int w = part.width > 0 ? static_cast<int>(part.width) : width, h = part.height > 0 ? static_cast<int>(part.height) : height;
    Bitmap bitmap(w, h);
    if (!m_Handle)
        return bitmap;
    const int x0 = std::max(left, 0), x1 = std::min(left + w, width), y0 = std::max(top, 0), y1 = std::min(top + h, height);
    if (x0 >= x1 || y0 >= y1)
        return bitmap;
    const gl::TargetRestorer keep;
    unsigned target = 0;
    glGenFramebuffers(1, &target);
    glBindFramebuffer(GL_FRAMEBUFFER, target);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, m_Handle, 0);
    std::vector<uint8_t> rows(static_cast<size_t>(x1 - x0) * (y1 - y0) * 4);
    glReadPixels(x0, height - y1, x1 - x0, y1 - y0, GL_RGBA, GL_UNSIGNED_BYTE, rows.data());
    glDeleteFramebuffers(1, &target);
    const uint8_t* from = rows.data();
    for (int y = y1 - 1; y >= y0; --y)
        for (int x = x0; x < x1; ++x, from += 4) {
            uint8_t* to = bitmap.At(x - left, y - top);
            const unsigned alpha = from[3];
            if (alpha == 255) { // nearly all pixels
                std::memcpy(to, from, 4);
                continue;
            }
            for (int c = 0; c < 3; ++c)
                to[c] = alpha ? std::min(255u, (from[c] * 255 + alpha / 2) / alpha) : 0;
            to[3] = alpha;
        }
    return bitmap;
}

RenderTexture::RenderTexture(int width, int height, bool half)
{
    Make(width, height, half ? GL_RGBA16F : GL_RGBA8);
    const gl::TargetRestorer keep;
    glGenRenderbuffers(1, &m_Depth);
    glBindRenderbuffer(GL_RENDERBUFFER, m_Depth);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT24, width, height);
    glGenFramebuffers(1, &m_Target);
    glBindFramebuffer(GL_FRAMEBUFFER, m_Target);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, m_Handle, 0);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, m_Depth);
    Clear({0, 0, 0, 0});
}

RenderTexture::~RenderTexture()
{
    if (Display::IsOpen()) {
        if (gl::CurrentTarget().handle == m_Target)
            gl::SetTarget({});
        glDeleteFramebuffers(1, &m_Target);
        glDeleteRenderbuffers(1, &m_Depth);
    }
}

void RenderTexture::Clear(Color color, bool depth)
{
    const gl::TargetRestorer keep;
    glBindFramebuffer(GL_FRAMEBUFFER, m_Target);
    glDisable(GL_SCISSOR_TEST);
    glClearColor(color.r * color.a, color.g * color.a, color.b * color.a, color.a);
    glDepthMask(GL_TRUE);
    glClear(GL_COLOR_BUFFER_BIT | (depth ? GL_DEPTH_BUFFER_BIT : 0));
}

Vector2 Sprite::Size() const
{
    const Texture* picture = texture.Get();
    return picture ? Vector2(part.width * picture->width, part.height * picture->height) : Vector2(0);
}
}
