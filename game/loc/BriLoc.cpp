#include "BriLoc.h"
#include "engine/platform/Device.h"
#include "engine/ui/Font.h"
#include "game/foundation/D.h"
#include <unicode/locid.h>
#include <unicode/unistr.h>

REGISTER(BriLocSettings)

std::vector<std::string> BriLocale::GetPreferredLangCodes()
{
    std::vector<std::string> codes;
    std::string all;
    for (const Locale& locale : Device::PreferredLocales())
        if (!locale.language.empty())
            codes.push_back(LowerCase(locale.language.substr(0, 2) + "-" + locale.country));
    if (codes.empty())
        codes.push_back("en-gb");
    for (const std::string& code : codes)
        all += (all.empty() ? "" : ";") + code;
    D::LocLog("System languages: " + all);
    return codes;
}

BriLocLanguageConfig BriLocSettings::GetConfigForLanguage(const std::string& code) const
{
    BriLocLanguageConfig config;
    for (const BriLocLanguageConfig& known : LanguageConfigs)
        if (known.Code == code) {
            config = known;
            break;
        }
    config.Code = code;
    for (const BriLocReplacementCultureCode& replacement : ReplacementCultureCodes)
        if (replacement.OriginalCode == code) {
            config.ReplacementCultureCode = replacement.ReplacementCode;
            break;
        }
    return config;
}

BriLoc& BriLoc::Instance()
{
    if (!m_Instance) {
        const Ref<SceneObject> holder = New<SceneObject>("BriLoc");
        holder->SurviveScenes();
        m_Instance = holder->Add<BriLoc>();
    }
    return *m_Instance;
}

void BriLoc::InitIfNot()
{
    if (m_Data)
        return;
    m_Settings = Resources::Load<BriLocSettings>("BriLocSettings");
    if (!m_Settings)
        throw Error("the language settings are missing: content/settings/BriLocSettings.yaml");
    if (m_Settings->AutoInitBriloc)
        InitWithSettings(m_Settings);
    else
        D::LocLog("Not initializing BriLoc yet as AutoInitBriloc is false");
}

static void LogCodes(const char* title, const std::vector<std::string>& codes)
{
    D::LocLog(title);
    for (size_t i = 0; i < codes.size(); ++i)
        D::LocLog("#" + std::to_string(i) + ": " + codes[i]);
}

void BriLoc::InitWithSettings(Ref<BriLocSettings> settings)
{
    m_Settings = settings;
    m_Data = BriLocImportExport::ImportAll("BriLoc");
    std::vector<std::string> available = m_Data->LangCodes();
    if (!settings->SupportedLanguages.empty()) {
        LogCodes("Included Languages:", settings->SupportedLanguages);
        available = settings->SupportedLanguages;
        std::erase_if(available, [&](const std::string& code) { return !Contains(m_Data->LangCodes(), code); });
    }
    LogCodes("Available Languages:", available);
    m_PreferredLocales = BriLocale::GetPreferredLangCodes();
    LogCodes("Preferred Languages:", m_PreferredLocales);
    if (!settings->DebugForceLanguageCode.empty()) {
        D::LocWarning("Inserting debug language as preferred!");
        m_PreferredLocales.insert(m_PreferredLocales.begin(), settings->DebugForceLanguageCode);
    }
    UseLanguage(ChooseLanguage(available));
    D::LocLog("Selected language: " + m_CurrentLangCode);
}

// Returns the most preferred language that is available: an exact match, its alternative code, or the variant of another country.
std::string BriLoc::ChooseLanguage(const std::vector<std::string>& available) const
{
    for (const std::string& wanted : m_PreferredLocales) {
        if (Contains(available, wanted)) {
            D::LocLog("Picking exact match: " + wanted);
            return wanted;
        }
        const size_t dash = std::min(wanted.find('-'), wanted.size());
        std::string language = wanted.substr(0, dash);
        for (const FallbackLanguage& fallback : m_Settings->FallbackLanguages)
            if (fallback.ISOCode == language) {
                language = fallback.FallbackISOCode;
                break;
            }
        if (const std::string other = language + wanted.substr(dash); Contains(available, other)) {
            D::LocLog("Picking fallback exact match: " + other);
            return other;
        }
        for (const std::string& code : available)
            if (code.substr(0, code.find('-')) == language) {
                D::LocLog("Picking closest from general preference: " + code);
                return code;
            }
    }
    return m_Settings->GlobalFallbackLanguage;
}

void BriLoc::UseLanguage(const std::string& code)
{
    m_CurrentLangCode = code;
    m_Config = m_Settings->GetConfigForLanguage(code);
    Fonts::language = m_Config.CultureCode().substr(0, 2);
    const icu::Locale culture = icu::Locale::createCanonical(m_Config.CultureCode().c_str());
    if (!*culture.getISO3Language())
        D::LocError("Cannot instantiate culture with code: '" + m_Config.CultureCode() + "': unknown language");
    else if (UErrorCode error = U_ZERO_ERROR; m_Settings->DebugSetCultureByLang)
        icu::Locale::setDefault(culture, error);
}

void BriLoc::SetCurrentLangCode(const std::string& code)
{
    if (!m_Settings->SupportsRuntimeLanguageChange) {
        D::LocError("Runtime language change is disabled in BriLoc settings!");
        return;
    }
    if (code == m_CurrentLangCode)
        return;
    LoadImages(code);
    LanguageChangedEvent event;
    event.From = m_CurrentLangCode;
    event.To = code;
    UseLanguage(code);
    D::LocLog("Language changed to " + code);
    BREvents::Raise(event);
}

std::string BriLoc::Translate(const std::string& key)
{
    if (!m_Data) { // called too early: return the key itself
        D::LocWarning("No definitions for key " + key);
        return key;
    }
    return m_Data->GetStringValue(m_CurrentLangCode, key, m_Settings->DebugMode);
}

std::string BriLoc::Lengthened(const std::string& text) const
{
    return m_Settings && m_Settings->LongTextDebugMode ? text + " " + text + " " + text : text;
}

std::string BriLoc::GetLocalizedString(const std::string& key) { return Lengthened(Translate(key)); }

std::string BriLoc::GetLocalizedUpperString(const std::string& key)
{
    std::string upper;
    icu::UnicodeString::fromUTF8(Translate(key)).toUpper(icu::Locale::createCanonical(m_Config.CultureCode().c_str())).toUTF8String(upper);
    return Lengthened(upper);
}

void BriLoc::LoadAssetBundles(const std::string& path)
{
    m_ImagePath = path;
    LoadImages(m_CurrentLangCode);
}

void BriLoc::LoadImages(const std::string& code)
{
    m_Images.reset();
    if (!LoadImagesOf(code) && !m_Settings->GlobalFallbackLanguage.empty())
        LoadImagesOf(m_Settings->GlobalFallbackLanguage);
}

bool BriLoc::LoadImagesOf(const std::string& code)
{
    if (m_ImagePath.empty()) {
        D::LocError("Trying to load localized image asset bundles, but the asset bundle path is undefined.");
        return false;
    }
    const std::string path = m_ImagePath + "_" + code;
    m_Images = Bundle::Open(path);
    if (m_Images)
        D::LocLog("Asset bundle loaded: " + path);
    else
        D::LocError("Asset bundle load failed: " + path);
    return m_Images.has_value();
}

Ref<Texture> BriLoc::GetLocalizedTexture(const std::string& key)
{
    if (!m_Images) {
        D::CoreWarning("No asset bundle loaded for localized images.");
        return {};
    }
    const Ref<Texture> texture = m_Images->Load<Texture>(key);
    D::LocLog("Localized texture for " + key + " = " + (texture ? texture->name : "NULL"));
    return texture;
}

Ref<Sprite> BriLoc::GetLocalizedSprite(const std::string& key)
{
    const Ref<Texture> texture = GetLocalizedTexture(key);
    if (!texture)
        return {};
    const Ref<Sprite> sprite = New<Sprite>();
    sprite->texture = texture;
    return sprite;
}
