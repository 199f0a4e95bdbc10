#pragma once
#include "Callback.h"

namespace engine {
enum class LogKind { Error, Assert, Warning, Log, Exception }; // the debug console stores these numbers

struct LogLine {
    LogKind kind;
    std::string text;
    uint64_t about = 0; // id of the object that the line is about, or 0
};

struct Log {
    // Callable from any thread; the main thread writes the lines of other threads.
    static void Write(LogKind kind, std::string text, const Object* about = nullptr);
    static void WriteToFile(LogKind kind, std::string text); // writes only to the log file
    static void OpenFile(const std::string& file); // from now on, writes every line to `file`; renames an old one to "<file> before"
    static Delegate<const LogLine&> lines;
    static inline bool toTerminal = true;
    static inline bool onlyErrors = false; // print only errors to the terminal, for players
};

// Replaces `<b>` and `<color=#5BB8FF>` by terminal codes, or removes them when `forTerminal` is false.
std::string WithoutMarkup(std::string_view text, bool forTerminal);

// Logs "Class.Hook on 'object': what happened", with the file and line that define the object.
// A repeated error is logged the 1st, 10th, 100th … time.
void ReportError(const Object* who, const char* hook, const char* what);

// The callback boundary: the engine calls game code only through this function. It logs exceptions, so that the game goes on.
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
