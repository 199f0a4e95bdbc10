#include "AnalyticsConsent.h"
#include "Analytics.h"
#include "engine/platform/Device.h"
#include "engine/platform/Digest.h"
#include "game/foundation/D.h"
#include "game/foundation/RididiEnvironment.h"
#include "game/loc/BriLoc.h"
#include "game/net/ClientPrefs.h"
#include <unicode/unistr.h>

REGISTER(MobilePermissionsHandler)
REGISTER(GubboClientAnalytics)

static constexpr const char *ANALYTICS_APP_ID = "party.goingbananas.phone", *RETURN_URL = "goingbananas://";

// Escapes text for a part of a URL. To escape a whole URL, pass the characters to keep in `kept`.
static std::string EscapeForUrl(std::string_view text, std::string_view kept = "")
{
    static constexpr char digits[] = "0123456789ABCDEF";
    std::string escaped;
    for (const unsigned char c : text)
        if (std::isalnum(c) || std::string_view("-_.~").find(c) != std::string_view::npos || kept.find(c) != kept.npos)
            escaped += c;
        else
            escaped.append({'%', digits[c >> 4], digits[c & 15]});
    return escaped;
}

// Returns the answer if it has the status `success` and is an object with these members. Never log it: it contains passwords and tokens.
static std::optional<Json> ReadConsentAnswer(const HttpResponse& answer, int success, std::initializer_list<std::string_view> members)
{
    D::NetLog("Status code: " + std::to_string(answer.status));
    if (answer.status != success)
        return {};
    std::optional<Json> read = Json::Parse(answer.body);
    if (!read || !std::holds_alternative<Json::Map>(read->value)) {
        D::CoreError("Parsing error: the response is not a JSON object");
        return {};
    }
    for (std::string_view member : members)
        if (!read->Find(member))
            return {};
    return read;
}

template<class T>
static const T* ConsentMember(const Json& answer, std::string_view member)
{
    const T* value = std::get_if<T>(&answer.Find(member)->value);
    if (!value)
        D::CoreError("Parsing error: " + std::string(member) + " has an unexpected type");
    return value;
}

std::string MobilePermissionsHandler::BaseUrl() { return RididiEnvironment::PrivacyService(); }

std::string MobilePermissionsHandler::GetHttpBasicAuth(const std::string& username, const std::string& password)
{
    const icu::UnicodeString text = icu::UnicodeString::fromUTF8(username + ":" + password);
    std::string latin; // one byte per character, as this login method requires
    for (int32_t i = 0; i < text.length(); ++i)
        latin += text[i] < 256 ? static_cast<char>(text[i]) : '?';
    return "Basic " + Digest::Base64(latin);
}

Routine MobilePermissionsHandler::CreatePermissionsCR(std::string langCode, std::string countryCode, std::string deviceId,
                                                      std::string appId)
{
    m_LatestCreateResponse = {};
    const HttpCall call = Send({.method = "POST",
                                .url = BaseUrl() + "/create?deviceId=" + EscapeForUrl(deviceId) + "&appId=" + EscapeForUrl(appId) +
                                       "&countryCode=" + EscapeForUrl(countryCode) + "&language=" + EscapeForUrl(langCode)});
    co_await call;
    const std::optional<Json> answer = ReadConsentAnswer(call.Response(), 201, {"deviceId", "password"});
    if (!answer)
        co_return;
    const auto *id = ConsentMember<std::string>(*answer, "deviceId"), *password = ConsentMember<std::string>(*answer, "password");
    if (id && password)
        m_LatestCreateResponse = {true, *password, *id};
}

Routine MobilePermissionsHandler::GetPrivacyStatusCR(std::string deviceId, std::string password, std::string returnURL)
{
    const HttpCall call = Send({.url = BaseUrl() + "/status?returnUrl=" + EscapeForUrl(returnURL, ":/"),
                                .headers = {"Authorization: " + GetHttpBasicAuth(deviceId, password)}});
    co_await call;
    if (call.Response().status == 302) // the player has not chosen yet
        m_LatestSetting = NOT_SET;
    if (const std::optional<Json> answer = ReadConsentAnswer(call.Response(), 200, {"AppDataPrivacy"}))
        if (const auto* setting = ConsentMember<int64_t>(*answer, "AppDataPrivacy"))
            m_LatestSetting = std::in_range<int32_t>(*setting) ? static_cast<int32_t>(*setting) : DONT_SEND;
}

Routine MobilePermissionsHandler::GetPreferenceTokenCR(std::string deviceId, std::string password)
{
    m_LatestToken.clear();
    const HttpCall call =
        Send({.method = "POST", .url = BaseUrl() + "/token", .headers = {"Authorization: " + GetHttpBasicAuth(deviceId, password)}});
    co_await call;
    if (const std::optional<Json> answer = ReadConsentAnswer(call.Response(), 201, {"token"}))
        if (const auto* token = ConsentMember<std::string>(*answer, "token"))
            m_LatestToken = *token;
}

void MobilePermissionsHandler::RedirectToSetPreference(const std::string& token, const std::string& returnURL) const
{
    Device::OpenPage(BaseUrl() + "/show?token=" + EscapeForUrl(token) + "&returnUrl=" + EscapeForUrl(returnURL));
}

void GubboClientAnalytics::OnCreate()
{
    BRGameObject::OnCreate();
    m_AnalyticsPermissionsHandler = object->Add<MobilePermissionsHandler>();
}

void GubboClientAnalytics::UpdateAnalyticsSettings()
{
    m_AnalyticsPrivacySettingsCR.Stop();
    if (!MobilePermissionsHandler::BaseUrl().empty())
        m_AnalyticsPrivacySettingsCR = StartRoutine(CheckAnalyticsSettingsCR());
}

void GubboClientAnalytics::RedirectToPrivacySettings()
{
    m_AnalyticsAlreadyTriedToRedirect = true;
    m_AnalyticsPrivacyRedirectionCR.Stop();
    m_AnalyticsPrivacyRedirectionCR = StartRoutine(RedirectToPrivacySettingsCR());
}

Routine GubboClientAnalytics::RegisterCR()
{
    const std::vector<std::string>& locales = BriLoc::Instance().PreferredLocales();
    const std::string locale = locales.empty() ? "" : UpperCase(locales.front());
    const size_t mark = std::min(locale.find('-'), locale.size());
    std::string language = locale.substr(0, mark), country = locale.substr(std::min(mark + 1, locale.size()));
    language = language.empty() ? "EN" : language == "NB" ? "NO" : language;
    co_await m_AnalyticsPermissionsHandler->CreatePermissionsCR(language, country.empty() ? "GB" : country, ClientPrefs::Instance().Guid,
                                                                ANALYTICS_APP_ID);
    const MobilePermissionsHandler::CreateResponse& response = m_AnalyticsPermissionsHandler->LatestCreateResponse();
    if (!response.IsValid) {
        D::NetError("Invalid analytics response!");
        co_return;
    }
    ClientPrefs::Instance().AnalyticsCommunicationId = response.DeviceId;
    ClientPrefs::Instance().AnalyticsPassword = response.Password;
    ClientPrefs::Instance().Save();
}

Routine GubboClientAnalytics::CheckAnalyticsSettingsCR()
{
    if (!ClientPrefs::Instance().AreAnalyticsDataValid())
        co_await RegisterCR();
    if (!ClientPrefs::Instance().AreAnalyticsDataValid())
        co_return;
    co_await m_AnalyticsPermissionsHandler->GetPrivacyStatusCR(ClientPrefs::Instance().AnalyticsCommunicationId,
                                                               ClientPrefs::Instance().AnalyticsPassword, RETURN_URL);
    ClientPrefs& prefs = ClientPrefs::Instance();
    if (const int32_t latest = m_AnalyticsPermissionsHandler->LatestPrivacySetting();
        latest != MobilePermissionsHandler::UNKNOWN && latest != prefs.AnalyticsPrivacySetting) {
        prefs.AnalyticsPrivacySetting = latest;
        prefs.Save();
    }
    const int32_t setting = prefs.AnalyticsPrivacySetting;
    const bool maySend = setting == MobilePermissionsHandler::ALL_DATA || setting == MobilePermissionsHandler::ALL_DATA_HIDE_USER_SETTINGS;
    D::NetError(Format("Sending analytics? {0}", maySend));
    QZ5Analytics::Instance()->Paused = !maySend;
    if (setting == MobilePermissionsHandler::NOT_SET && !m_AnalyticsAlreadyTriedToRedirect)
        RedirectToPrivacySettings();
}

Routine GubboClientAnalytics::RedirectToPrivacySettingsCR()
{
    const ClientPrefs& prefs = ClientPrefs::Instance();
    co_await m_AnalyticsPermissionsHandler->GetPreferenceTokenCR(prefs.AnalyticsCommunicationId, prefs.AnalyticsPassword);
    if (m_AnalyticsPermissionsHandler->LatestToken().empty())
        D::NetError("Got no token, cancelling!");
    else
        m_AnalyticsPermissionsHandler->RedirectToSetPreference(m_AnalyticsPermissionsHandler->LatestToken(), RETURN_URL);
}
