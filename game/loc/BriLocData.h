#pragma once
#include "engine/core/Core.h"

using namespace engine;

// The data of a text that is the same in all languages.
struct BriLocTerm {
    std::string Key, SourceText, Description; // the last is a note for translators
};

// All texts in all languages. Keys are case-insensitive.
class BriLocData {
public:
    void AddLang(std::string_view langCode); // stored in lower case. Adding it again has no effect
    void SetKeyValueForLang(const std::string& key, const std::string& value, const std::string& lang, const std::string& source,
                            const std::string& description);
    const std::vector<std::string>& LangCodes() const { return m_LangCodes; }
    bool ContainsKey(std::string_view key) const;
    const BriLocTerm* Term(std::string_view key) const;

    // If the text is not translated, returns "#" and the source text. If the key is missing, returns the key and logs a warning.
    std::string GetStringValue(const std::string& lang, const std::string& key, bool debug = false) const;

private:
    struct Entry {
        BriLocTerm term;
        std::map<std::string, std::string> values; // by language
    };
    std::unordered_map<std::string, Entry> m_Entries; // by lower-case key
    std::vector<std::string> m_LangCodes;
};

// Reads the language files: one file per language, one line per text, five quoted fields separated by semicolons.
// A quote inside a field is doubled, a line break is written as \n. The fields are: where the text is used, key, source, translation, note.
struct BriLocImportExport {
    static BriLocData ImportAll(std::string_view rootPath);
    static void ImportLang(const std::string& name, std::string_view text, BriLocData& data);
    static std::vector<std::string> ParseAllValues(std::string_view line);
};
