#pragma once
#include "Callback.h"

namespace engine {
enum class LogKind { Error, Assert, Warning, Log, Exception }; // the debug console stores these numbers

struct LogLine {
    LogKind kind;
    std::string text;
    uint64_t about = 0; // the object that it speaks of, or 0
};

struct Log {
    // From any thread; lines of other threads come out on the main thread.
    static void Write(LogKind kind, std::string text, const Object* about = nullptr);
    static void Note(LogKind kind, std::string text); // only into the file
    static void KeepIn(const std::string& file);      // from now on every line; what was there becomes "… before"
    static Delegate<const LogLine&> lines;
    static inline bool toTerminal = true;
    static inline bool onlyTroubles = false; // the terminal is a player's
};

// What `<b>` and `<color=#5BB8FF>` mean in a terminal, or nothing of them.
std::string WithoutMarkup(std::string_view text, bool forTerminal);

// Writes "Class.Hook on 'object': what happened", with the object's place in its file. What repeats is written the 1st, 10th, 100th … time.
void ReportError(const Object* who, const char* hook, const char* what);

// The boundary: every call into game code goes through it. A failed callback ends here, the game goes on.
template<class F>
bool Guard(const Object* who, const char* hook, F&& call)
{
    try {
        call();
        return true;
    } catch (const std::exception& error) {
        ReportError(who, hook, error.what());
    } catch (...) {
        ReportError(who, hook, "unknown error");
    }
    return false;
}
}
