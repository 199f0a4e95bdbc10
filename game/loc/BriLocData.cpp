#include "BriLocData.h"
#include "engine/data/Resources.h"
#include "game/foundation/D.h"

void BriLocData::AddLang(std::string_view langCode)
{
    const std::string code = LowerCase(langCode);
    if (!Contains(m_LangCodes, code))
        m_LangCodes.push_back(code);
}

void BriLocData::SetKeyValueForLang(const std::string& key, const std::string& value, const std::string& lang, const std::string& source,
                                    const std::string& description)
{
    if (!Contains(m_LangCodes, lang)) {
        D::LocError("Undefined language " + lang);
        return;
    }
    Entry& entry = m_Entries[LowerCase(key)];
    entry.values[lang] = value;
    entry.term = {key, source, description};
}

const BriLocTerm* BriLocData::Term(std::string_view key) const
{
    const auto found = m_Entries.find(LowerCase(key));
    return found != m_Entries.end() ? &found->second.term : nullptr;
}
bool BriLocData::ContainsKey(std::string_view key) const { return Term(key) != nullptr; }

std::string BriLocData::GetStringValue(const std::string& lang, const std::string& key, bool debug) const
{
    if (key.empty())
        return "";
    const auto entry = m_Entries.find(LowerCase(key));
    if (entry == m_Entries.end()) {
        D::LocWarning("No definitions for key " + key);
        return debug ? "#" + key : key;
    }
    const auto value = entry->second.values.find(lang);
    if (value == entry->second.values.end()) {
        D::LocWarning("No value for key " + key + " for lang code " + lang);
        return debug ? "#" + key : key;
    }
    const std::string text = ReplaceAll(value->second, "\\n", "\n");
    if (text.empty())
        return "#" + entry->second.term.SourceText;
    return debug ? "*" + text : text;
}

// A field ends at the first ";" after an unpaired quote.
static size_t FindTerm(std::string_view line, size_t start)
{
    bool isAfterQuote = false;
    for (size_t i = start; i < line.size(); ++i)
        if (line[i] == '"')
            isAfterQuote = !isAfterQuote;
        else if (isAfterQuote && line[i] == ';')
            return i;
    return line.size();
}

std::vector<std::string> BriLocImportExport::ParseAllValues(std::string_view line)
{
    std::vector<std::string> values;
    for (size_t at = 1; at < line.size();) {
        const size_t end = FindTerm(line, at);
        std::string value(line.substr(at, end - at - 1));
        for (size_t quote = 0; (quote = value.find("\"\"", quote)) != value.npos; ++quote)
            value.erase(quote, 1);
        values.push_back(std::move(value));
        at = end + 2;
    }
    return values;
}

void BriLocImportExport::ImportLang(const std::string& name, std::string_view text, BriLocData& data)
{
    D::LocLog("Importing: " + name);
    while (!text.empty()) {
        const size_t end = std::min(text.find_first_of("\r\n"), text.size());
        std::string_view line = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
        const size_t start = line.find_first_not_of(" \t");
        if (start == line.npos)
            continue;
        line = line.substr(start, line.find_last_not_of(" \t") - start + 1);
        const std::vector<std::string> fields = ParseAllValues(line);
        if (fields.size() < 5)
            D::LocError("Parse failed on line: " + std::string(line));
        else if (fields[1].empty())
            D::LocWarning("Key is empty: " + fields[1] + " : " + fields[3]);
        else
            data.SetKeyValueForLang(fields[1], fields[3], name, fields[2], fields[4]);
    }
}

BriLocData BriLocImportExport::ImportAll(std::string_view rootPath)
{
    BriLocData data;
    for (const Ref<TextFile>& file : Resources::LoadAll<TextFile>(rootPath)) {
        const std::string name = file->name.substr(file->name.rfind('/') + 1);
        data.AddLang(name);
        ImportLang(name, file->text, data);
    }
    return data;
}
