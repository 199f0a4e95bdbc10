#include "game/loc/BriLoc.h"
#include "../Fixture.h"
#include "engine/data/Track.h"
#include <filesystem>
#include <fstream>
#include <set>

using BriLocTest = GameTest;

TEST_F(BriLocTest, TranslationImportReadsFieldsAndReportsInvalidLines)
{
    BriLocData data;
    data.AddLang("de-DE");
    BriLocImportExport::ImportLang("de-de",
                                   "\"menu\";\"MENU_PLAY\";\"Play\";\"Spielen\";\"a button\"\r\n\n"
                                   "  \"menu\";\"QUOTE\";\"Say \"\"hi\"\"; now\";\"Sag \"\"hallo\"\"; jetzt\\nhier\";\"\"  \n"
                                   "\"menu\";\"SHORT\";\"only four\";\"fields\"\n"
                                   "\"menu\";\"EMPTY\";\"Source\";\"\";\"\"\n"
                                   "\"menu\";\"menu_play\";\"Play\";\"Los\";\"again\"\n",
                                   data);
    EXPECT_EQ(data.GetStringValue("de-de", "Menu_Play"), "Los"); // the later line wins, in any letter case
    EXPECT_EQ(data.GetStringValue("de-de", "QUOTE"), "Sag \"hallo\"; jetzt\nhier");
    EXPECT_EQ(data.GetStringValue("de-de", "EMPTY"), "#Source");
    EXPECT_EQ(data.GetStringValue("de-de", "SHORT", true), "#SHORT");
    EXPECT_EQ(data.GetStringValue("de-de", "QUOTE", true)[0], '*');
    EXPECT_TRUE(Logged("Parse failed on line: \"menu\";\"SHORT\""));
    EXPECT_TRUE(Logged("No definitions for key SHORT"));
    BriLocImportExport::ImportLang("fr-FR", "\"menu\";\"A\";\"B\";\"C\";\"\"", data);
    EXPECT_TRUE(Logged("Undefined language fr-FR"));
}

// If two lines have the same key, the later one wins, so editing the earlier one would have no effect.
TEST_F(BriLocTest, TextKeysAreUniqueInEachFile)
{
    for (const auto& file : std::filesystem::directory_iterator("content/texts/BriLoc")) {
        std::set<std::string> keys;
        std::ifstream lines(file.path());
        for (std::string line; std::getline(lines, line);) {
            const size_t begin = line.find("\";\"");
            if (begin == std::string::npos)
                continue;
            const std::string key = line.substr(begin + 3, line.find("\";\"", begin + 3) - begin - 3);
            EXPECT_TRUE(keys.insert(key).second) << key << " exists twice in " << file.path();
        }
        EXPECT_FALSE(keys.empty()) << file.path();
    }
}

// Each line contains the English text that it translates. If this differs from today's English text, the translation is outdated.
TEST_F(BriLocTest, TranslationsBelongToCurrentEnglishTexts)
{
    std::map<std::string, std::string> english;
    std::vector<std::string> languages = BriLoc::Instance().Data().LangCodes();
    languages.insert(languages.begin(), "en-gb"); // English is the reference
    for (const std::string& language : languages) {
        std::ifstream lines("content/texts/BriLoc/" + language + ".txt");
        for (std::string line; std::getline(lines, line);)
            if (const std::vector<std::string> fields = BriLocImportExport::ParseAllValues(line); fields.size() == 5)
                EXPECT_EQ(fields[2], english.try_emplace(fields[1], fields[2]).first->second)
                    << fields[1] << " in " << language << " translates an older English text";
    }
    EXPECT_FALSE(english.empty());
}

TEST_F(BriLocTest, NearestLanguageIsChosen)
{
    struct Case {
        const char *locale, *fallbacks, *supported, *expected;
    };
    for (const Case& c : {Case{"de_DE", "", "", "de-de"},
                          {"pt_BR", "", "", "pt-pt"},
                          {"en_AU", "", "en-us en-gb", "en-us"},
                          {"no_NO", "no>nb", "", "nb-no"},
                          {"de_DE", "", "en-gb fr-fr", "en-gb"},
                          {"ja_JP", "", "", "en-gb"},
                          {"C", "", "", "en-gb"}}) {
        setenv("LANG", (std::string(c.locale) + ".UTF-8").c_str(), 1);
        unsetenv("LANGUAGE");
        auto settings = New<BriLocSettings>();
        if (*c.fallbacks)
            settings->FallbackLanguages = {{"no", "nb"}};
        for (std::string_view word : SplitWords(c.supported))
            settings->SupportedLanguages.emplace_back(word);
        BriLoc::Instance().InitWithSettings(settings);
        EXPECT_EQ(BriLoc::Instance().CurrentLangCode(), c.expected) << c.locale;
        EXPECT_NE(BriLocalized("GEN_Title"), "GEN_Title");
        Destroy(settings);
    }
}

TEST_F(BriLocTest, LanguageCanChangeWhileGameRuns)
{
    std::string change;
    const Callback<void(const LanguageChangedEvent&)> listener = [&](const LanguageChangedEvent& event) {
        change += event.From + ">" + event.To;
    };
    BREvents::AddListener<LanguageChangedEvent>(listener);
    auto settings = New<BriLocSettings>();
    settings->DebugForceLanguageCode = "en-gb";
    BriLoc& loc = BriLoc::Instance();
    loc.InitWithSettings(settings);
    loc.SetCurrentLangCode("en-gb"); // already selected
    loc.SetCurrentLangCode("de-de");
    EXPECT_EQ(change, "en-gb>de-de");
    EXPECT_EQ(BriLocalized("GEN_Title"), "Alles Banane");
    EXPECT_EQ(BriLocalized("LOADINGSCREEN_THEME_GAME_CONCAT", "Piraten", "Entendiebe"), "Entendiebe - Piraten");
    settings->SupportsRuntimeLanguageChange = false;
    loc.SetCurrentLangCode("en-gb");
    EXPECT_EQ(loc.CurrentLangCode(), "de-de");
    BREvents::RemoveListener<LanguageChangedEvent>(listener);
}
