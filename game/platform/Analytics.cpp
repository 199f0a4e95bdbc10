#include "Analytics.h"
#include "engine/platform/Device.h"
#include "engine/platform/Digest.h"
#include "game/foundation/D.h"

REGISTER(QZ5Analytics)

static Json* FindMember(Json::Map& map, std::string_view key)
{
    for (auto& [name, value] : map)
        if (name == key)
            return &value;
    return nullptr;
}
static void SetMember(Json::Map& map, const std::string& key, Json value)
{
    if (Json* found = FindMember(map, key))
        *found = std::move(value);
    else
        map.emplace_back(key, std::move(value));
}

AnalyticsSetup AnalyticsSetup::FromDictionary(const Json::Map& values)
{
    AnalyticsSetup setup;
    for (const auto& [key, field] : {std::pair{"ID", &setup.ID}, {"URL", &setup.URL}, {"APIKey", &setup.APIKey}, {"Secret", &setup.Secret}})
        for (const auto& [name, value] : values)
            if (const auto* text = std::get_if<std::string>(&value.value); text && name == key)
                *field = *text;
    return setup;
}

std::string AnalyticsRequestHelper::ComputeAuthorization(const std::string& dataText) const
{
    return Digest::HmacSha1(m_Setup.Secret,
                            "POST\n" + Digest::Md5(dataText) + "\napplication/json\nv1.0\n/games/" + m_Setup.ID + "/telemetry");
}

HttpCall AnalyticsRequestHelper::DoAsyncHttpRequest(const std::string& dataText, Callback<void(const HttpResponse&)> responseCallback) const
{
    D::NetLog("About to send async HttpRequest \nurl: " + m_Setup.URL + "\nData: " + dataText);
    return Send({.method = "POST",
                 .url = m_Setup.URL,
                 .headers = {"Content-Type: application/json", "X-ZQN-SCHEMA-ID: v1.0",
                             "Authorization: " + m_Setup.APIKey + ":" + ComputeAuthorization(dataText)},
                 .body = dataText},
                std::move(responseCallback));
}

Ref<QZ5Analytics> QZ5Analytics::Instance()
{
    static Ref<QZ5Analytics> instance;
    if (!instance && !Frame::IsClosing()) {
        const Ref<SceneObject> holder = New<SceneObject>("QZ5Analytics");
        holder->SurviveScenes();
        instance = holder->Add<QZ5Analytics>();
    }
    return instance;
}

void QZ5Analytics::Initialize(const AnalyticsSetup& setup, bool sendErrorsAndExceptions, bool debugMode)
{
    m_Helper.emplace(setup);
    m_DebugMode = debugMode;
    if (sendErrorsAndExceptions)
        Log::lines.Add(this, &QZ5Analytics::OnLogLine);
    StartRoutine(UploadCR());
}

void QZ5Analytics::OnLogLine(const LogLine& line)
{
    if (line.kind == LogKind::Error)
        SendEvent("Error", {{"error_message", line.text}});
    else if (line.kind == LogKind::Exception)
        SendEvent("Exception", {{"error_message", line.text}, {"stack", ""}});
}

void QZ5Analytics::SetHeader(const std::string& key, Json value) { SetMember(m_Headers, key, std::move(value)); }
void QZ5Analytics::RemoveHeader(const std::string& key)
{
    std::erase_if(m_Headers, [&](const auto& member) { return member.first == key; });
}

void QZ5Analytics::SendEvent(const std::string& messageType, Json::Map data)
{
    if (messageType.empty()) {
        D::CoreWarning("No message type!");
        return;
    }
    SetMember(data, "event_type", messageType);
    m_Events.push_back(Json(Json::Map{{"header", m_Headers}, {"data", std::move(data)}}).Text());
    if (!m_Helper) // nothing sends the events before Initialize, so limit their number
        TrimEvents();
}

void QZ5Analytics::TrimEvents()
{
    if (m_Events.size() > MAX_PAUSED_BUFFER)
        m_Events.erase(m_Events.begin(), m_Events.end() - MAX_PAUSED_BUFFER);
}

Routine QZ5Analytics::UploadCR()
{
    for (;;) {
        co_await Seconds(10);
        SendBatch();
    }
}

void QZ5Analytics::SendBatch()
{
    if (m_Events.empty())
        return;
    if (!m_Helper) {
        D::CoreError("QZ5Analytics is not yet initialized! Cleaning send buffer.");
        m_Events.clear();
        return;
    }
    if (Paused) {
        TrimEvents();
        D::CoreLog("QZ5Analytics is paused, trimming to max 50 events in the buffer.");
        return;
    }
    std::string batch = "{\"count\": " + std::to_string(m_Events.size()) + ", \"events\":[";
    for (size_t i = 0; i < m_Events.size(); ++i)
        batch += (i ? "," : "") + m_Events[i];
    batch += "]}";
    m_Events.clear();
    D::CoreLog("Send batch events. JSON = " + batch);
    if (m_DebugMode) {
        D::CoreLog("Analytics not sending anything - we're in debug mode");
        return;
    }
    m_Helper->DoAsyncHttpRequest(batch, [batch](const HttpResponse& answer) { // failed requests are not repeated
        const auto orNull = [](const std::string& text) { return text.empty() ? std::string("NULL") : text; };
        D::CoreLog("[Analytics] Processed Http request to send:\n\n" + batch + "\n\nStatus code : " + std::to_string(answer.status) +
                   ". Reason Phrase : " + orNull(answer.reason) + ". Original Response : " + orNull(answer.body) +
                   ". Exception : " + orNull(answer.error));
    });
}

void AnalyticsHelper::SendEvent(const std::string& name, Json::Map data)
{
    static int eventIndex = 1;
    const Ref<QZ5Analytics> analytics = QZ5Analytics::Instance();
    if (!analytics) // the program is shutting down
        return;
    analytics->SetHeader("client_timestamp", ClientTimestamp());
    analytics->SetHeader("serial_number", eventIndex++);
    analytics->SendEvent(name, std::move(data));
}

void AnalyticsHelper::CreateNewLevelID() { QZ5Analytics::Instance()->SetHeader("level_id", Random::NewGuid()); }
int AnalyticsHelper::ClientTimezone() { return Device::UtcOffset(); }
