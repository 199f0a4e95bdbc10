#include "D.h"
#include "engine/data/Resources.h"

REGISTER(DBGTags)

static double startOfLog;

const DBGTag* DBGTags::GetTag(std::string_view name) const
{
    for (const DBGTag& tag : tags)
        if (tag.tag == name)
            return &tag;
    return defaultTag.Get();
}

// In players' builds, these lines go only to the log file: the terminal shows only what players need to know.
static void Show(LogKind kind, std::string line, const Object* context = nullptr)
{
    if (D::LoggingEnabled)
        engine::Log::Write(kind, std::move(line), context);
    else
        engine::Log::WriteToFile(kind, std::move(line));
}

Ref<DBGTags> D::Tags()
{
    static Ref<DBGTags> tags;
    static bool isInitialized = false;
    if (!isInitialized) {
        isInitialized = true;
        Show(LogKind::Log, "Initializing DBG-logging");
        tags = Resources::Load<DBGTags>("DBGTags");
        startOfLog = Time::Precise();
    }
    return tags;
}

// Formats the line for its tag. Null if the tag is hidden.
static std::optional<std::string> ApplyTag(const std::string& message, std::string_view name)
{
    const Ref<DBGTags> tags = D::Tags();
    const DBGTag* tag = tags ? tags->GetTag(name) : nullptr;
    if (!tag)
        return message;
    if (!tag->show)
        return {};
    const std::string line = "<color=" + tag->GetHexColor() + "><b>[" + tag->tag + "]</b> " + message + "</color>";
    return D::PrintTime ? Format("{0:0.000} ", Time::Precise() - startOfLog) + line : line;
}

static bool IsWanted(LogKind kind) { return D::LoggingEnabled || kind != LogKind::Log; } // players' log files contain only problems

static void WriteTagged(LogKind kind, const std::string& message, std::string_view tag, const Object* context)
{
    if (!IsWanted(kind))
        return;
    if (auto line = ApplyTag(message, tag))
        Show(kind, std::move(*line), context);
}

void TaggedLogger::operator()(const std::string& message, const Object* context) const { WriteTagged(m_Kind, message, m_Tag, context); }

void TaggedFormatLogger::Write(const std::string& format, std::span<const FormatValue> values) const
{
    if (!IsWanted(m_Kind))
        return;
    if (const auto line = ApplyTag(format, m_Tag)) // add the tag first, then insert the values
        Show(m_Kind, FormatAll(*line, values));
}

void D::Log(const std::string& message, const std::string& tag, const Object* context) { WriteTagged(LogKind::Log, message, tag, context); }
void D::LogWarning(const std::string& message, const std::string& tag, const Object* context)
{
    WriteTagged(LogKind::Warning, message, tag, context);
}
void D::LogError(const std::string& message, const std::string& tag, const Object* context)
{
    WriteTagged(LogKind::Error, message, tag, context);
}
