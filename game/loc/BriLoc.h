#pragma once
#include "BriLocData.h"
#include "engine/data/Resources.h"
#include "engine/render/Texture.h"
#include "game/foundation/BREvents.h"
#include "game/foundation/ETheme.h"

struct LanguageChangedEvent : BRBaseEvent {
    std::string From, To;
};

struct FallbackLanguage {
    std::string ISOCode, FallbackISOCode; // "nb", "no": a player who prefers "nb" gets "no" if "nb" does not exist
    RECORD(ISOCode, FallbackISOCode)
};
struct BriLocReplacementCultureCode {
    std::string OriginalCode, ReplacementCode; // full codes: "en-us"
    RECORD(OriginalCode, ReplacementCode)
};

// How the texts of a language are shown.
struct BriLocLanguageConfig {
    std::string Code;
    bool IsRightToLeft = false;
    float OverrideLetterSpacing = -1; // negative: each text keeps its own spacing
    bool IsArabic = false;
    bool TMPInvertGeometrySorting = false; // flips Label::firstOnTop: which of two overlapping letters is on top
    std::string ReplacementCultureCode;    // filled in when the language is chosen

    const std::string& CultureCode() const { return ReplacementCultureCode.empty() ? Code : ReplacementCultureCode; }
    float PreferredLetterSpacing(float original) const { return OverrideLetterSpacing >= 0 ? OverrideLetterSpacing : original; }

    RECORD(Code, IsRightToLeft, OverrideLetterSpacing, IsArabic, TMPInvertGeometrySorting)
};

class BriLocSettings : public Asset {
public:
    bool AutoInitBriloc = true;
    bool SupportsRuntimeLanguageChange = true;
    std::string GlobalFallbackLanguage = "en-gb";
    std::vector<FallbackLanguage> FallbackLanguages;
    std::vector<std::string> SupportedLanguages; // empty: all available languages
    std::vector<BriLocLanguageConfig> LanguageConfigs;
    std::vector<BriLocReplacementCultureCode> ReplacementCultureCodes{{"no-no", "nb-no"}, {"ar-ar", "ar-sa"}};
    std::vector<BriLocReplacementCultureCode> FallbackAudioLangCodes{{"es-mx", "es-es"}, {"pt-br", "pt-pt"}, {"en-us", "en-gb"}};
    std::vector<BriLocReplacementCultureCode> FallbackSubtitlesLangCodes;
    bool ArabicUseTashkil = false, ArabicCombineTashkil = false;
    bool AllowAnyFontMaterial = false;
    // DebugMode marks found and missing texts. LongTextDebugMode triples every text, to test whether it fits.
    bool DebugMode = false, LongTextDebugMode = false;
    bool DebugSetCultureByLang = false; // also make the language's culture the default of the whole program
    std::string DebugForceLanguageCode;

    BriLocLanguageConfig GetConfigForLanguage(const std::string& code) const;

    CLASS(BriLocSettings, Asset, AutoInitBriloc, SupportsRuntimeLanguageChange, GlobalFallbackLanguage, FallbackLanguages,
          SupportedLanguages, LanguageConfigs, ReplacementCultureCodes, FallbackAudioLangCodes, FallbackSubtitlesLangCodes,
          ArabicUseTashkil, ArabicCombineTashkil, AllowAnyFontMaterial, DebugMode, LongTextDebugMode, DebugSetCultureByLang,
          DebugForceLanguageCode)
};

// The game's current language and its texts. One instance for the whole run.
class BriLoc : public Component {
public:
    static BriLoc& Instance(); // made on first use

    void InitIfNot();
    void InitWithSettings(Ref<BriLocSettings> settings); // reads all texts and chooses the language

    const BriLocSettings& Settings() const { return *m_Settings; }
    const std::vector<std::string>& PreferredLocales() const { return m_PreferredLocales; }
    const BriLocLanguageConfig& CurrentLanguageConfig() const { return m_Config; }
    const BriLocData& Data() const { return *m_Data; }
    bool CanChangeLanguageRuntime() const { return m_Settings->SupportsRuntimeLanguageChange; }
    const std::string& CurrentLangCode() const { return m_CurrentLangCode; }
    void SetCurrentLangCode(const std::string& code); // raises LanguageChangedEvent

    std::string GetLocalizedString(const std::string& key);
    std::string GetLocalizedUpperString(const std::string& key); // follows the upper-case rules of the language
    template<class... Values>
    std::string GetLocalizedStringFormat(const std::string& key, const Values&... values) // fills in {0}, {1} …; throws if they do not fit
    {
        return Lengthened(Format(Translate(key), values...));
    }

    void LoadAssetBundles(const std::string& path); // images that contain words
    Ref<Texture> GetLocalizedTexture(const std::string& key);
    Ref<Sprite> GetLocalizedSprite(const std::string& key);

    void OnCreate() override { InitIfNot(); }

private:
    std::string ChooseLanguage(const std::vector<std::string>& available) const;
    void UseLanguage(const std::string& code);
    void LoadImages(const std::string& code);
    bool LoadImagesOf(const std::string& code);
    std::string Translate(const std::string& key);
    std::string Lengthened(const std::string& text) const;

    static inline Ref<BriLoc> m_Instance;

    Ref<BriLocSettings> m_Settings;
    std::optional<BriLocData> m_Data;
    std::string m_CurrentLangCode;
    BriLocLanguageConfig m_Config;
    std::vector<std::string> m_PreferredLocales;
    std::string m_ImagePath;
    std::optional<Bundle> m_Images;
};

// Translates a key such as "GEN_TITLE".
inline std::string BriLocalized(const std::string& key) { return BriLoc::Instance().GetLocalizedString(key); }
template<class First, class... Values>
std::string BriLocalized(const std::string& key, const First& first, const Values&... values)
{
    return BriLoc::Instance().GetLocalizedStringFormat(key, first, values...);
}
inline std::string BriLocalizedUpper(const std::string& key) { return BriLoc::Instance().GetLocalizedUpperString(key); }
// Translates a key in which "Dummy" stands for the theme's name.
template<class... Values>
std::string BriThemeLocalized(const std::string& key, ETheme theme, const Values&... values)
{
    return BriLocalized(EThemeExtensions::ReplaceDummyToTheme(theme, key), values...);
}

struct BriLocale {
    static std::vector<std::string> GetPreferredLangCodes(); // of the machine's settings, in lower case: "en-gb"
};
