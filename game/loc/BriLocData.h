#pragma once
#include "engine/core/Core.h"

using namespace engine;

// What is known of a text whatever the language.
struct BriLocTerm {
    std::string Key, SourceText, Description; // the last is a note for translators
};

// All texts in all languages. Keys are found in any letter case.
class BriLocData {
public:
    void AddLang(std::string_view langCode); // in lower case, once
    void SetKeyValueForLang(const std::string& key, const std::string& value, const std::string& lang, const std::string& source,
                            const std::string& description);
    const std::vector<std::string>& LangCodes() const { return m_LangCodes; }
    bool ContainsKey(std::string_view key) const;
    const BriLocTerm* Term(std::string_view key) const;

    // A text that is not translated comes back as "#" and its source, a missing one as its key, with a warning.
    std::string GetStringValue(const std::string& lang, const std::string& key, bool debug = false) const;

private:
    struct Entry {
        BriLocTerm term;
        std::map<std::string, std::string> values; // by language
    };
    std::unordered_map<std::string, Entry> m_Entries; // by lower-case key
    std::vector<std::string> m_LangCodes;
};

// Reads the language files: one a language, a line a text, five fields in quotes with ; between them.
// A quote inside is doubled, a line break is \n. The fields: kind of place, key, source, translation, note.
struct BriLocImportExport {
    static BriLocData ImportAll(std::string_view rootPath);
    static void ImportLang(const std::string& name, std::string_view text, BriLocData& data);
    static std::vector<std::string> ParseAllValues(std::string_view line);
};
