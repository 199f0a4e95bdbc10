#include "Log.h"
#include "Frame.h"
#include <cstdio>
#include <unistd.h>

namespace engine {
Delegate<const LogLine&> Log::lines;

static thread_local char thisThread; // its address identifies the thread
static const char* const mainThread = &thisThread;

namespace {
FILE* logFile;                           // the log file, open until the program ends
constexpr long maxFileSize = 50'000'000; // bytes: a line every second for a whole week

void Print(FILE* to, LogKind kind, const std::string& text)
{
    static const char* const names[] = {"error", "assert", "warning", "", "error"};
    const char* name = names[static_cast<int>(kind)];
    std::fprintf(to, *name ? "%s: %s\n" : "%s%s\n", name, text.c_str());
}
}

std::string WithoutMarkup(std::string_view text, bool forTerminal)
{
    std::string plain;
    const auto put = [&](const std::string& code) { plain += forTerminal ? "\033[" + code + "m" : ""; };
    while (!text.empty()) {
        const size_t end = text.front() == '<' ? text.find('>') : text.npos;
        const std::string_view tag = end == text.npos ? "" : text.substr(1, end - 1);
        unsigned red = 0, green = 0, blue = 0;
        if (tag == "b" || tag == "/b")
            put(tag == "b" ? "1" : "22");
        else if (tag == "/color")
            put("39");
        else if (tag.starts_with("color=#") && std::sscanf(std::string(tag).c_str(), "color=#%2x%2x%2x", &red, &green, &blue) == 3)
            put("38;2;" + std::to_string(red) + ";" + std::to_string(green) + ";" + std::to_string(blue));
        else {
            plain += text.front();
            text.remove_prefix(1);
            continue;
        }
        text.remove_prefix(end + 1);
    }
    return plain;
}

void Log::OpenFile(const std::string& file)
{
    std::rename(file.c_str(), (file + " before").c_str());
    logFile = std::fopen(file.c_str(), "w");
    if (logFile)
        std::setvbuf(logFile, nullptr, _IOLBF, 0); // write each line immediately, so that a crash loses none
}

void Log::WriteToFile(LogKind kind, std::string text)
{
    if (logFile && std::ftell(logFile) < maxFileSize)
        Print(logFile, kind, WithoutMarkup(text, false));
}

void Log::Write(LogKind kind, std::string text, const Object* about)
{
    if (&thisThread != mainThread) {
        Frame::Post([kind, text = std::move(text)] { Write(kind, text); });
        return;
    }
    WriteToFile(kind, text);
    static const bool isTerminal = isatty(STDERR_FILENO);
    const bool isError = kind != LogKind::Log && kind != LogKind::Warning; // warnings are for developers
    if (toTerminal && (isError || !onlyErrors))
        Print(stderr, kind, WithoutMarkup(text, isTerminal));
    const LogLine line{kind, std::move(text), about ? about->id : 0};
    try {
        lines(line);
    } catch (const std::exception& error) { // not through Write, or the listener would fail again
        std::fprintf(stderr, "error: a log listener failed: %s\n", error.what());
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

    // An error that repeats every frame would bury all others, so log only its 1st, 10th, 100th … occurrence.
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
