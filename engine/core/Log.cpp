#include "Log.h"
#include "Frame.h"
#include <cstdio>

namespace engine {
Delegate<const LogLine&> Log::lines;

static thread_local char thisThread; // each thread has one of its own
static const char* const mainThread = &thisThread;

void Log::Write(LogKind kind, std::string text, const Object* about)
{
    if (&thisThread != mainThread) {
        Frame::Post([kind, text = std::move(text)] { Write(kind, text); });
        return;
    }
    if (toTerminal) {
        static const char* const names[] = {"error", "assert", "warning", "", "error"};
        const char* name = names[static_cast<int>(kind)];
        std::fprintf(stderr, *name ? "%s: %s\n" : "%s%s\n", name, text.c_str());
    }
    const LogLine line{kind, std::move(text), about ? about->id : 0};
    try {
        lines(line);
    } catch (const std::exception& error) { // never through Write: the listener would fail again
        std::fprintf(stderr, "error: a listener of the log failed: %s\n", error.what());
    }
}

void ReportError(const Object* who, const char* hook, const char* what)
{
    std::string text = who ? ClassName(*who) + "." + hook : hook;
    const SceneObject* object = dynamic_cast<const SceneObject*>(who);
    if (auto component = dynamic_cast<const Component*>(who))
        object = component->object;
    if (object)
        text += " on '" + object->name + "'";
    text += ": ";
    text += what;
    Origin origin = who ? who->origin : Origin{};
    if (!origin.file && object)
        origin = object->origin;
    if (origin.file)
        text += std::string(" (") + origin.file + ":" + std::to_string(origin.line) + ")";

    // An error that comes back every frame would bury all others.
    static std::unordered_map<std::string, int64_t> counts;
    const int64_t count = ++counts[text];
    int64_t power = 1;
    while (power < count)
        power *= 10;
    if (power != count)
        return;
    if (count > 1)
        text += " (for the " + std::to_string(count) + "th time)";
    Log::Write(LogKind::Exception, text, who);
}
}
