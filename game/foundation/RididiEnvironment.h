#pragma once
#include "engine/data/Json.h"

using namespace engine;

// Values that are fixed for each build: whether it is for a host or a phone, its build number, languages and switches.
class BriBuildRuntimeEnvironment {
public:
    static BriBuildRuntimeEnvironment& Instance(); // read on first use

    // Returns the default if the key is missing, or if its value has another type (with a warning).
    template<class T>
    T GetValue(std::string_view key, T defaultValue) const
    {
        const Json* found = m_RuntimeEnvironment.Find(key);
        if (!found)
            return defaultValue;
        if (const T* value = std::get_if<T>(&found->value))
            return *value;
        WarnOfType(key, *found, Json(defaultValue));
        return defaultValue;
    }
    std::vector<std::string> GetTexts(std::string_view key) const; // a list's elements as texts

    void LoadFromResources(std::string_view path);

private:
    static void WarnOfType(std::string_view key, const Json& found, const Json& expected);

    Json m_RuntimeEnvironment = Json::Map();
};

// The values that the game uses.
struct RididiEnvironment {
    static bool IsDevelopment();
    static bool IsClient(); // a phone
    static std::string CompleteVersion();
    static int BuildNumber();
    static bool ShouldDisableAllLogging(); // true in every build for players; development builds can choose
    static bool TrophiesEnabled();
    static bool SharePlayEnabled();
    static std::string SKU(); // the market, such as "EU"
    static bool FartsEnabled();
    static std::string PrivacyService();             // web address where players decide about their data; empty: there is none
    static std::string WebPages();                   // web address of the rules and similar pages; empty: there is none
    static std::vector<std::string> BroadcastSKUs(); // ids of the titles whose hosts a phone searches for
    static std::vector<std::string> BuildFlags();
    static std::vector<std::string> GetIncludedLanguages();
};
