#include "game/foundation/FieldOverrider.h"
#include "../Fixture.h"
#include "game/foundation/CustomEases.h"
#include "game/foundation/RandomSpan.h"

namespace {
enum class Control { TAP, HOLD };
struct TestRules : ReactiveScriptableObject {
    int Duration = 30;
    float Gravity = 9.81f;
    bool HasWater = false;
    Control Controls = Control::TAP;
    std::string Title = "Plain";
    RandomSpan Force{1, 2};
    Vector3 Wind{0};
    CLASS(TestRules, ReactiveScriptableObject, Duration, Gravity, HasWater, Controls, Title, Force, Wind)
};
REGISTER(TestRules)

struct FieldOverriderTest : GameTest {
    Ref<TestRules> rules = New<TestRules>();
    Ref<FieldOverrider> overrider = New<FieldOverrider>();
    FieldOverriderTest() { overrider->m_OverridenClass = rules; }
    void Read(const char* text)
    {
        const YamlFile file(text, "Water.yaml");
        for (const auto& [key, value] : file.Root())
            overrider->ReadKey(key, value);
    }
    std::string Values() const
    {
        return Format("{0} {1} {2} {3} {4} {5} {6}", rules->Duration, rules->Gravity, rules->HasWater, EnumName(rules->Controls),
                      rules->Title, rules->Force.Max, rules->Wind.y);
    }
};
}

TEST_F(FieldOverriderTest, RestoreRemovesOverriddenValues)
{
    Read("Duration: 60\nGravity: 4\nHasWater: yes\nControls: HOLD\nTitle: Wet\nForce.Max: 8\nWind.y: 2\n");
    EXPECT_EQ(Values(), "30 9.81 False TAP Plain 2 0"); // reading alone changes nothing
    overrider->ApplyOverride();
    EXPECT_EQ(Values(), "60 4 True HOLD Wet 8 2");
    overrider->Restore();
    EXPECT_EQ(Values(), "30 9.81 False TAP Plain 2 0");
}

TEST_F(FieldOverriderTest, RestoreKeepsValuesReloadedMeanwhile)
{
    Read("Duration: 60\n");
    overrider->ApplyOverride();
    rules->Duration = 45; // its file is read again
    rules->OnLoad();
    EXPECT_EQ(rules->Duration, 60);
    overrider->Restore();
    EXPECT_EQ(rules->Duration, 45);
}

TEST_F(FieldOverriderTest, InvalidOverridesAreReportedWithLineNumber)
{
    Read("Duration: 60\nGravty: 4\nWind: 1 0 0\nControls: PUSH\n");
    ASSERT_EQ(errors.size(), 3u);
    EXPECT_EQ(errors[0], "Water.yaml:2: TestRules has no field 'Gravty'; did you mean 'Gravity'?");
    EXPECT_EQ(errors[1],
              "Water.yaml:3: 'Wind' cannot be overridden, only numbers, flags, enumerations and texts, or parts such as 'Offset.x'");
    overrider->ApplyOverride();
    EXPECT_EQ(Values(), "60 9.81 False TAP Plain 2 0");
}
