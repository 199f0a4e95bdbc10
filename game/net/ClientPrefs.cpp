#include "ClientPrefs.h"
#include "engine/platform/Preferences.h"
#include "game/foundation/RididiEnvironment.h"
#include "game/session/StoredRecord.h"

static constexpr const char* storedName = "ClientPrefs";

ClientPrefs& ClientPrefs::Instance()
{
    static ClientPrefs instance = [] {
        ClientPrefs loaded;
        loaded.Load();
        return loaded;
    }();
    return instance;
}

void ClientPrefs::Load()
{
    LoadRecord(storedName, *this);
    AnalyticsPassword = Secrets::Get("AnalyticsPassword");
    // Earlier versions stored the password in the preferences' text. Move it to the secrets; saving removes it from the text.
    const std::optional<Json> stored = Json::Parse(Preferences::Get(storedName));
    const Json* password = stored ? stored->Find("AnalyticsPassword") : nullptr;
    if (const auto* text = password ? std::get_if<std::string>(&password->value) : nullptr; text && !text->empty()) {
        AnalyticsPassword = *text;
        if (Secrets::Set("AnalyticsPassword", *text))
            Save();
    }
    StarsCount = std::max(StarsCount, 0);
    StarsAfterUnlock = std::max(StarsAfterUnlock, 0);
    static constexpr int32_t unknown = 1000, settings[] = {0, 1, 2, unknown, 1001};
    if (std::find(std::begin(settings), std::end(settings), AnalyticsPrivacySetting) == std::end(settings))
        AnalyticsPrivacySetting = unknown;
    if (Guid.size() > 64) // hosts refuse longer ones
        Guid.clear();

    if (RididiEnvironment::IsClient())
        MakeAndSaveGUID();
    else
        Guid = Random::NewGuid();
    InitUnlockedItems();
}

void ClientPrefs::Save() const
{
    if (Secrets::Get("AnalyticsPassword") != AnalyticsPassword)
        Secrets::Set("AnalyticsPassword", AnalyticsPassword);
    SaveRecord(storedName, *this);
}

void ClientPrefs::MakeAndSaveGUID()
{
    if (!Guid.empty())
        return;
    Guid = Random::NewGuid();
    Save();
}

void ClientPrefs::InitUnlockedItems()
{
    if (UnlockedPropIds.empty())
        UnlockedPropIds = {19, 20, 21}; // bare head, body and feet
}

void ClientPrefs::ResetUnlockedItems()
{
    WrappedPropIds.clear();
    EquippedPropIds.clear();
    UnlockedPropIds.clear();
    StarsCount = 0;
    InitUnlockedItems();
    Save();
}

void ClientPrefs::ResetAll()
{
    ClientPrefs fresh;
    fresh.Guid = Guid;
    Instance() = std::move(fresh);
    Instance().Save();
    Instance().Load();
}
