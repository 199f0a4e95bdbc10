#include "Graphics.h"
#include "Display.h"
#include "engine/core/Core.h"
#include "Gl.h"

namespace engine {
namespace {
gl::Target currentTarget;
std::optional<Rect> clip;

// Quads are appended to a long buffer, which is replaced by a new one when it is full.
constexpr size_t MostQuads = 16384;
struct QuadStream {
    unsigned array = 0, buffer = 0;
    size_t used = 0;
};
QuadStream quadStream;
unsigned samplers[4]; // index: smooth + 2 · repeats
unsigned emptyArray;
Ref<Texture> whitePicture;

}

void gl::CreateSharedResources()
{
    quadStream = {};
    glGenVertexArrays(1, &emptyArray);
    glGenVertexArrays(1, &quadStream.array);
    glGenBuffers(1, &quadStream.buffer);
    glBindVertexArray(quadStream.array);
    glBindBuffer(GL_ARRAY_BUFFER, quadStream.buffer);
    glBufferData(GL_ARRAY_BUFFER, MostQuads * sizeof(Quad), nullptr, GL_STREAM_DRAW);
    for (int i = 0; i < 9; ++i) {
        glEnableVertexAttribArray(i);
        glVertexAttribDivisor(i, 1);
    }
    glGenSamplers(4, samplers);
    for (int i = 0; i < 4; ++i) {
        const int filter = i & 1 ? GL_LINEAR : GL_NEAREST, wrap = i & 2 ? GL_REPEAT : GL_CLAMP_TO_EDGE;
        glSamplerParameteri(samplers[i], GL_TEXTURE_MIN_FILTER, filter);
        glSamplerParameteri(samplers[i], GL_TEXTURE_MAG_FILTER, filter);
        glSamplerParameteri(samplers[i], GL_TEXTURE_WRAP_S, wrap);
        glSamplerParameteri(samplers[i], GL_TEXTURE_WRAP_T, wrap);
    }
    whitePicture = New<Texture>(Bitmap(1, 1, {1, 1, 1, 1}));
}

const gl::Target& gl::CurrentTarget() { return currentTarget; }

void gl::SetTarget(const Target& target)
{
    currentTarget = target;
    glBindFramebuffer(GL_FRAMEBUFFER, target.handle);
    glViewport(0, 0, target.width, target.height);
}

void gl::BindTexture(int unit, const Texture* texture)
{
    if (!texture || !texture->Handle())
        texture = whitePicture.Get();
    glActiveTexture(GL_TEXTURE0 + unit);
    glBindTexture(GL_TEXTURE_2D, texture->Handle());
    glBindSampler(unit, samplers[texture->smooth + 2 * texture->repeats]);
}

void gl::BindTextureName(int unit, unsigned texture, bool smooth)
{
    glActiveTexture(GL_TEXTURE0 + unit);
    glBindTexture(GL_TEXTURE_2D, texture);
    glBindSampler(unit, samplers[smooth]);
}

void gl::DrawFullScreen()
{
    glBindVertexArray(emptyArray);
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

Vector3 ToLinear(Color color)
{
    const auto channel = [](float v) { return v <= .04045f ? v / 12.92f : std::pow((v + .055f) / 1.055f, 2.4f); };
    return {channel(color.r), channel(color.g), channel(color.b)};
}

Quad::Quad(Rect place, Color color) : lower(color), upper(color)
{
    const float right = place.x + place.width, top = place.y + place.height;
    corners = {Vector3(place.x, place.y, 0), Vector3(place.x, top, 0), Vector3(right, top, 0), Vector3(right, place.y, 0)};
}

void Graphics::SetTarget(Ref<RenderTexture> target)
{
    gl::EnsureContext();
    if (!target) {
        gl::SetTarget(gl::WindowTarget());
        return;
    }
    gl::SetTarget({target->Target(), target->width, target->height, Vector2(target->width, target->height), false, false, target});
}

Ref<RenderTexture> Graphics::Target() { return currentTarget.texture; }
Vector2 Graphics::TargetSize()
{
    gl::EnsureContext();
    return currentTarget.size;
}

static Matrix4 Pixels(float upwards)
{
    const Vector2 size = Graphics::TargetSize();
    Matrix4 matrix(1);
    matrix[0][0] = 2 / size.x;
    matrix[1][1] = upwards * 2 / size.y;
    matrix[2][2] = 0; // flat, whatever depth the corners have
    matrix[3] = {-1, -upwards, 0, 1};
    return matrix;
}
Matrix4 Graphics::PixelsDown() { return Pixels(-1); }
Matrix4 Graphics::PixelsUp() { return Pixels(1); }

void Graphics::SetClip(std::optional<Rect> pixels) { clip = pixels; }

static void ApplyClip()
{
    if (!clip) {
        glDisable(GL_SCISSOR_TEST);
        return;
    }
    const Vector2 scale = Vector2(currentTarget.width, currentTarget.height) / currentTarget.size;
    const int left = std::lround(clip->x * scale.x), right = std::lround((clip->x + clip->width) * scale.x);
    const int top = std::lround(clip->y * scale.y), bottom = std::lround((clip->y + clip->height) * scale.y);
    glEnable(GL_SCISSOR_TEST);
    glScissor(left, currentTarget.height - bottom, std::max(0, right - left), std::max(0, bottom - top));
}

void Graphics::DrawQuads(std::span<const Quad> quads, Ref<Material> material) { DrawQuads(quads, material, PixelsDown()); }

void Graphics::DrawQuads(std::span<const Quad> quads, Ref<Material> material, const Matrix4& toClip)
{
    if (quads.empty() || !material || !material->shader)
        return;
    gl::EnsureContext();
    const Ref<Shader> shader = currentTarget.isLinear ? material->shader->With("LINEAR") : material->shader;
    const Shader::Program& program = shader->Compiled();
    if (!program.id)
        return;
    program.Use();
    program.Apply(*material, nullptr, false);
    glUniformMatrix4fv(program.Location("toClip"), 1, GL_FALSE, &toClip[0][0]);
    ApplyClip();
    glEnable(GL_BLEND);
    glBlendFunc(shader->Erases() ? GL_ZERO : GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glDisable(GL_CULL_FACE);
    if (!currentTarget.hasDepth)
        glDisable(GL_DEPTH_TEST);

    glBindVertexArray(quadStream.array);
    glBindBuffer(GL_ARRAY_BUFFER, quadStream.buffer);
    while (!quads.empty()) {
        if (quadStream.used == MostQuads) {
            glBufferData(GL_ARRAY_BUFFER, MostQuads * sizeof(Quad), nullptr, GL_STREAM_DRAW);
            quadStream.used = 0;
        }
        const std::span<const Quad> now = quads.first(std::min(quads.size(), MostQuads - quadStream.used));
        const size_t start = quadStream.used * sizeof(Quad);
        glBufferSubData(GL_ARRAY_BUFFER, start, now.size_bytes(), now.data());
        const auto attribute = [&](int index, int numbers, size_t offset) {
            glVertexAttribPointer(index, numbers, GL_FLOAT, GL_FALSE, sizeof(Quad), reinterpret_cast<const void*>(start + offset));
        };
        for (int i = 0; i < 4; ++i)
            attribute(i, 3, offsetof(Quad, corners) + i * sizeof(Vector3));
        attribute(4, 4, offsetof(Quad, part));
        attribute(5, 4, offsetof(Quad, lower));
        attribute(6, 4, offsetof(Quad, upper));
        attribute(7, 4, offsetof(Quad, shape));
        attribute(8, 4, offsetof(Quad, more));
        glDrawArraysInstanced(GL_TRIANGLE_STRIP, 0, 4, now.size());
        quadStream.used += now.size();
        quads = quads.subspan(now.size());
    }
}

void Graphics::DrawTexture(Rect place, Ref<Texture> texture, Rect part, Color tint, Ref<Material> material)
{
    static const Ref<Material> plain = New<Material>(Shader::Load("textured"));
    const Ref<Material> used = material ? material : plain;
    const Ref<Texture> before = used->mainTexture;
    used->mainTexture = texture;
    Quad quad({place.x, place.y + place.height, place.width, -place.height}, tint); // y down: its lower edge has the larger y
    quad.part = part;
    DrawQuads({&quad, 1}, used);
    used->mainTexture = before;
}

void Graphics::Copy(Ref<Texture> from, Ref<RenderTexture> to, Ref<Material> material)
{
    static const Ref<Material> plain = New<Material>(Shader::Load("copy"));
    const gl::TargetRestorer keep;
    SetTarget(to);
    const Ref<Material> used = material ? material : plain;
    if (!used->shader)
        return;
    const Shader::Program& program = used->shader->Compiled();
    if (!program.id)
        return;
    const Ref<Texture> before = used->mainTexture;
    used->mainTexture = from;
    program.Use();
    program.Apply(*used, nullptr, false);
    used->mainTexture = before;
    glDisable(GL_SCISSOR_TEST);
    glDisable(GL_BLEND);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    gl::DrawFullScreen();
}

void Graphics::Wait() { glFinish(); }
}
