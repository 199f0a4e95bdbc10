#include "FontManager.h"
#include "BriLoc.h"
#include "game/foundation/D.h"

REGISTER(FontManager)

void FontManager::OnCreate()
{
    if (m_Instance) {
        Destroy(this);
        return;
    }
    m_Instance = this;
    PreloadFontAssets(BriLoc::Instance().CurrentLangCode());
}

void FontManager::LoadBundle(const std::string& bundlePath)
{
    if (bundlePath.empty())
        return;
    m_Bundle = Bundle::Open(bundlePath);
    if (m_Bundle)
        D::LocLog("Font Atlas bundle loaded successfully.");
    else
        D::LocError("Asset bundle load failed from path: " + bundlePath);
}

static bool IsForLanguage(const std::string& codes, const std::string& langCode)
{
    return codes.find(langCode) != std::string::npos || (!codes.empty() && langCode.find(codes) != std::string::npos);
}
static auto FindReplacement(auto& config, const std::string& langCode)
{
    return std::find_if(config.LangConfigs.begin(), config.LangConfigs.end(),
                        [&](const LanguageFontConfig& known) { return IsForLanguage(known.ForLangCodes, langCode); });
}

void FontManager::PreloadFontAssets(const std::string& langCode)
{
    LoadBundle(m_FontBundlePath);
    if (!m_Bundle)
        return;
    for (FontConfig& config : m_FontConfigs)
        if (const auto replacement = FindReplacement(config, langCode); replacement != config.LangConfigs.end()) {
            D::LocLog("Preloading font " + replacement->ReplacementFontName + " for lang " + langCode);
            Preload(config, *replacement);
        }
}

void FontManager::Preload(const FontConfig& config, LanguageFontConfig& replacement) const
{
    const std::string& name = replacement.ReplacementFontName;
    replacement.FontAsset = m_Bundle->Load<Font>(name);
    replacement.FontMaterials.clear();
    if (!replacement.FontAsset)
        return;
    for (const std::string& variation : config.MaterialVariations) {
        const std::string wanted = name + " " + variation;
        if (const auto look = m_Bundle->Load<TextLook>(wanted)) {
            replacement.FontMaterials[wanted] = look;
            D::LocLog("Loaded material " + wanted);
        } else
            D::LocError("Material '" + variation + "' not found for font " + name);
    }
}

bool FontManager::GetFontAndMaterial(const std::string& fontName, const std::string& materialName, Ref<Font>& font,
                                     Ref<TextLook>& material) const
{
    font = {};
    material = {};
    if (!m_Bundle) {
        D::LocWarning("Fonts bundle not loaded!");
        return false;
    }
    const auto config = std::find_if(m_FontConfigs.begin(), m_FontConfigs.end(),
                                     [&](const FontConfig& known) { return known.OriginalFontName == fontName; });
    if (config == m_FontConfigs.end()) {
        D::LocError("Font config not found for font: " + fontName);
        return false;
    }
    const std::string& language = BriLoc::Instance().CurrentLangCode();
    const auto replacement = FindReplacement(*config, language);
    if (replacement == config->LangConfigs.end()) {
        D::LocError("Font config not found for font: " + fontName + " and lang " + language);
        return false;
    }
    if (!replacement->FontAsset)
        return false;
    if (!materialName.empty()) {
        const auto& looks = replacement->FontMaterials;
        const std::string wanted = ReplaceAll(materialName, fontName, replacement->ReplacementFontName);
        auto found = looks.find(wanted);
        if (found == looks.end()) {
            std::string names;
            for (const auto& [name, look] : looks)
                names += (names.empty() ? "" : ", ") + name;
            D::LocError("Font material not found for font: " + fontName + " and lang " + language + " and material " + wanted);
            D::LocError("Available materials: " + names);
            if (looks.empty() || !BriLoc::Instance().Settings().AllowAnyFontMaterial)
                return false;
            found = looks.begin();
        }
        material = found->second;
    }
    font = replacement->FontAsset;
    return true;
}
