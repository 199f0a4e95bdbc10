#pragma once
#include "BriLoc.h"
#include "engine/ui/Controls.h"
#include "game/foundation/BRMonoBehaviour.h"

// Components that show an element in the player's language and update it when the language changes.

// Shows the translation of a key on the label of the same object. Without a key of its own, the label's initial text is the key.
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

    bool ShouldLocalizeText = true; // false: the given text is shown as it is, not used as a key

    const std::string& Text() const { return m_LastText; } // the key
    void SetText(const std::string& text);
    Ref<Label> TMPText() const;
    void SetMaxFontSize(); // restores the label's initial maximum size
    void UpdateText(const std::string& text, bool forceFontChange);
    void UpdateFont();

    void OnCreate() override;

private:
    void OnLanguageChanged(const LanguageChangedEvent&) { UpdateText(m_LastText, true); }

    std::string m_LastText;
    bool m_ShouldFormatText = true; // apply the language's direction, letter forms and spacing
    std::vector<OverrideSizeForLang> m_OverrideSizes;
    bool hasTextAlignmentOverride = false; // false: the text is centred
    TextAlignment m_textAlignmentOverride;

    mutable Ref<Label> m_Label;
    std::optional<std::string> m_OrigFontName; // saved with its text look before the first font change
    std::string m_OrigFontMatName;
    std::optional<float> m_MaxSizeAtStart; // empty until OnCreate
    float m_DefaultCharacterSpacing = 0;
    bool m_GeometrySortingAtStart = false; // the label's initial `firstOnTop`

    CLASS(BriLocTextLocalizer, BRGameObject, ShouldLocalizeText, m_LastText, m_ShouldFormatText, m_OverrideSizes, hasTextAlignmentOverride,
          m_textAlignmentOverride)
};

// Shows what a player types, in the language's font and direction. The text is never used as a key.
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

// For an image that contains words: shows its version in the player's language.
class BriLocImageLocalizer : public BRGameObject {
public:
    void UpdateImage();

    void OnCreate() override;

private:
    void OnLanguageChanged(const LanguageChangedEvent&) { UpdateImage(); }

    std::string m_ImageNameInBundle; // empty: the name of the image's initial sprite

    Ref<Image> m_Image;

    CLASS(BriLocImageLocalizer, BRGameObject, m_ImageNameInBundle)
};

// In right-to-left languages, moves its element to the other side and flips its arrow, so that "back" and "next" follow the reading
// direction. A row or grid layout on the same object then starts on the right.
class PlaceInReadingOrder : public BRGameObject {
public:
    void OnPlaced(); // call it after setting a new position, which is taken as that for left-to-right languages

    void OnCreate() override;

private:
    void OnLanguageChanged(const LanguageChangedEvent&) { UpdatePlace(); }
    void UpdatePlace();

    Ref<SceneObject> m_Arrow;
    bool m_IsMirrored = false; // registered as a field, so that a copy is not mirrored again

    CLASS(PlaceInReadingOrder, BRGameObject, m_Arrow, m_IsMirrored)
};

// Shows the object for the current language, or the fallback object.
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

// Fills in the placeholders of a text once and passes the result to the localizer on the same object.
class UIParametrizedTranslation : public BRGameObject {
public:
    void OnFirstFrame() override;

private:
    std::string m_BaseLocalizationKey = "GEN_GAMEMODE_PLAYTIME";
    std::vector<std::string> m_Parameters;

    CLASS(UIParametrizedTranslation, BRGameObject, m_BaseLocalizationKey, m_Parameters)
};

// A label whose initial text is a pattern, such as "{0}:{1}", that Format fills in.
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

// For a label that shows Arabic in every language.
class PE_Tobren_Arabify : public BRGameObject {
public:
    void OnFirstFrame() override;

    CLASS(PE_Tobren_Arabify, BRGameObject)
};
