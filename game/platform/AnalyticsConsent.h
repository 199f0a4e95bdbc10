#pragma once
#include "engine/platform/Http.h"
#include "game/foundation/BRMonoBehaviour.h"

// Asks the privacy service which data the player allows the game to send. The service's address is a build value.
class MobilePermissionsHandler : public Component {
public:
    enum PrivacySetting { DONT_SEND, ALL_DATA, ALL_DATA_HIDE_USER_SETTINGS, UNKNOWN = 1000, NOT_SET }; // these numbers are saved and sent
    struct CreateResponse {
        bool IsValid = false;
        std::string Password, DeviceId;
    };

    static std::string BaseUrl(); // empty: there is no service
    static std::string GetHttpBasicAuth(const std::string& username, const std::string& password);

    int32_t LatestPrivacySetting() const { return m_LatestSetting; }
    const CreateResponse& LatestCreateResponse() const { return m_LatestCreateResponse; }
    const std::string& LatestToken() const { return m_LatestToken; }

    // Each routine ends when its response has been read.
    Routine CreatePermissionsCR(std::string langCode, std::string countryCode, std::string deviceId, std::string appId);
    Routine GetPrivacyStatusCR(std::string deviceId, std::string password, std::string returnURL);
    Routine GetPreferenceTokenCR(std::string deviceId, std::string password);
    void RedirectToSetPreference(const std::string& token, const std::string& returnURL) const;

private:
    int32_t m_LatestSetting = UNKNOWN;
    CreateResponse m_LatestCreateResponse;
    std::string m_LatestToken;

    CLASS(MobilePermissionsHandler, Component)
};

// Allows analytics only if the player has agreed, and opens the page where the player decides.
class GubboClientAnalytics : public BRGameObject {
public:
    void UpdateAnalyticsSettings(); // asks the privacy service again
    void RedirectToPrivacySettings();

    void OnCreate() override;

private:
    Routine CheckAnalyticsSettingsCR();
    Routine RegisterCR();
    Routine RedirectToPrivacySettingsCR();

    Ref<MobilePermissionsHandler> m_AnalyticsPermissionsHandler;
    RoutineHandle m_AnalyticsPrivacySettingsCR, m_AnalyticsPrivacyRedirectionCR;
    bool m_AnalyticsAlreadyTriedToRedirect = false; // redirects by itself only once per run

    CLASS(GubboClientAnalytics, BRGameObject)
};
