// The picture is the page's canvas. Things that stand in the world are drawn plainly, onto textures of their own.
#include "engine/render/Display.h"
#include "engine/core/Core.h"
#include "engine/render/Compute.h"
#include "engine/render/Fineness.h"
#include "engine/render/Gl.h"
#include "engine/render/MeshStore.h"
#include "engine/render/Shadow.h"
#include "engine/render/Surroundings.h"
#include "engine/render/Visibility.h"

namespace engine {
Display::Quality Display::quality = Display::Quality::Plain;
Vector2 Display::resolution{0};

static bool isOpen = false;
bool Display::IsOpen() { return isOpen; }
SDL_Window* Display::Window() { return nullptr; }
Vector2 Display::FromWindow(Vector2 position) { return position; }
void Display::WindowChanged() {}
void Display::Present() {} // browsers do it when the frame returns

void gl::Ready()
{
    if (!std::exchange(isOpen, true))
        gl::MakeShared();
}

gl::Target gl::Picture()
{
    Ready();
    return {0, static_cast<int>(Display::size.x), static_cast<int>(Display::size.y), Display::size};
}

void Display::Draw()
{
    MeshStore::ForgetGone();
    for (const Ref<Camera>& camera : Camera::All())
        camera->Render();
    gl::SetTarget(gl::Picture());
    glDisable(GL_SCISSOR_TEST);
    glClearColor(.353f, .212f, .847f, 1); // as the page around it: the first frames are empty
    glClear(GL_COLOR_BUFFER_BIT);
    onDrawOver();
    Graphics::SetClip({});
}

// A slow phone gets less fur, until its pictures come in time.
static void SpareSlowPhones()
{
    constexpr float late = 1 / 16.f;
    constexpr int patience = 10;
    static int lateFrames = 0;
    lateFrames = Time::realDelta > late ? lateFrames + 1 : 0;
    if (lateFrames < patience)
        return;
    lateFrames = 0;
    Fineness::furLayers = Fineness::furLayers > 3 ? Fineness::furLayers / 2 : 0;
}

// Phones have a graphics card, and little to draw: fur is for them, shadows and effects are not.
void Stage::Draw(Camera& camera)
{
    Stage stage(camera.CurrentView(), Surroundings::Current(), Visibility::Renderers());
    stage.Prepare();
    Graphics::SetTarget(camera.target);
    stage.DrawPlain(gl::CurrentTarget(), camera.background == Camera::Background::Clear, true);
    SpareSlowPhones();
}
void Shadow::Draw(Stage&) {}
void Shadow::Bind(int) {}

// What works on the pictures of levels is the television's.
ComputeBuffer::ComputeBuffer(int count, int bytesEach) : count(count), bytesEach(bytesEach) {}
ComputeBuffer::~ComputeBuffer() = default;
void ComputeBuffer::SetBytes(std::span<const std::byte>) {}
void ComputeBuffer::GetBytes(std::span<std::byte>) const {}
void ComputeBuffer::Release() {}
ComputeShader::ComputeShader(Ref<Shader>) {}
void ComputeShader::SetMatrix(std::string_view, std::span<const float, 16>) {}
void ComputeShader::Dispatch(int, int, int) {}
}
