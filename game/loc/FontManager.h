#pragma once
#include "engine/data/Resources.h"
#include "engine/ui/Font.h"
#include "game/foundation/BRMonoBehaviour.h"

// The replacement for a font in some languages.
struct LanguageFontConfig {
    std::string ForLangCodes; // full codes in one string, "ja-jp zh-cn", or a part of a code, "en"
    std::string ReplacementFontName;

    Ref<Font> FontAsset;                                // FontAsset and FontMaterials are loaded at the start
    std::map<std::string, Ref<TextLook>> FontMaterials; // by name: "Party Outline"
    RECORD(ForLangCodes, ReplacementFontName)
};
struct FontConfig {
    std::string OriginalFontName;                // as in the label's font name
    std::vector<std::string> MaterialVariations; // text looks of the font: "Outline" stands for "Party Outline"
    std::vector<LanguageFontConfig> LangConfigs;
    RECORD(OriginalFontName, MaterialVariations, LangConfigs)
};

// Knows which font a language needs. Our fonts are fallback chains with Latin and Arabic letters, so each font is its own replacement. A
// language with other letters, or with another text look, gets a row of its own.
class FontManager : public BRGameObject {
public:
    static Ref<FontManager> Instance() { return m_Instance; }

    // Finds the font and text look that replace the given ones. An empty `materialName` needs no text look. False: keep the current ones.
    bool GetFontAndMaterial(const std::string& fontName, const std::string& materialName, Ref<Font>& font, Ref<TextLook>& material) const;
    void LoadBundle(const std::string& bundlePath);
    void PreloadFontAssets(const std::string& langCode);

    void OnCreate() override;

private:
    void Preload(const FontConfig& config, LanguageFontConfig& replacement) const;

    static inline Ref<FontManager> m_Instance;

    std::vector<FontConfig> m_FontConfigs;
    std::string m_FontBundlePath;

    std::optional<Bundle> m_Bundle;

    CLASS(FontManager, BRGameObject, m_FontConfigs, m_FontBundlePath)
};
