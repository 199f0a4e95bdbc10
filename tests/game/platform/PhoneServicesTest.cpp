#include "game/net/ClientPrefs.h"
#include "game/platform/Analytics.h"
#include "game/platform/AnalyticsConsent.h"
#include "game/platform/CompanionDiscovery.h"
#include "tests/engine/platform/WebServer.h"
#include "tests/game/Fixture.h"
#include "tests/game/net/Role.h"

using PhoneServicesTest = GameTest;

TEST_F(PhoneServicesTest, FoundTelevisionsAreReadFromText)
{
    using Discovery = QZ5CompanionDiscoveryManager;
    const Ref<Discovery> discovery = Discovery::Instance();
    std::string said;
    discovery->Initialize({}, [&](Discovery::InitializationResult result) { said += EnumName(result); });
    discovery->StartDiscovery([&](Discovery::NotificationType type, std::vector<Discovery::ServerInfo> servers) {
        said = EnumName(type);
        for (const auto& server : servers)
            said += " " + server.Name + "=" + server.IP;
    });
    EXPECT_EQ(said, "SUCCESS");
    EXPECT_EQ(discovery->StartDiscovery({}), Discovery::StartDiscoveryResult::FAIL_DISCOVERY_ALREADY_RUNNING);
    EXPECT_EQ(discovery->CancelDiscovery(), Discovery::CancelDiscoveryResult::SUCCESS);
    EXPECT_EQ(discovery->CancelDiscovery(), Discovery::CancelDiscoveryResult::FAIL_DISCOVERY_NOT_RUNNING);
    discovery->StartDiscovery([&](Discovery::NotificationType type, std::vector<Discovery::ServerInfo> servers) {
        said = EnumName(type);
        for (const auto& server : servers)
            said += " " + server.Name + "=" + server.IP;
    });
    discovery->CancelDiscovery();
    const std::pair<const char*, const char*> answers[] = {
        {"Error", "Error"},
        {"hosts", "Error"},
        {"Error[@val@]Sofa[@val@]10.0.0.2", "Error"},
        {"hosts[@val@]Sofa[@val@]10.0.0.2", "ServerAddress Sofa=10.0.0.2"},
        {"hosts[@val@][@val@]10.0.0.2[@val@]Den[@val@]10.0.0.3", "ServerAddress =10.0.0.2 Den=10.0.0.3"},
        {"hosts[@val@]Sofa", "ServerAddress"},
    };
    for (const auto& [answer, expected] : answers) {
        discovery->ReceiveNotification(answer);
        EXPECT_EQ(said, expected) << answer;
    }
}

// The privacy service gives various answers, and the phone's log shows how it reacts.
struct PhoneServicesConsentTest : GameTest {
    static std::string Answer(const char* status, const std::string& body)
    {
        return std::string("HTTP/1.1 ") + status + "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
    }
    ClientPrefs before = ClientPrefs::Instance();
    ~PhoneServicesConsentTest() override { ClientPrefs::Instance() = before; }

    // Runs until the check has ended.
    void Check(const WebServer& server, size_t requests)
    {
        const Role role(R"({"IS_CLIENT":true,"IS_DEVELOPMENT":true,"PRIVACY_SERVICE":")" + server.url + "\"}");
        const auto consent = New<SceneObject>("Consent")->Add<GubboClientAnalytics>();
        lines.clear();
        consent->UpdateAnalyticsSettings();
        for (int i = 0; i < 3000 && (server.requests.size() < requests || consent->routineCount > 0); ++i) {
            usleep(1000);
            Run();
        }
    }
};

TEST_F(PhoneServicesConsentTest, PhoneRegistersOnceAndRequestsPrivacySetting)
{
    ClientPrefs& prefs = ClientPrefs::Instance();
    prefs.AnalyticsCommunicationId = prefs.AnalyticsPassword = "";
    prefs.Guid = "me & you";
    WebServer server({Answer("201 Created", R"({"deviceId":"d","password":"p"})"), Answer("200 OK", R"({"AppDataPrivacy":1})"),
                      Answer("302 Found", ""), Answer("500 No", ""), Answer("200 OK", R"({"AppDataPrivacy":0})")});
    Check(server, 2);
    EXPECT_NE(server.requests[0].find("POST /games/create?deviceId=me%20%26%20you&appId="), std::string::npos) << server.requests[0];
    EXPECT_NE(server.requests[1].find("GET /games/status?returnUrl=goingbananas://"), std::string::npos);
    EXPECT_NE(server.requests[1].find("Authorization: Basic ZDpw"), std::string::npos);
    EXPECT_FALSE(QZ5Analytics::Instance()->Paused);
    EXPECT_FALSE(Logged("ZDpw"));

    Check(server, 4); // the player has not chosen yet, so the phone opens the service's page, which fails here
    EXPECT_EQ(prefs.AnalyticsPrivacySetting, MobilePermissionsHandler::NOT_SET);
    EXPECT_TRUE(Logged("Got no token, cancelling!"));
    EXPECT_TRUE(QZ5Analytics::Instance()->Paused);

    prefs.AnalyticsPrivacySetting = MobilePermissionsHandler::ALL_DATA;
    Check(server, 5);
    EXPECT_TRUE(QZ5Analytics::Instance()->Paused);
}

TEST_F(PhoneServicesConsentTest, LastPrivacySettingAppliesWithoutValidAnswer)
{
    ClientPrefs& prefs = ClientPrefs::Instance();
    prefs.AnalyticsCommunicationId = "d", prefs.AnalyticsPassword = "p";
    prefs.AnalyticsPrivacySetting = MobilePermissionsHandler::ALL_DATA_HIDE_USER_SETTINGS;
    WebServer server({Answer("200 OK", R"({"AppDataPrivacy":"all"})")});
    Check(server, 1);
    EXPECT_TRUE(Logged("Sending analytics? True"));
}

TEST_F(PhoneServicesConsentTest, UnknownPrivacySettingPausesAnalytics)
{
    ClientPrefs& prefs = ClientPrefs::Instance();
    prefs.AnalyticsCommunicationId = "d", prefs.AnalyticsPassword = "\u00e9"; // é is a single byte in the login
    prefs.AnalyticsPrivacySetting = MobilePermissionsHandler::ALL_DATA;
    WebServer server({Answer("200 OK", R"({"AppDataPrivacy":5000})")});
    Check(server, 1);
    EXPECT_NE(server.requests[0].find("Authorization: Basic ZDrp\r"), std::string::npos) << server.requests[0];
    EXPECT_TRUE(QZ5Analytics::Instance()->Paused);
    EXPECT_FALSE(Logged("Got no token"));
}
