#pragma once
#include "engine/data/Json.h"

using namespace engine;

// Values that are fixed when an installation is made: whether it is a host or a phone, its build number, languages, switches.
class BriBuildRuntimeEnvironment {
public:
    static BriBuildRuntimeEnvironment& Instance(); // read on first use

    // The default when there is none, and with a warning when it is of another kind.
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

// What the game asks of them.
struct RididiEnvironment {
    static bool IsDevelopment();
    static bool IsClient(); // a phone
    static std::string CompleteVersion();
    static int BuildNumber();
    static bool ShouldDisableAllLogging(); // always, unless this is a development build
    static bool TrophiesEnabled();
    static bool SharePlayEnabled();
    static std::string SKU(); // the market
    static bool FartsEnabled();
    static std::string PrivacyService();             // its address, where players decide about their data; empty: there is none
    static std::string WebPages();                   // of the rules and the like, likewise
    static std::vector<std::string> BroadcastSKUs(); // titles that phones look for
    static std::vector<std::string> BuildFlags();
    static std::vector<std::string> GetIncludedLanguages();
};
