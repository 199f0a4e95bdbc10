#include "Display.h"
#include "Camera.h"
#include "engine/data/Mesh.h"
#include "Gl.h"
#include "GpuMesh.h"
#include "RenderQuality.h"
#include "Shader.h"
#include <epoxy/egl.h>
#include <SDL.h>

namespace engine {
Display::Quality Display::quality = Quality::Full;
Vector2 Display::resolution{0};

namespace {
SDL_Window* window;
SDL_GLContext context;
bool isPhone;
bool followsScreen;         // vertical sync: each frame waits for the screen
Ref<RenderTexture> picture; // what the window shows, before it is scaled

void OnGlMessage(GLenum, GLenum type, GLuint, GLenum, GLsizei, const GLchar* text, const void*)
{
    if (type == GL_DEBUG_TYPE_ERROR)
        Log::Write(LogKind::Error, std::string("OpenGL: ") + text);
}

Vector2 DrawableSize()
{
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(window, &width, &height);
    return Vector2(std::max(width, 1), std::max(height, 1));
}

// The image's rectangle in the window: as large as possible without cropping.
Rect ImageInWindow(Vector2 windowSize)
{
    const float scale = std::min(windowSize.x / Display::size.x, windowSize.y / Display::size.y);
    const Vector2 shown = Display::size * scale;
    return {(windowSize.x - shown.x) / 2, (windowSize.y - shown.y) / 2, shown.x, shown.y};
}

void ReadScreenRate()
{
    SDL_DisplayMode screen{};
    const bool isKnown = followsScreen && SDL_GetDesktopDisplayMode(SDL_GetWindowDisplayIndex(window), &screen) == 0;
    Time::screenRate = isKnown ? screen.refresh_rate : 0;
}

void ResizeImage()
{
    const Vector2 drawable = DrawableSize();
    if (isPhone)
        Display::size = drawable;
    Vector2 wanted = Display::resolution;
    if (wanted.x < 1 || wanted.y < 1) {
        const Rect shown = ImageInWindow(drawable);
        wanted = Display::quality == Display::Quality::Full || isPhone ? Display::size
                                                                       : glm::min(Vector2(shown.width, shown.height), Display::size);
    }
    const int width = std::max(1l, std::lround(wanted.x)), height = std::max(1l, std::lround(wanted.y));
    if (picture && picture->width == width && picture->height == height)
        return;
    const bool isTarget = picture && gl::CurrentTarget().handle == picture->Target();
    if (picture)
        Destroy(picture);
    picture = New<RenderTexture>(width, height);
    if (isTarget)
        gl::SetTarget(gl::WindowTarget());
}
}

namespace {
// Measures the GPU time of each frame. The result is read some frames later, so that nothing waits for it.
class GpuTimer {
public:
    void Begin()
    {
        if (!m_Queries[0])
            glGenQueries(m_Queries.size(), m_Queries.data());
        glBeginQuery(GL_TIME_ELAPSED, m_Queries[m_Frame % m_Queries.size()]);
    }
    void End()
    {
        glEndQuery(GL_TIME_ELAPSED);
        const unsigned oldest = m_Queries[++m_Frame % m_Queries.size()];
        if (m_Frame < m_Queries.size())
            return;
        GLuint isKnown = 0;
        glGetQueryObjectuiv(oldest, GL_QUERY_RESULT_AVAILABLE, &isKnown);
        GLuint64 nanoseconds = 0;
        if (isKnown)
            glGetQueryObjectui64v(oldest, GL_QUERY_RESULT, &nanoseconds);
        if (nanoseconds)
            RenderQuality::Measure(nanoseconds * 1e-9);
    }

private:
    std::array<GLuint, 4> m_Queries{};
    size_t m_Frame = 0;
};
}

static bool IsOffscreen() { return std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen"; }

static void StartVideo()
{
    // Otherwise, SDL would turn Ctrl+C into an event, which programs without a frame loop never read.
    SDL_SetHintWithPriority(SDL_HINT_NO_SIGNAL_HANDLERS, "1", SDL_HINT_DEFAULT);
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
        // No screen at all: draw the same frames offscreen.
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
        if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
            throw Error(std::string("cannot initialize video output, not even offscreen: ") + SDL_GetError());
    }
    // Without a screen, SDL explicitly selects the first GPU, which then draws in spite of LIBGL_ALWAYS_SOFTWARE.
    // So select the last device, which is the CPU.
    EGLint count = 0;
    if (getenv("LIBGL_ALWAYS_SOFTWARE") && IsOffscreen() && eglQueryDevicesEXT(0, nullptr, &count) && count > 0)
        SDL_SetHint("SDL_HINT_EGL_DEVICE", std::to_string(count - 1).c_str());
}

static void MakeContext(bool checksCalls, int width, int height)
{
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 4);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_FLAGS, checksCalls ? SDL_GL_CONTEXT_DEBUG_FLAG : 0);
    SDL_GL_SetAttribute(SDL_GL_DOUBLEBUFFER, 1);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    constexpr Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI | SDL_WINDOW_HIDDEN;
    window = SDL_CreateWindow("", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height, flags);
    context = window ? SDL_GL_CreateContext(window) : nullptr;
    if (!context) {
        const std::string reason = SDL_GetError();
        Display::Close();
        if (!getenv("LIBGL_ALWAYS_SOFTWARE")) { // the GPU is too old, but the CPU can draw instead
            setenv("LIBGL_ALWAYS_SOFTWARE", "1", true);
            SDL_QuitSubSystem(SDL_INIT_VIDEO); // drivers read the variable when they connect to the screen
            StartVideo();
            return MakeContext(checksCalls, width, height);
        }
        throw Error("cannot open a window with OpenGL 4.3: " + reason);
    }
    if (checksCalls) {
        glEnable(GL_DEBUG_OUTPUT);
        glEnable(GL_DEBUG_OUTPUT_SYNCHRONOUS);
        glDebugMessageCallback(OnGlMessage, nullptr);
    }
    const auto renderer = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    if (renderer && std::string_view(renderer).find("llvmpipe") != std::string_view::npos) {
        Display::quality = Display::Quality::Plain; // no GPU
        Mesh::levelOfDetail = .5f;
    }
    gl::CreateSharedResources();
}

// GPU resources belong to the window's context, so there is one window for the whole run. Later calls only change it.
void Display::Open(const Options& options)
{
    if (options.isPhone) // without a GPU, the phone's simple image needs no driver threads, but the television on the same machine does
        setenv("LP_NUM_THREADS", "0", true);
    StartVideo();
    const bool isOffscreen = IsOffscreen();
    SDL_Rect screen{0, 0, 1920, 1080}, room{};
    SDL_GetDisplayBounds(0, &screen);
    SDL_GetDisplayUsableBounds(0, &room); // without the desktop's panels
    if (SDL_RectEmpty(&room))             // another screen's panels can leave this screen without usable area
        room = screen;
    isPhone = options.isPhone;
    int width = options.width, height = options.height;
    if (width <= 0 || height <= 0) {
        const float shape = isPhone ? 9 / 16.f : 16 / 9.f;
        const float widest = options.isBeside ? room.w * (isPhone ? .24f : .74f) : screen.w * .8f; // window borders need room, too
        height = std::min(screen.h * .8f, widest / shape);
        width = height * shape;
    }
    if (!window)
        MakeContext(isOffscreen, width, height); // tests run offscreen: log every OpenGL error
    SDL_SetWindowTitle(window, options.title.c_str());
    SDL_SetWindowSize(window, width, height);
    int x = options.isBeside ? room.x : SDL_WINDOWPOS_CENTERED;
    if (isPhone)
        x = room.x + room.w * 99 / 100 - width - (options.number - 1) * width / 3;
    SDL_SetWindowPosition(window, x, SDL_WINDOWPOS_CENTERED);
    SDL_SetWindowFullscreen(window, options.fullScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    if (!options.isHidden)
        SDL_ShowWindow(window);
    followsScreen = !isOffscreen && SDL_GL_SetSwapInterval(1) == 0;
    ReadScreenRate();
    if (!isPhone)
        size = {1920, 1080};
    ResizeImage();
    gl::SetTarget(gl::WindowTarget());
}

void Display::Close()
{
    if (context)
        SDL_GL_DeleteContext(context);
    if (window)
        SDL_DestroyWindow(window);
    context = nullptr;
    window = nullptr;
    picture = nullptr;
}

bool Display::IsOpen() { return context != nullptr; }
SDL_Window* Display::Window() { return window; }

void gl::EnsureContext()
{
    if (!context)
        Display::Open({.title = "Going Bananas", .width = 640, .height = 360, .isHidden = true});
}

gl::Target gl::WindowTarget()
{
    EnsureContext();
    return {picture->Target(), picture->width, picture->height, Display::size};
}

Vector2 Display::FromWindow(Vector2 position)
{
    if (!window)
        return position;
    int width = 1, height = 1;
    SDL_GetWindowSize(window, &width, &height);
    const Rect shown = ImageInWindow(Vector2(std::max(width, 1), std::max(height, 1)));
    return {(position.x - shown.x) * size.x / shown.width, (position.y - shown.y) * size.y / shown.height};
}

void Display::WindowChanged()
{
    if (!window)
        return;
    ReadScreenRate();
    ResizeImage();
}

Bitmap Display::Screenshot()
{
    gl::EnsureContext();
    return picture->Read();
}

void Display::Draw()
{
    if (!draws || !window)
        return;
    ResizeImage();
    static GpuTimer clock;
    const bool isMeasured = RenderQuality::isAutomatic && !isPhone;
    if (isMeasured)
        clock.Begin();
    GpuMeshes::FreeDestroyed();
    picture->Clear({0, 0, 0, 1});
    for (const Ref<Camera>& camera : Camera::All())
        if (camera)
            camera->Render();
    gl::SetTarget(gl::WindowTarget());
    onDrawOver();
    Graphics::SetClip({});
    if (isMeasured)
        clock.End();
}

// The driver's shader compiler holds 9 MB, which are needed again only to compile new shaders.
static void ReleaseCompiler()
{
    constexpr int quiet = 60; // frames without a new shader
    static int known = 0, frames = 0;
    if (std::exchange(known, Shader::compileCount) != Shader::compileCount)
        frames = 0;
    if (++frames == quiet)
        glReleaseShaderCompiler();
}

void Display::Present()
{
    if (!draws || !window)
        return;
    const Vector2 drawable = DrawableSize();
    const Rect shown = ImageInWindow(drawable);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, picture->Target());
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glDisable(GL_SCISSOR_TEST);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    const int left = std::lround(shown.x), bottom = std::lround(shown.y);
    const int right = std::lround(shown.x + shown.width), top = std::lround(shown.y + shown.height);
    glBlitFramebuffer(0, 0, picture->width, picture->height, left, bottom, right, top, GL_COLOR_BUFFER_BIT,
                      picture->width == right - left ? GL_NEAREST : GL_LINEAR);
    SDL_GL_SwapWindow(window);
    ReleaseCompiler();
    gl::SetTarget(gl::WindowTarget());
}
}
