#include "Work.h"
#include <ctime>
#include <dlfcn.h>
#include <epoxy/gl.h>
#include <SDL.h>
#include <utility>

namespace {
double drawn = 0; // seconds spent in draw calls

double ThreadSeconds()
{
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return time.tv_sec + time.tv_nsec * 1e-9;
}

class Drawing {
public:
    ~Drawing() { drawn += ThreadSeconds() - m_Start; }

private:
    const double m_Start = ThreadSeconds();
};

// Replaces one of the graphics library's functions, and measures the time that the original takes.
template<auto* function>
struct Timed;
template<class... Arguments, void (**function)(Arguments...)>
struct Timed<function> {
    static void Install() { original = std::exchange(*function, Call); }

private:
    static void Call(Arguments... arguments)
    {
        const Drawing measured;
        *function = original; // on its first call, the original looks up the driver's function and stores it here
        original(arguments...);
        Install();
    }
    static inline void (*original)(Arguments...);
};
}

extern "C" void SDL_GL_SwapWindow(SDL_Window* window) // overrides the function of the SDL library
{
    static const auto swap = reinterpret_cast<void (*)(SDL_Window*)>(dlsym(RTLD_NEXT, "SDL_GL_SwapWindow"));
    const Drawing measured;
    swap(window);
}

void bench::LeaveOutDrawing()
{
    Timed<&epoxy_glDrawElements>::Install();
    Timed<&epoxy_glDrawElementsInstanced>::Install();
    Timed<&epoxy_glDrawArrays>::Install();
    Timed<&epoxy_glDrawArraysInstanced>::Install();
    Timed<&epoxy_glDispatchCompute>::Install();
    Timed<&epoxy_glClear>::Install();
    Timed<&epoxy_glBlitFramebuffer>::Install();
    Timed<&epoxy_glReadPixels>::Install();
    Timed<&epoxy_glFinish>::Install();
}

double bench::Worked() { return ThreadSeconds() - drawn; }
