#include "PersistantLoadUI.h"
#include "engine/platform/Device.h"
#include "game/foundation/D.h"
#include "game/net/NetworkTypeHandler.h"
#include "game/platform/Analytics.h"
#include "RididiPluginConfigurer.h"

REGISTER(PersistantLoadUI)

void PersistantLoadUI::OnCreate()
{
    if (m_Instance && m_Instance != this)
        return Destroy(object);
    m_Instance = this;
    object->SurviveScenes();
    RididiPluginConfigurer::ConfigurePlugins();
    SendAnalyticsDataAtStart();
    UpdateLegalLines();
    D::CoreLog("Plugins configuration done!");
    if (NetworkTypeHandler::IsClient())
        ShowClientLogo();

    BRGameObject::OnCreate();
    m_CanvasGroup = object->Get<WidgetGroup>();
    for (const Ref<WidgetGroup>& logo : Logos())
        logo->alpha = 0;
    Show(NetworkTypeHandler::IsServer());
}

void PersistantLoadUI::Show(bool withSplashScreen)
{
    StopRoutines();
    object->SetActive(true);
    m_SplashScreens->SetActive(withSplashScreen);
    for (const Ref<WidgetGroup>& logo : Logos())
        logo->alpha = logo->transform().SiblingIndex() == 0;
    m_CanvasGroup->alpha = 1;
    m_LogosDone = !withSplashScreen;
    if (withSplashScreen)
        StartRoutine(ShowLogosCR());
}

Routine PersistantLoadUI::ShowLogosCR()
{
    co_await Seconds(.1f); // until the television shows a stable image
    const std::vector<Ref<WidgetGroup>> logos = Logos();
    for (const Ref<WidgetGroup>& logo : logos) {
        logo->alpha = 1;
        co_await RealSeconds(2);
        D::CoreLog("LOADUI READY!");
        if (logo != logos.back())
            logo->alpha = 0;
    }
    m_LogosDone = true;
}

Routine PersistantLoadUI::WaitUntilAllPresented()
{
    while (!m_LogosDone)
        co_await NextFrame();
}

void PersistantLoadUI::Hide()
{
    StopRoutines();
    object->SetActive(false);
}

void PersistantLoadUI::FadeOut()
{
    m_LoadingGraphics->SetActive(false);
    m_CanvasGroup->alpha = 0;
    Destroy(object);
}

void PersistantLoadUI::SendAnalyticsDataAtStart()
{
    AnalyticsHelper::SendEvent("BootStart");
    const std::vector<std::string>& locales = BriLoc::Instance().PreferredLocales();
    const std::string locale = locales.empty() ? "" : locales.front();
    const size_t dash = std::min(locale.find('-'), locale.size());
    Json::Map device{{"device_model", Device::model},
                     {"device_os", Device::system},
                     {"device_type", std::string(EnumValue(Device::kind).Name())},
                     {"device_size", Format("{0}x{1}", Device::screen.x, Device::screen.y)},
                     {"device_language", locale.substr(0, dash)}};
    const std::vector<Locale> regions = Device::PreferredLocales();
    std::string country = regions.empty() ? "" : regions.front().country;
    if (country.empty()) // the country is unknown
        country = locale.substr(std::min(dash + 1, locale.size()));
    if (!country.empty())
        device.emplace_back("device_country", country);
    AnalyticsHelper::SendEvent("DeviceProfile", std::move(device));
}

void PersistantLoadUI::UpdateLegalLines()
{
    m_FontManager->SetActive(true);
    m_FontManager->SurviveScenes();
    const bool isShort =
        RididiEnvironment::SKU() == "US" || (NetworkTypeHandler::IsClient() && BriLoc::Instance().CurrentLangCode() == "en-us");
    const std::string notice = isShort ? BriLocalized("GEN_LEGALNOTICE_SHORT") : BriLocalized("GEN_LEGALNOTICE", BriLocalized("GEN_Title"));
    for (const Ref<BriLocTextLocalizer>& line : m_LocalizedLegalLines)
        if (line) {
            line->SetText(notice);
            line->object->SetActive(true);
        }
}
