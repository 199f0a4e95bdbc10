#include "CanvasTest.h"
#include "engine/data/Resources.h"
#include "Texts.h"

using namespace engine;

// The labels that show the texts of each use. The first entry whose `use` is a prefix of the text's use counts.
static const struct {
    const char* use;
    std::vector<const char*> labels;
} homes[] = {
    {"names: title", {"ui/MenuCard/Title", "ui/Message/Tag/Title"}},
    {"names: heading", {"ui/Dialog/Title"}},
    {"names: text", {"ui/Note"}},
    {"goals of the games", {"ui/Message/Text"}},
    {"hints: title", {"ui/Message/Tag/Title"}},
    {"hints", {"ui/Message/Text"}},
    {"loading cover: message", {"ui/Message/Text"}},
    {"loading cover", {"ui/Dialog/Title"}},
    {"phone: the button: button", {"ui/ActionButton/Button/Label"}},
    {"phone: the button: message", {"ui/Note", "ui/Toast/Label"}},
    {"phone: the button", {"ui/Title"}},
    {"phone: screens: button", {"ui/WideButton/Label", "ui/QuietButton/Label"}},
    {"phone: screens: message", {"ui/Note"}},
    {"phone: screens: text", {"ui/Note"}},
    {"phone: screens", {"ui/Title"}},
    {"phone: photo and clothes: button", {"ui/WideButton/Label"}},
    {"phone: photo and clothes: message", {"ui/Note"}},
    {"phone: photo and clothes", {"ui/Title"}},
    {"clothes", {"ui/MenuCard/Title"}},
    {"menu: button", {"ui/WideButton/Label", "ui/DialogButton/Label"}},
    {"menu: heading", {"ui/Title", "ui/Dialog/Title"}},
    {"menu: title", {"ui/MenuCard/Title"}},
    {"menu: message", {"ui/Note", "ui/Dialog/Text"}},
    {"television: options", {"ui/Dialog/Title"}},
    {"television", {"ui/Message/Text"}},
};

struct ContentLabelsTest : CanvasTest {
    std::map<std::string, Ref<Label>> labels;

    Ref<Label> Find(const std::string& path)
    {
        Ref<Label>& label = labels[path];
        if (label)
            return label;
        const size_t slash = path.find('/', 3);
        const Ref<SceneObject> made = Instantiate(Resources::Load<SceneObject>(path.substr(0, slash)), Ref<Transform>(canvas));
        return label = (slash == path.npos ? made->transform() : *made->transform().Find(path.substr(slash + 1))).object->Get<Label>();
    }
};

TEST_F(ContentLabelsTest, TextsOfAllLanguagesFitTheirLabels)
{
    Display::size = {1080, 1920};
    canvas->object->Get<Canvas>()->referenceResolution = {1080, 1920};
    int count = 0;
    std::string wrong;
    for (const char* language : {"en-gb", "en-us", "de-de", "fr-fr", "es-es", "pt-pt", "nb-no", "ar-sa"}) {
        Fonts::language = std::string(language, 2);
        for (const GameText& text : ReadTexts(language)) {
            const auto home =
                std::find_if(std::begin(homes), std::end(homes), [&](const auto& home) { return text.use.starts_with(home.use); });
            ASSERT_NE(home, std::end(homes)) << text.use;
            std::vector<std::string> paths(home->labels.begin(), home->labels.end());
            if (text.key.starts_with("GEN_GAMEMODE_DESC_"))
                paths = {"ui/MenuCard/Text"};
            for (const std::string& path : paths) {
                const Ref<Label> label = Find(path);
                ASSERT_TRUE(label) << path;
                label->rightToLeft = Fonts::language == "ar";
                label->SetText(text.text);
                if (!label->Measured().fits)
                    wrong += Format("{0} {1} in {2}: {3}\n", language, text.key, path, text.text);
                ++count;
            }
        }
    }
    Fonts::language = "en";
    EXPECT_GT(count, 2000);
    EXPECT_EQ(wrong, "");
}
