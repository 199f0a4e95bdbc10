#include "game/ui/shared/SmallWidgets.h"
#include "engine/render/Display.h"
#include "tests/game/level/WrittenTest.h"

// The widgets are on a canvas of 1920 × 1080.
struct SmallWidgetsTest : WrittenTest {
    Ref<SceneObject> Show(const std::string& widget)
    {
        const Ref<SceneObject> picture =
            Read("x: wide 0 0\ny: tall 0 0\nCanvas:\n/Widget: { x: center 0 200, y: center 0 200, " + widget + " }");
        return picture->transform().Find("Widget")->object;
    }
};

TEST_F(SmallWidgetsTest, TextGlowHasConfiguredSize)
{
    Display::Open({.width = 1920, .height = 1080, .isHidden = true});
    Read("x: wide 0 0\ny: tall 0 0\nCanvas: { order: -1 }\nImage: { color: 000000 }");
    const Ref<SceneObject> text =
        Show("PlainLabel: { font: Party, text: I, size: 200 }, FancyTextModifier: { m_size: 12, m_glowColor: ff0000 }");
    const auto red = [&] { // red values of the pixels from the letter's edge to the right
        Run();
        Display::draws = true;
        Display::Draw();
        const Bitmap picture = Display::Screenshot();
        Display::draws = false;
        int x = picture.width / 2;
        const auto at = [&](int channel) { return picture.pixels[(picture.height / 2 * picture.width + x) * 4 + channel]; };
        while (at(1) > 128)
            ++x;
        std::vector<int> values;
        for (int i = 0; i < 24; ++i, ++x)
            values.push_back(at(0));
        return values;
    };
    const std::vector<int> glowing = red();
    EXPECT_GT(glowing[4], 100);
    EXPECT_GT(glowing[9], 10);
    EXPECT_LT(glowing[16], 5);
    text->Get<FancyTextModifier>()->SetEnabled(false);
    EXPECT_LT(red()[4], 5);
}

TEST_F(SmallWidgetsTest, WigglingWidgetStaysWithinAmplitude)
{
    const Transform& thing = Show("Wiggle: { m_Amplitude: 5 }")->transform();
    int jerks = 0;
    bool moves = false;
    float farthest = 0;
    for (int frame = 0; frame < 600; ++frame) {
        const Vector3 before = thing.LocalPosition();
        Run();
        const Vector3 place = thing.LocalPosition();
        jerks += !std::exchange(moves, glm::distance(place, before) > .05f) && moves;
        farthest = std::max({farthest, std::abs(place.x), std::abs(place.y)});
        ASSERT_EQ(place.z, 0);
    }
    EXPECT_LE(farthest, 5);
    EXPECT_GT(farthest, 3);
    EXPECT_NEAR(jerks, 47, 3) << "the widget must start moving about five times per second";
}

TEST_F(SmallWidgetsTest, BreathingWidgetRestoresSizeWhenDisabled)
{
    const Ref<SceneObject> thing = Show("scale: 2, UIBreatheTween: { m_SizeToScale: 3 3 3, m_AnimationDuration: 2 }");
    const auto size = [&] { return thing->transform().LocalScale().x; };
    for (int breath = 0; breath < 3; ++breath) {
        RunSeconds(1);
        EXPECT_NEAR(size(), 3, .05) << breath;
        RunSeconds(1);
        EXPECT_NEAR(size(), 2, .05) << breath;
    }
    RunSeconds(.5);
    thing->SetActive(false);
    EXPECT_EQ(size(), 2);
    thing->SetActive(true);
    RunSeconds(1);
    EXPECT_NEAR(size(), 3, .05) << "the widget must breathe again when it is enabled";
}

TEST_F(SmallWidgetsTest, DialFillsWhileItsHandTurnsClockwise)
{
    const Ref<SceneObject> dial = Show(R"(Image: { fillKind: Round }, DialTimer: { m_FillImg: ., m_DialImg: /Hand },
        /Hand: { x: center 0 10, y: center 0 100 })");
    const Transform& hand = *dial->transform().Find("Hand");
    for (const auto& [value, points, fill] : {std::tuple(0.f, Vector3(0, 1, 0), 0.f),
                                              {.25f, Vector3(1, 0, 0), .25f},
                                              {.5f, Vector3(0, -1, 0), .5f},
                                              {1.25f, Vector3(1, 0, 0), 1.f}}) {
        dial->Get<DialTimer>()->SetNormalizedValue(value);
        EXPECT_LT(glm::distance(hand.Up(), points), .001) << value;
        EXPECT_EQ(dial->Get<Image>()->fill, fill);
    }
}

TEST_F(SmallWidgetsTest, CooldownImageFillsRepeatedly)
{
    const Ref<Image> image = Show("Image: , UICooldownAnimation: { m_AnimationTime: 2 }")->Get<Image>();
    for (int round = 0; round < 3; ++round)
        for (const float fill : {.25f, .5f, .75f, 1.f}) {
            RunSeconds(.5);
            EXPECT_NEAR(image->fill, fill, .03) << round;
        }
}
