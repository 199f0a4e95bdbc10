#include "engine/ui/Canvas.h"
#include "game/loc/FontManager.h"
#include "game/ui/shared/ControlUI.h"
#include "tests/game/Fixture.h"
#include "tests/game/net/Role.h"

// In every language, the texts of the menu fit and are large enough to be read from the sofa.
struct MenuTexts : GameTest {
    static void ExpectLabelsFit(const SceneObject& panel, const std::string& where)
    {
        bool hasText = false;
        for (const Ref<Label>& label : panel.AllInChildren<Label>())
            if (const std::string text = label->LogicalText(); !text.empty()) {
                hasText = true;
                const Label::Measure seen = label->Measured();
                EXPECT_TRUE(seen.fits && seen.size >= 34) << where << ": '" << text << "' is cut off or too small, at size " << seen.size;
            }
        EXPECT_TRUE(hasText) << where << " has no texts";
    }
};

TEST_F(MenuTexts, MenuTextsFitInEveryLanguage)
{
    Instantiate(Resources::Load<SceneObject>("FontManager"));
    int panelCount = 0;
    for (bool isPhone : {false, true}) {
        const Role role(isPhone ? Role::Phone : Role::Host);
        Display::size = isPhone ? Vector2(1080, 1920) : Vector2(1920, 1080);
        const auto canvas = New<SceneObject>("Canvas");
        canvas->Add<Rectangle>();
        canvas->Add<Canvas>()->referenceResolution = Display::size;
        const auto original = Resources::Load<SceneObject>(isPhone ? "menu/Panels" : "menu/Host panels");
        for (const std::string& language : BriLoc::Instance().Data().LangCodes()) {
            BriLoc::Instance().SetCurrentLangCode(language);
            const auto panels = Instantiate(original, canvas->transform());
            for (const SceneObject* panel : panels->Children()) {
                panels->Get<ControlUI>()->ShowPanel(panel->name);
                ++panelCount;
                Run(); // inserts the numbers into texts
                ExpectLabelsFit(*panel, language + " " + panel->name + (isPhone ? " on phones" : ""));
            }
            Destroy(panels);
        }
        Destroy(canvas);
        Run();
    }
    EXPECT_GT(panelCount, 0);
    Display::size = {1920, 1080};
    BriLoc::Instance().SetCurrentLangCode("en-gb");
}
