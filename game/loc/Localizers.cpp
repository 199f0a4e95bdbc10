#include "Localizers.h"
#include "ArabicSupportExtension.h"
#include "engine/ui/Layout.h"
#include "FontManager.h"
#include "game/foundation/D.h"

REGISTER(BriLocTextLocalizer)
REGISTER(BriLocInputFieldLocalizer)
REGISTER(BriLocImageLocalizer)
REGISTER(BriObjectSwitcher)
REGISTER(UIParametrizedTranslation)
REGISTER(FormattedText)
REGISTER(PE_Tobren_Arabify)
REGISTER(PlaceInReadingOrder)

template<class Localizer>
static void FollowLanguage(Localizer* localizer, void (Localizer::*handler)(const LanguageChangedEvent&))
{
    if (BriLoc::Instance().CanChangeLanguageRuntime())
        BREvents::AddListener(localizer, handler);
}

// Applies the language's writing direction, letter forms and spacing.
static void FormatFor(const BriLocLanguageConfig& language, Label& label, float defaultSpacing)
{
    const BriLocSettings& settings = BriLoc::Instance().Settings();
    if (language.IsArabic)
        label.SetVisualText(ArabicSupportExtension::FixWithRichSupport(label.LogicalText(), settings.ArabicUseTashkil, false,
                                                                       label.richText, settings.ArabicCombineTashkil));
    label.rightToLeft = language.IsRightToLeft;
    label.characterSpacing = language.PreferredLetterSpacing(defaultSpacing);
}

// Replaces the label's font if the language needs another one. Returns false if there is no FontManager.
static bool ReplaceFont(Label& label, std::optional<std::string>& originalFont, std::string& originalLook)
{
    if (!originalFont) {
        originalFont = (label.font ? label.font : Fonts::Default())->name;
        originalLook = label.look ? label.look->name : "";
    }
    const Ref<FontManager> fonts = FontManager::Instance();
    if (!fonts) {
        D::LocWarning("FontManager.Instance does not exists - cannot change font for: " + label.object->name);
        return false;
    }
    Ref<Font> font;
    Ref<TextLook> look;
    if (fonts->GetFontAndMaterial(*originalFont, originalLook, font, look)) {
        label.font = font;
        label.look = look;
    }
    return true;
}

// Text

void BriLocTextLocalizer::OnCreate()
{
    BRGameObject::OnCreate();
    Label& label = *TMPText();
    const TextAlignment alignment = hasTextAlignmentOverride ? m_textAlignmentOverride : TextAlignment();
    label.horizontal = alignment.horizontal;
    label.vertical = alignment.vertical;
    if (m_LastText.empty())
        m_LastText = label.Text();
    m_MaxSizeAtStart = label.maxSize;
    m_DefaultCharacterSpacing = label.characterSpacing;
    m_GeometrySortingAtStart = label.firstOnTop;
    UpdateText(m_LastText, true);
    FollowLanguage(this, &BriLocTextLocalizer::OnLanguageChanged);
}

Ref<Label> BriLocTextLocalizer::TMPText() const
{
    if (!m_Label)
        m_Label = object->Get<Label>();
    return m_Label;
}

void BriLocTextLocalizer::SetText(const std::string& text)
{
    if (m_MaxSizeAtStart && text != m_LastText) // before OnCreate, only store the text: OnCreate shows it
        UpdateText(text, false);
    m_LastText = text;
}

void BriLocTextLocalizer::SetMaxFontSize()
{
    if (m_MaxSizeAtStart)
        TMPText()->maxSize = *m_MaxSizeAtStart;
}

void BriLocTextLocalizer::UpdateText(const std::string& text, bool forceFontChange)
{
    if (forceFontChange)
        UpdateFont();
    Label& label = *TMPText();
    label.SetText(ShouldLocalizeText ? BriLocalized(text) : text);
    if (m_ShouldFormatText)
        FormatFor(BriLoc::Instance().CurrentLanguageConfig(), label, m_DefaultCharacterSpacing);
    if (m_ShouldFormatText && BriLoc::Instance().CurrentLanguageConfig().TMPInvertGeometrySorting)
        label.firstOnTop = !m_GeometrySortingAtStart;
}

void BriLocTextLocalizer::UpdateFont()
{
    Label& label = *TMPText();
    if (!ReplaceFont(label, m_OrigFontName, m_OrigFontMatName))
        return;
    SetMaxFontSize();
    for (const OverrideSizeForLang& size : m_OverrideSizes)
        if (size.Lang == BriLoc::Instance().CurrentLangCode()) {
            label.size = label.maxSize = size.Size;
            break;
        }
}

// Input field

void BriLocInputFieldLocalizer::OnCreate()
{
    BRGameObject::OnCreate();
    m_Field = object->Get<InputField>();
    m_Field->onValueChanged.Add(this, &BriLocInputFieldLocalizer::OnValueChanged);
    m_DefaultCharacterSpacing = TMPText()->characterSpacing;
    UpdateText(true);
    FollowLanguage(this, &BriLocInputFieldLocalizer::OnLanguageChanged);
}

void BriLocInputFieldLocalizer::UpdateText(bool forceFontChange)
{
    if (forceFontChange)
        UpdateFont();
    const BriLocLanguageConfig& language = BriLoc::Instance().CurrentLanguageConfig();
    if (m_ShouldFormatText)
        FormatFor(language, *TMPText(), m_DefaultCharacterSpacing);
    else
        TMPText()->characterSpacing = language.PreferredLetterSpacing(m_DefaultCharacterSpacing);
}

void BriLocInputFieldLocalizer::UpdateFont()
{
    if (ReplaceFont(*TMPText(), m_OrigFontName, m_OrigFontMatName))
        m_Field->font = TMPText()->font;
}

void BriLocInputFieldLocalizer::OnValueChanged(const std::string&)
{
    if (IsActiveAndEnabled())
        StartRoutine(UpdateAtFrameEndCR());
}

Routine BriLocInputFieldLocalizer::UpdateAtFrameEndCR()
{
    co_await EndOfFrame(); // by then the field has updated its label
    UpdateText(false);
}

// Image

void BriLocImageLocalizer::OnCreate()
{
    BRGameObject::OnCreate();
    m_Image = object->Get<Image>();
    if (m_ImageNameInBundle.empty() && m_Image->picture)
        m_ImageNameInBundle = m_Image->picture->name;
    UpdateImage();
    FollowLanguage(this, &BriLocImageLocalizer::OnLanguageChanged);
}

void BriLocImageLocalizer::UpdateImage()
{
    if (m_ImageNameInBundle.empty())
        return;
    if (const Ref<Sprite> picture = BriLoc::Instance().GetLocalizedSprite(m_ImageNameInBundle))
        m_Image->picture = picture;
    else
        D::LocWarningFormat("Can't find localized image named '{0}'", m_ImageNameInBundle);
}

// Objects

void BriObjectSwitcher::OnCreate()
{
    BRGameObject::OnCreate();
    SwitchObjects();
    FollowLanguage(this, &BriObjectSwitcher::OnLanguageChanged);
}

void BriObjectSwitcher::SwitchObjects()
{
    bool isAnyShown = false;
    for (const LangToObject& entry : m_LangsToObjects) {
        const bool isMeant = entry.CultureCode == BriLoc::Instance().CurrentLangCode();
        isAnyShown |= isMeant;
        if (entry.Object)
            entry.Object->SetActive(isMeant);
    }
    if (m_FallbackObject)
        m_FallbackObject->SetActive(!isAnyShown);
}

// Patterns

void UIParametrizedTranslation::OnFirstFrame()
{
    if (m_BaseLocalizationKey.empty())
        return;
    const std::string pattern = BriLocalized(m_BaseLocalizationKey);
    if (pattern.find("{0}") == std::string::npos) {
        D::CoreWarningFormat(" [{0}] String key localization has no parameter setup. Skipping.", object->name);
        return;
    }
    const std::vector<FormatValue> values(m_Parameters.begin(), m_Parameters.end());
    std::string filled;
    try {
        filled = FormatAll(pattern, values);
    } catch (const Error&) {
        D::CoreErrorFormat("[{0}] Error formatting the localized string key. Wrong Format.", object->name);
        return;
    }
    object->Get<BriLocTextLocalizer>()->SetText(filled);
}

void PlaceInReadingOrder::OnCreate()
{
    BRGameObject::OnCreate();
    UpdatePlace();
    FollowLanguage(this, &PlaceInReadingOrder::OnLanguageChanged);
}

void PlaceInReadingOrder::OnPlaced()
{
    m_IsMirrored = false;
    UpdatePlace();
}

void PlaceInReadingOrder::UpdatePlace()
{
    const bool isFromRight = BriLoc::Instance().CurrentLanguageConfig().IsRightToLeft;
    if (std::exchange(m_IsMirrored, isFromRight) == isFromRight)
        return;
    const Ref<Rectangle> place = object->Get<Rectangle>();
    place->anchorMin.x = 1 - std::exchange(place->anchorMax.x, 1 - place->anchorMin.x);
    place->pivot.x = 1 - place->pivot.x;
    place->anchoredPosition.x *= -1;
    if (const Ref<Layout> layout = object->Get<Layout>())
        layout->rightToLeft = isFromRight;
    if (m_Arrow)
        m_Arrow->transform().SetLocalScale({isFromRight ? -1 : 1, 1, 1});
}

void FormattedText::Fill(std::span<const FormatValue> values)
{
    if (!m_textFormat)
        m_textFormat = Text();
    try {
        SetText(FormatAll(*m_textFormat, values));
    } catch (const Error&) {
        D::CoreError("Format error with '" + *m_textFormat + "' and " + std::to_string(values.size()) + " arguments.");
        SetText("FORMAT ERROR!");
    }
}

void PE_Tobren_Arabify::OnFirstFrame()
{
    object->Get<Label>()->rightToLeft = true; // labels join and order the letters themselves
}
