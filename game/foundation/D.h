#pragma once
#include "engine/data/Registry.h"

using namespace engine;

// A category of log lines.
struct DBGTag {
    std::string tag;
    bool show = true; // false drops all its lines, errors too
    Color color;
    std::string colorHex; // "#RRGGBB"; overrides `color` if set

    std::string GetHexColor() const { return colorHex.empty() ? "#" + color.ToHex() : colorHex; }

    RECORD(tag, show, color, colorHex)
};

// The categories, their colours and which are shown.
class DBGTags : public Asset {
public:
    std::vector<DBGTag> tags;
    Shared<DBGTag> defaultTag; // for names that are not in the list

    const DBGTag* GetTag(std::string_view name) const;

    CLASS(DBGTags, Asset, tags, defaultTag)
};

// Writes lines of one category and level: "12.345 <color=#…><b>[Network]</b> text</color>".
class TaggedLogger {
public:
    constexpr TaggedLogger(const char* tag, LogKind kind) : m_Tag(tag), m_Kind(kind) {}
    void operator()(const std::string& message, const Object* context = nullptr) const;

private:
    const char* m_Tag;
    LogKind m_Kind;
};

// Like TaggedLogger, but takes a format string and its values.
class TaggedFormatLogger {
public:
    constexpr TaggedFormatLogger(const char* tag, LogKind kind) : m_Tag(tag), m_Kind(kind) {}
    template<class... Values>
    void operator()(const std::string& format, const Values&... values) const
    {
        const std::array<FormatValue, sizeof...(Values)> all{FormatValue(values)...};
        Write(format, all);
    }

private:
    void Write(const std::string& format, std::span<const FormatValue> values) const;

    const char* m_Tag;
    LogKind m_Kind;
};

// The game's log: D::NetWarning("…"), D::GameLogFormat("{0} points", points).
struct D {
    static inline bool LoggingEnabled = true;
    static inline bool PrintTime = true;

#define LOGGERS(Prefix, tag)                                                                                                               \
    static constexpr TaggedLogger Prefix##Log{tag, LogKind::Log}, Prefix##Warning{tag, LogKind::Warning},                                  \
        Prefix##Error{tag, LogKind::Error};                                                                                                \
    static constexpr TaggedFormatLogger Prefix##LogFormat{tag, LogKind::Log}, Prefix##WarningFormat{tag, LogKind::Warning},                \
        Prefix##ErrorFormat{tag, LogKind::Error};

    LOGGERS(Net, "Network")
    LOGGERS(Game, "Game")
    LOGGERS(Core, "Core")
    LOGGERS(Audio, "Audio")
    LOGGERS(Loc, "Localization")
    LOGGERS(UI, "UI")
    LOGGERS(Profile, "Profile")
#undef LOGGERS

    // For tags that are only known at run time.
    static void Log(const std::string& message, const std::string& tag, const Object* context = nullptr);
    static void LogWarning(const std::string& message, const std::string& tag, const Object* context = nullptr);
    static void LogError(const std::string& message, const std::string& tag, const Object* context = nullptr);

    static Ref<DBGTags> Tags(); // null: lines are written without tag and colour
};
