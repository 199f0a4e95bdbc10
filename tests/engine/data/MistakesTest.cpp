#include "Content.h"
#include "engine/data/Calls.h"
#include "engine/data/Resources.h"
#include "engine/data/Scenes.h"

using namespace engine;

namespace {
enum class Knot { Loose, Tight };

struct Rope {
    float Length = 1;
    Knot End = Knot::Loose;
    RECORD(Length, End)
};

class HookShape : public Asset {
public:
    virtual float Depth() const = 0;
    CLASS(HookShape, Asset)
};

class RoundHook : public HookShape {
public:
    float m_Radius = 1;
    float Depth() const override { return 2 * m_Radius; }
    CLASS(RoundHook, HookShape, m_Radius)
};

class Hook : public Component {
public:
    Ref<HookShape> m_Shape;
    Ref<Asset> m_Settings;
    Rope m_Rope;
    std::vector<Ref<Hook>> m_Others;
    Ref<SceneObject> m_Load;
    Ref<Component> m_Part;
    int m_Count = 0;
    Color m_Color;
    ValueCurve m_Pull;
    Gradient m_Paint;
    Vector3 m_Offset;
    bool m_IsOpen = false;
    CallList onHook;

    void Swing(bool wide) {}

    CLASS(Hook, Component, m_Shape, m_Settings, m_Rope, m_Others, m_Load, m_Part, m_Count, m_Color, m_Pull, m_Paint, m_Offset, m_IsOpen,
          onHook)
};

class HookSettings : public Asset {
public:
    Ref<HookSettings> m_Next;
    CLASS(HookSettings, Asset, m_Next)
};
}
REGISTER(HookShape)
REGISTER(RoundHook)
REGISTER(Hook, Swing)
REGISTER(HookSettings)

class MistakesTest : public ContentTest {};

// Each file contains one mistake, and reading it must log exactly one line.
TEST_F(MistakesTest, MistakesInScenesAreLoggedWithTheirLine)
{
    Write("templates/hooks/Anchor.yaml", "Hook:\n/Chain:\n  /Link:\n");
    Write("settings/Hooks.yaml", "HookSettings:\n");
    struct Case {
        std::string text, expected;
    } const cases[] = {
        {"  Hok:", "2: there is no component or keyword 'Hok'; did you mean 'Hook'?"},
        {"  Hook: { m_Cuont: 3 }", "2: Hook has no field 'm_Cuont'; did you mean 'm_Count'?"},
        {"  Hook:\n    m_Count: 2\n    m_Rope: { Lenght: 2 }", "4: Rope has no field 'Lenght'; did you mean 'Length'?"},
        {"  Hook: { m_Rope: { End: tight } }", "2: Knot has no member 'tight'; did you mean 'Tight'?"},
        {"  Hook: { m_Count: 1.5 }", "2: expected a whole number in this field's range, not '1.5'"},
        {"  Hook: { m_Color: blue }", "2: 'blue' is not a colour: write it like ff8800, or ff880080 with alpha"},
        {"  Hook: { m_Pull: x 5 }", "2: 'x' is not a number"},
        {"  Hook: { m_Pull: 5 6 }", "2: a key has only one number: write a comma before '6'"},
        {"  Hook: { m_Pull: 5 in 1s }", "2: '1s' is not a time in seconds"},
        {"  Hook: { m_Paint: blue ff8800 }", "2: 'blue' is not a colour"},
        {"  Hook: { m_Paint: ff8800 ffffff in 1 }", "2: a key has only one colour: write a comma before 'ffffff'"},
        {"  Hook: { m_Offset: 0 1 }", "2: expected 3 numbers, separated by spaces"},
        {"  Hook: { m_IsOpen: maybe }", "2: expected yes or no, not 'maybe'"},
        {"  Hook: { m_Part: . }\n  BoxCollider:", "2: 'Top' has several components: give one a label and write /Top.label"},
        {"  Hook: { m_Part: /Crane }\n  /Crane:", "2: 'Crane' has no Component"},
        {"  Hook: { m_Shape: { RuondHook: { m_Radius: 2 } } }", "2: there is no HookShape class 'RuondHook'; did you mean 'RoundHook'?"},
        {"  Hook: { m_Shape: { m_Radius: 2 } }", "2: there is no HookShape class 'm_Radius'"},
        {"  Hook: { m_Settings: { HookSetings: } }", "2: there is no Asset class 'HookSetings'; did you mean 'HookSettings'?"},
        {"  Hook: { m_Part: { HookSettings: } }", "2: expected a Component, not a HookSettings"},
        {"  Hook: { m_Part: { Hook: } }", "2: a Component cannot be defined here: write the name of an existing one"},
        {"  Hook: { m_Others: /Top }", "2: expected a list, in [ ]"},
        {"  Hook: { m_Load: /Crate }\n  /Crane:", "2: there is no object 'Crate' in this file; did you mean 'Crane'?"},
        {"  Hook: { m_Others: [/Crane] }\n  /Crane:", "2: 'Crane' has no Hook"},
        {"  Hook: { m_Load: /Box }\n  /A: { /Box: }\n  /B: { /Box: }",
         "2: there are 2 objects 'Box' at the same depth: write a longer path"},
        {"  Hook: { m_Load: hooks/Ankor }", "2: there is no template 'hooks/Ankor'; did you mean 'hooks/Anchor'?"},
        {"  /A: { from: hooks/Anker }", "2: there is no template 'hooks/Anker'; did you mean 'hooks/Anchor'?"},
        {"  /A:\n    from: hooks/Anchor\n    /Chian: { at: 0 1 0 }",
         "4: 'A' has no child 'Chian'; did you mean 'Chain'? (to add one, write +/Chian)"},
        {"  /A:\n    from: hooks/Anchor\n    /Chain/Lnk: none", "4: 'Chain' has no child 'Lnk'; did you mean 'Link'?"},
        {"  /A: { from: hooks/Anchor, HookSettings: }", "2: there is no component or keyword 'HookSettings'"},
        {"  /A: { from: hooks/Anchor, Hook.left: }", "2: 'A' has no Hook.left (to add one, write +Hook.left)"},
        {"  Hook: { onHook: [.Swnig yes] }", "2: 'Top' has no method 'Swnig'; did you mean 'Swing'?"},
        {"  Hook: { onHook: [.Swing widely] }", "2: Swing does not accept this argument: widely"},
        {"  layer: Ceiling", "2: there is no layer 'Ceiling'"},
        {"  Hook:\n    m_Rope: { Length: 2", "3: the bracket that opens here is not closed before line 4"},
        {"  /A:\n\tat: 1 2 3", "3: this line begins with a tab: indent it with spaces"},
        {"  tag: one\n  at: 1 2 3\n  tag: two", "4: 'tag' is defined twice"},
        {"  tag: *one", "2: a text that begins with * needs quotes"},
        {"  tag: one: two", "2: a text that contains ': ' needs quotes. Or is this line indented too far?"},
        {"  tag: one\n    at: 1 2 3", "3: a text that contains ': ' needs quotes. Or is this line indented too far?"},
        {"  Hook: 3", "2: expected the fields of Hook, in { }"},
    };
    int number = 0;
    for (const Case& each : cases) {
        const std::string name = "Mistake" + std::to_string(++number);
        heard.clear();
        Write("scenes/" + name + ".yaml", "/Top:\n" + each.text + "\n");
        const auto scene = PreparedScene::Read(name);
        EXPECT_EQ(heard, "content/scenes/" + name + ".yaml:" + each.expected + "\n") << each.text;
    }
}

TEST_F(MistakesTest, ObjectNamedLikeItsTemplateIsReported)
{
    Write("templates/hooks/Davit.yaml", "Hook: { m_Load: /Davit }\n/Davit:\n");
    Resources::Load<SceneObject>("hooks/Davit");
    EXPECT_EQ(heard,
              "content/templates/hooks/Davit.yaml:1: 'Davit' is the name of both the template and an object in it: rename one of them\n");
}

TEST_F(MistakesTest, MistakesInSettingsAreLoggedWithTheirLine)
{
    Write("settings/Bad class.yaml", "HookSetings: { }\n");
    Write("settings/Bad name.yaml", "HookSettings: { m_Next: Bad nme }\n");
    Write("settings/No object.yaml", "HookSettings:\n  m_Next: /Hook\n");
    Write("settings/Other class.yaml", "HookSettings: { m_Next: Bright }\n");
    Write("settings/Bright.yaml", "PostProfile: { }\n");
    for (const char* name : {"Bad class", "Bad name", "No object", "Other class", "Missing"})
        Resources::Load<HookSettings>(name);
    EXPECT_EQ(heard,
              "content/settings/Bad class.yaml:1: a settings file must begin with its class; there is no class 'HookSetings'; did you mean "
              "'HookSettings'?\n"
              "content/settings/Bad name.yaml:1: there is no HookSettings 'Bad nme'; did you mean 'Bad name'?\n"
              "content/settings/No object.yaml:2: '/Hook' is the name of an object, but this file has no objects\n"
              "content/settings/Other class.yaml:1: 'Bright' is a PostProfile, not a HookSettings\n");
}

TEST_F(MistakesTest, RestOfFileIsLoadedDespiteMistakes)
{
    Write("scenes/Rest.yaml", "/Top:\n  Hook: { m_Cuont: 3, m_Count: 4 }\n  at: 1 2\n  /Below: { at: 1 2 3 }\n  /Open: [\n");
    PreparedScene::Read("Rest")->Enter();
    Frame::Run();
    const Ref<Hook> hook = Find<Hook>();
    ASSERT_TRUE(hook);
    EXPECT_EQ(hook->m_Count, 4);
    EXPECT_EQ(hook->transform().Find("Below")->Position(), Vector3(1, 2, 3));
}
