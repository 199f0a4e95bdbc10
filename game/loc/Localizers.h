#pragma once
#include "BriLoc.h"
#include "engine/ui/Controls.h"
#include "game/foundation/BRMonoBehaviour.h"

// Components that make an element speak the player's language, and follow when that changes.

// Shows the text of a key on the label beside it. Without a key of its own the label's words are the key.
class BriLocTextLocalizer : public BRGameObject {
public:
    struct OverrideSizeForLang {
        std::string Lang; // "de-de"
        float Size = 0;
        RECORD(Lang, Size)
    };
    struct TextAlignment {
        Align horizontal = Align::Center, vertical = Align::Center;
        RECORD(horizontal, vertical)
    };

    bool ShouldLocalizeText = true; // false: what it gets is no key but the text itself

    const std::string& Text() const { return m_LastText; } // the key
    void SetText(const std::string& text);
    Ref<Label> TMPText() const;
    void SetMaxFontSize(); // back to what it was at the start
    void UpdateText(const std::string& text, bool forceFontChange);
    void UpdateFont();

    void OnCreate() override;

private:
    void OnLanguageChanged(const LanguageChangedEvent&) { UpdateText(m_LastText, true); }

    std::string m_LastText;
    bool m_ShouldFormatText = true; // the language's direction and spacing
    std::vector<OverrideSizeForLang> m_OverrideSizes;
    bool hasTextAlignmentOverride = false; // otherwise its text is centred
    TextAlignment m_textAlignmentOverride;

    mutable Ref<Label> m_Label;
    std::optional<std::string> m_OrigFontName; // noted at the first change of font, with its look
    std::string m_OrigFontMatName;
    std::optional<float> m_MaxSizeAtStart; // none before it is created
    float m_DefaultCharacterSpacing = 0;
    bool m_GeometrySortingAtStart = false; // whether its last letter lay below

    CLASS(BriLocTextLocalizer, BRGameObject, ShouldLocalizeText, m_LastText, m_ShouldFormatText, m_OverrideSizes, hasTextAlignmentOverride,
          m_textAlignmentOverride)
};

// What a player writes, in the language's font and direction. It is never a key.
class BriLocInputFieldLocalizer : public BRGameObject {
public:
    Ref<Label> TMPText() const { return m_Field->label; }
    void UpdateText(bool forceFontChange);
    void UpdateFont();

    void OnCreate() override;

private:
    void OnValueChanged(const std::string&);
    void OnLanguageChanged(const LanguageChangedEvent&) { UpdateText(true); }
    Routine UpdateAtFrameEndCR();

    bool m_ShouldFormatText = false;

    Ref<InputField> m_Field;
    std::optional<std::string> m_OrigFontName;
    std::string m_OrigFontMatName;
    float m_DefaultCharacterSpacing = 0;

    CLASS(BriLocInputFieldLocalizer, BRGameObject, m_ShouldFormatText)
};

// A picture with words on it.
class BriLocImageLocalizer : public BRGameObject {
public:
    void UpdateImage();

    void OnCreate() override;

private:
    void OnLanguageChanged(const LanguageChangedEvent&) { UpdateImage(); }

    std::string m_ImageNameInBundle; // empty: called like the image's first picture

    Ref<Image> m_Image;

    CLASS(BriLocImageLocalizer, BRGameObject, m_ImageNameInBundle)
};

// Lies on the other side, and points the other way, where people read from right to left: back is where they come from, next where they go.
// What a row or grid beside it arranges begins on the right there.
class PlaceInReadingOrder : public BRGameObject {
public:
    void OnPlaced(); // anew, as for reading from left to right

    void OnCreate() override;

private:
    void OnLanguageChanged(const LanguageChangedEvent&) { UpdatePlace(); }
    void UpdatePlace();

    Ref<SceneObject> m_Arrow;
    bool m_IsMirrored = false; // copies know it, too

    CLASS(PlaceInReadingOrder, BRGameObject, m_Arrow, m_IsMirrored)
};

// Shows the object that is meant for the language, or the one for all others.
class BriObjectSwitcher : public BRGameObject {
public:
    struct LangToObject {
        std::string CultureCode; // "de-de"
        Ref<SceneObject> Object;
        RECORD(CultureCode, Object)
    };
    void SwitchObjects();

    void OnCreate() override;

private:
    void OnLanguageChanged(const LanguageChangedEvent&) { SwitchObjects(); }

    Ref<SceneObject> m_FallbackObject;
    std::vector<LangToObject> m_LangsToObjects;

    CLASS(BriObjectSwitcher, BRGameObject, m_FallbackObject, m_LangsToObjects)
};

// Fills the places of a text once, and hands it to the localizer beside it.
class UIParametrizedTranslation : public BRGameObject {
public:
    void OnFirstFrame() override;

private:
    std::string m_BaseLocalizationKey = "GEN_GAMEMODE_PLAYTIME";
    std::vector<std::string> m_Parameters;

    CLASS(UIParametrizedTranslation, BRGameObject, m_BaseLocalizationKey, m_Parameters)
};

// A label whose words are a pattern, "{0}:{1}", until something is filled in.
class FormattedText : public PlainLabel {
public:
    template<class... Values>
    void Format(const Values&... values)
    {
        const std::array<FormatValue, sizeof...(Values)> all{FormatValue(values)...};
        Fill(all);
    }

private:
    void Fill(std::span<const FormatValue> values);

    std::optional<std::string> m_textFormat;

    CLASS(FormattedText, PlainLabel)
};

// A label with Arabic on it whatever the language is.
class PE_Tobren_Arabify : public BRGameObject {
public:
    void OnFirstFrame() override;

    CLASS(PE_Tobren_Arabify, BRGameObject)
};
