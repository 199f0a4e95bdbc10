#include "RididiPluginConfigurer.h"
#include "engine/data/Files.h"
#include "engine/render/Display.h"
#include "game/foundation/D.h"
#include "game/loc/BriLoc.h"
#include "game/net/ClientPrefs.h"
#include "game/net/NetworkTypeHandler.h"
#include "game/platform/Analytics.h"
#include "game/platform/TrophyManager.h"
#include "TarvoxenSettings.h"

static void InitBriLoc()
{
    const Ref<BriLocSettings> settings = Copy(Resources::Load<BriLocSettings>("BriLocSettings"));
    settings->SupportedLanguages = RididiEnvironment::GetIncludedLanguages();
    if (const std::string market = RididiEnvironment::SKU(); market == "US" || market == "EU3")
        settings->GlobalFallbackLanguage = "en-us";
    BriLoc::Instance().InitWithSettings(settings);
    BriLoc::Instance().LoadAssetBundles("Bundles/LocalizedImages");
}

// Paused until the player's consent is known.
static void InitAnalytics()
{
    const BriBuildRuntimeEnvironment& build = BriBuildRuntimeEnvironment::Instance();
    const auto setup = AnalyticsSetup::FromDictionary(build.GetValue("BR_QZ5ANALYTICS_INFO", Json::Map()));
    if (!setup.IsValid())
        return;
    const Ref<QZ5Analytics> analytics = QZ5Analytics::Instance();
    analytics->Initialize(setup, false, build.GetValue("BR_QZ5ANALYTICS_DEBUG_MODE", false));
    analytics->SetHeader("session_id", RididiPluginConfigurer::SessionID());
    analytics->SetHeader("environment", RididiEnvironment::IsDevelopment() ? "dev" : "prod");
    analytics->SetHeader("analytics_version", 7);
    analytics->SetHeader("platform", RididiPluginConfigurer::GetPlatform());
    analytics->SetHeader("build", RididiEnvironment::CompleteVersion());
    analytics->SetHeader("lang", BriLoc::Instance().CurrentLangCode());
    analytics->SetHeader("title_id", "NON_QZ5_TITLE_ID");
    analytics->Paused = true;
    analytics->SetHeader("client_timezone", AnalyticsHelper::ClientTimezone());
    analytics->SetHeader("user_id", RididiEnvironment::IsClient() ? ClientPrefs::Instance().Guid : "0");
}

void RididiPluginConfigurer::ConfigurePlugins()
{
    static bool wasDone = false;
    if (std::exchange(wasDone, true))
        return;
    if (RididiEnvironment::ShouldDisableAllLogging()) {
        D::CoreLog("Disabling all logging!");
        D::LoggingEnabled = false;
    }
    InitBriLoc();
    if (NetworkTypeHandler::IsServer()) {
        Files::reloadsSettings = RididiEnvironment::IsDevelopment(); // developers can edit files, restart the level and see the result
        QZ5Support::DisableMusicPlayer();
        if (RididiEnvironment::TrophiesEnabled())
            TrophyManager::Instance().Initialize();
        if (!RididiEnvironment::SharePlayEnabled())
            QZ5Support::ProhibitAllSharing();
    }
    if (RididiEnvironment::IsClient())
        Display::frameRate = 30;
    InitAnalytics();
    TarvoxenSettings::MechanicsTweakables()->ChooseAirJump(RididiEnvironment::FartsEnabled());
}

const std::string& RididiPluginConfigurer::SessionID()
{
    static const std::string id = Random::NewGuid();
    return id;
}

std::string RididiPluginConfigurer::GetPlatform() { return NetworkTypeHandler::IsServer() ? "QZ5" : "Other"; }

std::string RididiPluginConfigurer::GetNetworkErrorMessage() { return BriLocalized("GEN_QZ5NET_ERROR"); }
