#pragma once
#include "engine/data/Registry.h"

using namespace engine;

// What a phone stores between runs: its player's identifier, the last host, stars, props, and the choice about analytics.
class ClientPrefs {
public:
    std::vector<int32_t> UnlockedPropIds, EquippedPropIds; // EAvatarPropId
    std::vector<int32_t> WrappedPropIds;                   // unlocked, but still shown as gifts
    std::vector<int32_t> UntriedPropIds;
    std::string Guid; // the player's permanent identifier
    std::string LastServerIP = "192.168.1.";
    int32_t StarsCount = 0;
    int32_t StarsAfterUnlock = 0; // earned after everything was unlocked
    bool HasRunOnce = false;
    std::string AnalyticsCommunicationId;
    std::string AnalyticsPassword;          // kept in the phone's protected storage, not with the other fields
    int32_t AnalyticsPrivacySetting = 1000; // MobilePermissionsHandler::PrivacySetting

    static ClientPrefs& Instance(); // always the same object: ResetAll only changes its values

    void Load();
    void Save() const;
    void MakeAndSaveGUID();
    void InitUnlockedItems();
    bool AreAnalyticsDataValid() const { return !AnalyticsCommunicationId.empty() && !AnalyticsPassword.empty(); }
    void ResetUnlockedItems();
    void ResetAll(); // except the player's identifier

    RECORD(UnlockedPropIds, EquippedPropIds, WrappedPropIds, UntriedPropIds, Guid, LastServerIP, StarsCount, StarsAfterUnlock, HasRunOnce,
           AnalyticsCommunicationId, AnalyticsPrivacySetting)
};
