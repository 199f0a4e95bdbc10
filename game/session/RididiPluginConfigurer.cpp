#include "RididiPluginConfigurer.h"
#include "engine/render/Display.h"
#include "game/foundation/D.h"
#include "game/loc/BriLoc.h"
#include "game/net/NetworkTypeHandler.h"

static void InitBriLoc()
{
    const Ref<BriLocSettings> settings = Copy(Resources::Load<BriLocSettings>("BriLocSettings"));
    settings->SupportedLanguages = RididiEnvironment::GetIncludedLanguages();
    if (const std::string market = RididiEnvironment::SKU(); market == "US" || market == "EU3")
        settings->GlobalFallbackLanguage = "en-us";
    BriLoc::Instance().InitWithSettings(settings);
    BriLoc::Instance().LoadAssetBundles("Bundles/LocalizedImages");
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
    // missing: QZ5Support.DisableMusicPlayer, TrophyManager.Initialize, QZ5Support.ProhibitAllSharing
    if (RididiEnvironment::IsClient())
        Display::frameRate = 30;
    // missing: QZ5Analytics.Initialize
    // missing: MechanicsTweakables.AirJumpSoundEffect
}

const std::string& RididiPluginConfigurer::SessionID()
{
    static const std::string id = Random::NewGuid();
    return id;
}

std::string RididiPluginConfigurer::GetPlatform() { return NetworkTypeHandler::IsServer() ? "QZ5" : "Other"; }
