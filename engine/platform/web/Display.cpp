// Draws on the page's canvas, and only in 2D.
#include "engine/render/Display.h"
#include "engine/core/Core.h"
#include "engine/render/Compute.h"
#include "engine/render/Gl.h"
#include "engine/render/SceneRenderer.h"

namespace engine {
Display::Quality Display::quality = Display::Quality::Full;
Vector2 Display::resolution{0};

static bool isOpen = false;
bool Display::IsOpen() { return isOpen; }
SDL_Window* Display::Window() { return nullptr; }
Vector2 Display::FromWindow(Vector2 position) { return position; }
void Display::WindowChanged() {}
void Display::Present() {} // browsers do this when the frame's function returns

void gl::EnsureContext()
{
    if (!std::exchange(isOpen, true))
        gl::CreateSharedResources();
}

gl::Target gl::WindowTarget()
{
    EnsureContext();
    return {0, static_cast<int>(Display::size.x), static_cast<int>(Display::size.y), Display::size};
}

void Display::Draw()
{
    gl::SetTarget(gl::WindowTarget());
    glDisable(GL_SCISSOR_TEST);
    glClearColor(.353f, .212f, .847f, 1); // the colour of the page around it, since the first frames are empty
    glClear(GL_COLOR_BUFFER_BIT);
    onDrawOver();
    Graphics::SetClip({});
}

// Only the television draws levels and processes their images, so none of this does anything here.
void SceneRenderer::Draw(Camera&) {}
ComputeBuffer::ComputeBuffer(int count, int bytesEach) : count(count), bytesEach(bytesEach) {}
ComputeBuffer::~ComputeBuffer() = default;
void ComputeBuffer::SetBytes(std::span<const std::byte>) {}
void ComputeBuffer::GetBytes(std::span<std::byte>) const {}
void ComputeBuffer::Release() {}
void ComputeShader::Dispatch(int, int, int) {}
}
