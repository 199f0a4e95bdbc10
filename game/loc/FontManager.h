#pragma once
#include "engine/data/Resources.h"
#include "engine/ui/Font.h"
#include "game/foundation/BRMonoBehaviour.h"

// What takes a font's place in some languages.
struct LanguageFontConfig {
    std::string ForLangCodes; // "ja-jp zh-cn", all in one text, or a part of them: "en"
    std::string ReplacementFontName;

    Ref<Font> FontAsset;                                // this and the next are loaded at the start
    std::map<std::string, Ref<TextLook>> FontMaterials; // "Party Outline"
    RECORD(ForLangCodes, ReplacementFontName)
};
struct FontConfig {
    std::string OriginalFontName;                // as labels name it
    std::vector<std::string> MaterialVariations; // "Outline": its text looks, called like the font and this
    std::vector<LanguageFontConfig> LangConfigs;
    RECORD(OriginalFontName, MaterialVariations, LangConfigs)
};

// Knows which font a language needs. Our fonts are chains that hold Latin and Arabic letters, so each stands for itself; a language that
// has other letters, or wants another look, gets a row of its own.
class FontManager : public BRGameObject {
public:
    static Ref<FontManager> Instance() { return m_Instance; }

    // The font and text look to use in place of these; a label without a look needs none. False: keep what there is.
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
