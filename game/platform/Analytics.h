#pragma once
#include "engine/data/Json.h"
#include "engine/platform/Http.h"
#include "game/foundation/BREvents.h"

// Where analytics data is sent. If any of the four is missing, analytics is off for this run.
struct AnalyticsSetup {
    std::string ID, URL, APIKey, Secret;

    static AnalyticsSetup FromDictionary(const Json::Map& values);
    bool IsValid() const { return !ID.empty() && !URL.empty() && !APIKey.empty() && !Secret.empty(); }
};

// Signs a batch of events and sends it.
class AnalyticsRequestHelper {
public:
    explicit AnalyticsRequestHelper(AnalyticsSetup setup) : m_Setup(std::move(setup)) {}

    HttpCall DoAsyncHttpRequest(const std::string& dataText, Callback<void(const HttpResponse&)> responseCallback) const;
    std::string ComputeAuthorization(const std::string& dataText) const;

private:
    AnalyticsSetup m_Setup;
};

// Collects events and sends them together every ten seconds of game time. The game starts it paused; only the player's consent resumes it.
class QZ5Analytics : public Component {
public:
    static Ref<QZ5Analytics> Instance(); // made on first use

    bool Paused = false;

    void Initialize(const AnalyticsSetup& setup, bool sendErrorsAndExceptions, bool debugMode);
    void SetHeader(const std::string& key, Json value); // added to every later event
    void RemoveHeader(const std::string& key);
    void SendEvent(const std::string& messageType, Json::Map data = {});
    void SendBatch();

private:
    static constexpr size_t MAX_PAUSED_BUFFER = 50;

    Routine UploadCR();
    void OnLogLine(const LogLine& line);
    void TrimEvents();

    std::optional<AnalyticsRequestHelper> m_Helper; // empty until Initialize
    Json::Map m_Headers;
    std::vector<std::string> m_Events; // each as one JSON string
    bool m_DebugMode = false;

    CLASS(QZ5Analytics, Component)
};

// What the game calls: AnalyticsHelper::SendEvent("GameStart", {{"mode", "Party"}}).
struct AnalyticsHelper {
    static void SendEvent(const std::string& name, Json::Map data = {});
    static void CreateNewLevelID();
    static int64_t ClientTimestamp() { return Time::Utc(); }
    static int ClientTimezone(); // minutes from UTC
};
