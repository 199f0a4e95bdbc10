#include "game/loc/Localizers.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Markup.h"
#include "game/loc/ArabicSupportExtension.h"
#include "game/loc/FontManager.h"
#include "game/session/RididiPluginConfigurer.h"
#include "tests/engine/ui/Texts.h"
#include "tests/game/level/WrittenTest.h"
#include "tests/game/net/Role.h"

struct LocalizersTest : GameTest {
    const Ref<SceneObject> canvas = MakeCanvas();

    LocalizersTest()
    {
        if (BriLoc::Instance().CurrentLangCode() != "en-gb")
            BriLoc::Instance().SetCurrentLangCode("en-gb");
        Instantiate(Resources::Load<SceneObject>("FontManager"));
        lines.clear();
    }
    static Ref<SceneObject> MakeCanvas()
    {
        const auto made = New<SceneObject>("Canvas");
        made->Add<Rectangle>();
        made->Add<Canvas>();
        return made;
    }
    template<class T = PlainLabel>
    Ref<T> MakeLabel(const std::string& text)
    {
        const auto made = New<SceneObject>("Label", canvas->transform());
        made->Add<Rectangle>();
        const auto label = made->Add<T>();
        label->SetText(text);
        return label;
    }
};

// A mark between lam and alef moves behind them; both spellings are correct.
static std::string WithMarksBehindAlef(std::string text)
{
    static const std::string mark = "\u064B", alef = "\u0627";
    for (size_t at = 0; (at = text.find(mark + alef, at)) != std::string::npos;)
        text.replace(at, 4, alef + mark);
    return text;
}

// Whatever the Arabic helper does to a text, labels must restore the original.
TEST_F(LocalizersTest, ArabicTextsCanBeRestoredFromVisualOrder)
{
    int count = 0;
    std::vector<std::string> all{"<b>مرحبا</b> Bob 12!", "a < b مرحبا", "<color=#FF0000>قرد <size=75%>صغير</size></color> {0}",
                                 "5 > 3 قرود"};
    for (const GameText& text : ReadTexts("ar-sa"))
        all.push_back(text.text);
    for (const std::string& text : all) {
        const std::string visual = ArabicSupportExtension::FixWithRichSupport(text, true, false, true);
        EXPECT_EQ(WithMarksBehindAlef(FromVisualOrder(visual, true)), WithMarksBehindAlef(text));
        count += visual != text;
    }
    EXPECT_GT(count, 250);
}

TEST_F(LocalizersTest, ArabicHelperJoinsLettersAndKeepsTagsWhole)
{
    EXPECT_EQ(ArabicSupportExtension::FixWithRichSupport("<b>بب</b>7", false, false, true), "7</b>\uFE90\uFE91<b>");
    EXPECT_EQ(ArabicSupportExtension::FixWithRichSupport("<b>", false, false, false), ">b<");
    EXPECT_EQ(ArabicSupportExtension::FixWithRichSupport("12", false, true, true), "\u0662\u0661");
    EXPECT_EQ(ArabicSupportExtension::FixWithRichSupport("بَ", false, false, true), "\uFE8F");
    EXPECT_EQ(ArabicSupportExtension::FixWithRichSupport("", false, false, true), "");
}

TEST_F(LocalizersTest, LabelsFollowLanguage)
{
    const auto label = MakeLabel("GEN_BACK");
    const auto localizer = label->object->Add<BriLocTextLocalizer>();
    EXPECT_EQ(label->LogicalText(), "Back");

    BriLoc::Instance().SetCurrentLangCode("ar-sa");
    EXPECT_EQ(label->LogicalText(), BriLocalized("GEN_BACK"));
    EXPECT_TRUE(label->rightToLeft);
    localizer->SetText("GEN_NEXT");
    EXPECT_EQ(label->LogicalText(), BriLocalized("GEN_NEXT"));

    BriLoc::Instance().SetCurrentLangCode("de-de");
    EXPECT_EQ(label->LogicalText(), "Weiter");
    EXPECT_FALSE(label->rightToLeft);

    localizer->ShouldLocalizeText = false;
    localizer->SetText("Bob");
    EXPECT_EQ(label->LogicalText(), "Bob");
}

// Hidden widgets get their text before they wake.
TEST_F(LocalizersTest, TextSetOnHiddenLabelAppearsWhenLabelIsShown)
{
    const auto label = MakeLabel("placeholder");
    label->object->SetActive(false);
    const auto localizer = label->object->Add<BriLocTextLocalizer>();
    localizer->SetText("GEN_BACK");
    EXPECT_EQ(label->Text(), "placeholder");
    label->object->SetActive(true);
    EXPECT_EQ(label->Text(), "Back");
}

TEST_F(LocalizersTest, LabelRestoresItsSizeAfterLanguageOverride)
{
    const auto label = MakeLabel("GEN_BACK");
    label->object->SetActive(false);
    label->maxSize = 72;
    const auto localizer = label->object->Add<BriLocTextLocalizer>();
    FindField(*localizer, "m_OverrideSizes").As<std::vector<BriLocTextLocalizer::OverrideSizeForLang>>() = {{"de-de", 40}};
    label->object->SetActive(true);
    BriLoc::Instance().SetCurrentLangCode("de-de");
    EXPECT_EQ(label->maxSize, 40);
    BriLoc::Instance().SetCurrentLangCode("fr-fr");
    EXPECT_EQ(label->maxSize, 72);
}

TEST_F(LocalizersTest, InputFieldShowsArabicFromRightToLeft)
{
    const auto label = MakeLabel("");
    label->object->SetActive(false);
    const auto field = label->object->Add<InputField>();
    field->label = label;
    const auto localizer = label->object->Add<BriLocInputFieldLocalizer>();
    FindField(*localizer, "m_ShouldFormatText").As<bool>() = true;
    label->object->SetActive(true);
    BriLoc::Instance().SetCurrentLangCode("ar-sa");
    field->SetText("قرد 12");
    field->onValueChanged(field->text);
    Run();
    EXPECT_EQ(label->LogicalText(), "قرد 12");
    EXPECT_TRUE(label->rightToLeft);
}

TEST_F(LocalizersTest, NextButtonFollowsReadingDirection)
{
    const Ref<SceneObject> button = New<SceneObject>("Next", canvas->transform());
    const Ref<Rectangle> place = button->Add<Rectangle>();
    place->anchorMin = place->anchorMax = place->pivot = {1, 0};
    place->anchoredPosition = {-64, 10};
    button->Add<PlaceInReadingOrder>();
    for (const auto& [language, side, shift] : {std::tuple("ar-sa", 0, 64), {"de-de", 1, -64}}) {
        BriLoc::Instance().SetCurrentLangCode(language);
        EXPECT_EQ(place->anchorMin, Vector2(side, 0));
        EXPECT_EQ(place->anchorMax, Vector2(side, 0));
        EXPECT_EQ(place->pivot, Vector2(side, 0));
        EXPECT_EQ(place->anchoredPosition, Vector2(shift, 10));
    }
}

TEST_F(LocalizersTest, RowsAndGridsFollowReadingDirection)
{
    const auto begin = [&](auto layout) {
        for (int i = 0; i < 2; ++i)
            New<SceneObject>("Card", layout->transform())->template Add<Rectangle>()->sizeDelta = {20, 10};
        layout->alignment = Align::Left;
        layout->object->template Add<PlaceInReadingOrder>();
        std::vector<float> begins;
        for (const char* language : {"ar-sa", "de-de"}) {
            BriLoc::Instance().SetCurrentLangCode(language);
            for (const Layout::Slot& slot : layout->Arrange({0, 0, 100, 10}))
                begins.push_back(slot.area.x);
        }
        return begins;
    };
    const Ref<SceneObject> row = New<SceneObject>("Row", canvas->transform()), grid = New<SceneObject>("Grid", canvas->transform());
    row->Add<Rectangle>();
    grid->Add<Rectangle>();
    const Ref<Grid> cells = grid->Add<Grid>();
    cells->cellSize = {20, 10};
    EXPECT_EQ(begin(row->Add<Row>()), (std::vector<float>{80, 60, 0, 20}));
    EXPECT_EQ(begin(cells), (std::vector<float>{80, 60, 0, 20}));
}

TEST_F(LocalizersTest, ObjectSwitcherActivatesObjectOfLanguage)
{
    const auto switched = New<SceneObject>("Switcher"), german = New<SceneObject>("German"), others = New<SceneObject>("Others");
    switched->SetActive(false);
    const auto switcher = switched->Add<BriObjectSwitcher>();
    FindField(*switcher, "m_FallbackObject").As<Ref<SceneObject>>() = others;
    FindField(*switcher, "m_LangsToObjects").As<std::vector<BriObjectSwitcher::LangToObject>>() = {{"de-de", german}};
    switched->SetActive(true);
    EXPECT_FALSE(german->IsActive());
    EXPECT_TRUE(others->IsActive());
    BriLoc::Instance().SetCurrentLangCode("de-de");
    EXPECT_TRUE(german->IsActive());
    EXPECT_FALSE(others->IsActive());
}

TEST_F(LocalizersTest, FormattedTextInsertsValuesOrReportsMissingOnes)
{
    const auto label = MakeLabel<FormattedText>("{0}:{1}");
    label->Format("one");
    EXPECT_EQ(label->Text(), "FORMAT ERROR!");
    label->Format(2, "b"); // the label has kept its pattern
    EXPECT_EQ(label->Text(), "2:b");

    const auto time = MakeLabel("");
    time->object->SetActive(false);
    time->object->Add<BriLocTextLocalizer>();
    const auto filler = time->object->Add<UIParametrizedTranslation>();
    FindField(*filler, "m_Parameters").As<std::vector<std::string>>() = {"15"};
    time->object->SetActive(true);
    Run();
    EXPECT_EQ(time->Text(), "About 15 minutes");
}

// The manager replaces a font by that of the language. If it finds none, it returns false, and labels keep their font.
TEST_F(LocalizersTest, FontDependsOnLanguageAndTextStyle)
{
    Destroy(FontManager::Instance()->object);
    Run();
    const auto holder = New<SceneObject>("Fonts");
    holder->SetActive(false);
    const auto fonts = holder->Add<FontManager>();
    FindField(*fonts, "m_FontBundlePath").As<std::string>() = "fonts";
    FindField(*fonts, "m_FontConfigs").As<std::vector<FontConfig>>() = {
        {"Missing", {}, {{"en-gb", "No such font"}}},
        {"Comic", {"Outline", "Glow"}, {{"ja-jp zh-cn", "Party Text"}, {"en", "Party"}}},
    };
    holder->SetActive(true);

    Ref<Font> font;
    Ref<TextLook> look;
    EXPECT_TRUE(fonts->GetFontAndMaterial("Comic", "Comic Outline", font, look));
    EXPECT_EQ(font->name, "Party");
    EXPECT_EQ(look->name, "Party Outline");
    EXPECT_TRUE(fonts->GetFontAndMaterial("Comic", "", font, look)) << "a label without a text style needs only a font";
    EXPECT_FALSE(look);
    EXPECT_FALSE(fonts->GetFontAndMaterial("Missing", "", font, look));
    EXPECT_FALSE(fonts->GetFontAndMaterial("Comic", "Comic Glow", font, look));
    EXPECT_FALSE(font);
}

struct LocalizersPicturesTest : WrittenTest {
    const Role role{R"({"IS_DEVELOPMENT":true,"LANGUAGES_AVAILABLE":["en-gb","de-de","fr-fr"]})"};

    void Paint(const std::string& language, const Color& color) const
    {
        const std::string place = folder + "/Bundles/LocalizedImages_" + language;
        std::filesystem::create_directories(place);
        const auto png = Bitmap(2, 2, color).ToPng();
        std::ofstream(place + "/Exit sign.png", std::ios::binary).write(reinterpret_cast<const char*>(png.data()), png.size());
    }
};

TEST_F(LocalizersPicturesTest, LocalizedImagesFollowLanguage)
{
    Paint("en-gb", {0, 0, 1});
    Paint("de-de", {1, 0, 0});
    RididiPluginConfigurer::ConfigurePlugins(); // as the first scene does
    const Ref<SceneObject> sign = Read("Canvas:\n/Sign: { Image: , BriLocImageLocalizer: { m_ImageNameInBundle: Exit sign } }");
    const Ref<Image> image = sign->InChildren<Image>();
    const auto shown = [&] { return image->picture->texture->Read().Pixel(0, 0); };
    EXPECT_EQ(shown(), Color(0, 0, 1));
    BriLoc::Instance().SetCurrentLangCode("de-de");
    EXPECT_EQ(shown(), Color(1, 0, 0));
    BriLoc::Instance().SetCurrentLangCode("fr-fr");
    EXPECT_EQ(shown(), Color(0, 0, 1)) << "without a French image, the English one must be used";
}
