#pragma once
#include "engine/data/Registry.h"

using namespace engine;

// What a phone remembers between runs: who its player is, the last host, stars, props, and the choice about analytics.
class ClientPrefs {
public:
    std::vector<int32_t> UnlockedPropIds, EquippedPropIds; // EAvatarPropId
    std::vector<int32_t> WrappedPropIds;                   // unlocked, but still shown as gifts
    std::vector<int32_t> UntriedPropIds;
    std::string Guid; // the player, for good
    std::string LastServerIP = "192.168.1.";
    int32_t StarsCount = 0;
    int32_t StarsAfterUnlock = 0; // earned since there is nothing left to unlock
    bool HasRunOnce = false;
    std::string AnalyticsCommunicationId;
    std::string AnalyticsPassword; // in the phone's protected storage, never in the text
    int32_t AnalyticsPrivacySetting = 1000;

    static ClientPrefs& Instance(); // ResetAll replaces it: ask each time

    void Load();
    void Save() const;
    void MakeAndSaveGUID();
    void InitUnlockedItems();
    bool AreAnalyticsDataValid() const { return !AnalyticsCommunicationId.empty() && !AnalyticsPassword.empty(); }
    void ResetUnlockedItems();
    void ResetAll(); // but not who the player is

    RECORD(UnlockedPropIds, EquippedPropIds, WrappedPropIds, UntriedPropIds, Guid, LastServerIP, StarsCount, StarsAfterUnlock, HasRunOnce,
           AnalyticsCommunicationId, AnalyticsPrivacySetting)
};
