#include "game/foundation/Extensions.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "game/foundation/BRTimeManager.h"
#include "tests/game/level/WrittenTest.h"

using ExtensionsTest = WrittenTest;

TEST_F(ExtensionsTest, TextHelpersFormatTexts)
{
    const std::tuple<const char*, std::string, const char*> table[] = {
        {"bold", HTMLBold("Go"), "<b>Go</b>"},
        {"coloured", HTMLColored("Go", Color::FromHex(0xff8a1f)), "<color=#FF8A1FFF>Go</color>"},
        {"a word and a number", HTMLCapitalized("ab 12"), "<size=100%>a</size><size=75%>b</size> <size=100%>12</size>"},
        {"one letter and a negative number", HTMLCapitalized(" x  -7 "), "<size=100%>x</size>  <size=100%>-7</size>"},
        {"digits before letters", HTMLCapitalized("1st"), "<size=100%>1</size><size=75%>st</size>"},
        {"upper case", HTMLCapitalized("\u00e9t\u00e9", true), "<size=100%>\u00c9</size><size=75%>T\u00c9</size>"},
        {"only spaces", HTMLCapitalized("  "), ""},
        {"all kinds of line breaks", ReplaceNewlinesWith("a\r\nb\nc\rd\n\r", "|"), "a|b|c|d||"},
        {"longer line breaks", ReplaceNewlinesWith("a\nb", "\r\n"), "a\r\nb"},
    };
    for (const auto& [what, text, expected] : table)
        EXPECT_EQ(text, expected) << what;
}

TEST_F(ExtensionsTest, InvalidColorTextsBecomeCyan)
{
    const std::pair<const char*, const char*> table[] = {{"#FF8A1F", "FF8A1FFF"}, {"#ff8a1f80", "FF8A1F80"}, {"#f81", "FF8811FF"},
                                                         {"#f818", "FF881188"},   {"red", "FF0000FF"},       {"#ff8a1", "00FFFFFF"},
                                                         {"#ff8a1g", "00FFFFFF"}, {"banana", "00FFFFFF"},    {"", "00FFFFFF"}};
    for (const auto& [text, color] : table)
        EXPECT_EQ(ColorFromHex(text).ToHex(true), color) << text;
}

TEST_F(ExtensionsTest, WidgetScreenRectRespectsCanvasAndAspectRatio)
{
    const Rect wide = FitAspectRatio({10, 20, 200, 100}, 4), high = FitAspectRatio({10, 20, 200, 100}, .5f);
    EXPECT_EQ(std::tuple(wide.x, wide.y, wide.width, wide.height), std::tuple(10, 45, 200, 50));
    EXPECT_EQ(std::tuple(high.x, high.y, high.width, high.height), std::tuple(85, 20, 50, 100));

    const auto level = Read(R"(/Screen: { Canvas: , /Card: { x: left 100 200, y: bottom 50 100, Image: } }
/Eye: { at: 0 0 -5, Camera: }
/Board: { Canvas: { space: World, camera: /Eye }, /Card: { x: center 0 2, y: center 0 1 } })");
    const auto shown = [&](const char* path) { return CalcScreenRect(static_cast<Rectangle&>(*level->transform().Find(path))); };
    Rect card = shown("Screen/Card");
    EXPECT_EQ(std::tuple(card.x, card.y, card.width, card.height), std::tuple(100, 50, 200, 100));
    Image& image = *level->transform().Find("Screen/Card")->object->Get<Image>();
    image.keepAspect = true;
    image.picture = New<Sprite>();
    image.picture->texture = New<Texture>(Bitmap(4, 4, {}));
    card = shown("Screen/Card");
    EXPECT_EQ(std::tuple(card.x, card.y, card.width, card.height), std::tuple(150, 50, 100, 100)) << "the image must keep its aspect ratio";

    const Rect seen = shown("Board/Card");
    EXPECT_LT(glm::distance(seen.Center(), Vector2(Display::size) / 2.f), 1);
    EXPECT_NEAR(seen.width / seen.height, 2, .01f);
    EXPECT_GT(seen.width, 50);
}

TEST_F(ExtensionsTest, TransformHelpersFindCopyAndRestore)
{
    const auto level = Read(R"(/Left: { active: no, /Hand: { tag: left, /Ring: { tag: ring } } }
/Right: { /Hand: { tag: right } }
/Ring: { tag: own }
/Big: { at: 1 0 0, turn: 0 90 0, scale: 2 4 1, /Small: { at: 1 2 3, turn: 0 0 90, scale: 3 } }
/Plain: { at: 5 5 5 })");
    Transform& top = level->transform();
    EXPECT_EQ(FindRecursive(top, "Ring")->object->tag, "own") << "direct children must be found before deeper ones";
    EXPECT_EQ(FindRecursive(top, "Hand")->object->tag, "left") << "the search must finish the first child before the second";
    EXPECT_FALSE(FindRecursive(top, "Foot"));
    EXPECT_EQ(GetChildren(top).size(), 5u);
    EXPECT_EQ(GetChildren(top, true).size(), 4u);
    EXPECT_EQ(GetChildren(*top.Find("Left"), true).size(), 1u) << "a child's own state must count, not that of its parent";

    Transform &small = *top.Find("Big/Small"), &plain = *top.Find("Plain");
    const TransformValues local = LocalTransformValues(small), world = WorldTransformValues(small);
    SetFromWorldTransformValues(plain, world);
    EXPECT_EQ(plain.object->name, "Small");
    EXPECT_LT(glm::distance(plain.Position(), small.Position()), .001f);
    EXPECT_GT(std::abs(glm::dot(plain.Rotation(), small.Rotation())), .999f);
    EXPECT_EQ(plain.LocalScale(), Vector3(1)) << "the scale must not change";
    SetFromLocalTransformValues(plain, local);
    EXPECT_EQ(plain.LocalPosition(), Vector3(1, 2, 3));
    EXPECT_EQ(plain.LocalScale(), Vector3(3));
    CopyLocalValuesTo(*top.Find("Big"), plain);
    EXPECT_EQ(plain.LocalPosition(), Vector3(1, 0, 0));
    EXPECT_NEAR(plain.Forward().x, 1, .001f);
    EXPECT_EQ(plain.LocalScale(), Vector3(2, 4, 1));

    top.Find("Right")->SetParent(*top.Find("Big"), false);
    SetWorldScale(*top.Find("Big/Right"), Vector3(2));
    EXPECT_LT(glm::distance(top.Find("Big/Right")->LocalScale(), Vector3(1, .5f, 2)), .001f);
}

TEST_F(ExtensionsTest, ListHelpersPopEndsAndRandomElements)
{
    std::vector<int> list{1, 2, 3, 4, 5, 6, 7, 8};
    EXPECT_EQ(PopFirst(list), 1);
    EXPECT_EQ(PopLast(list), 8);
    for (int i = 0; i < 20; ++i)
        EXPECT_TRUE(Contains(list, RandomOf(list)));
    std::set<int> taken;
    while (!list.empty())
        taken.insert(ShuffleStackAndPop(list));
    EXPECT_EQ(taken, (std::set<int>{2, 3, 4, 5, 6, 7}));
    EXPECT_EQ(RandomOf(list), 0);
    for (const auto pop : {PopFirst<int>, PopLast<int>, ShuffleStackAndPop<int>})
        EXPECT_THROW(pop(list), Error);
}

TEST_F(ExtensionsTest, HitAndVectorHelpersRespectLimits)
{
    const auto slope = Read("turn: 0 0 30\nBoxCollider:");
    RayHit hit;
    hit.collider = slope->Get<Collider>();
    hit.normal = slope->transform().Up();
    EXPECT_TRUE(IsWithinAngleFromNormal(hit, 10)) << "the angle must be measured from the object's own upper side";
    hit.normal = Up;
    EXPECT_FALSE(IsWithinAngleFromNormal(hit, 29));
    EXPECT_TRUE(IsWithinAngleFromNormal(hit, 31));
    hit.point = {3, 0, 0};
    EXPECT_FALSE(IsWithinSqrDistanceFromPoint(hit, {}, 9));
    EXPECT_TRUE(IsWithinSqrDistanceFromPoint(hit, {}, 9.1f));

    EXPECT_TRUE(IsCloseToZeroVector({.009f, -.009f, 0}));
    EXPECT_FALSE(IsCloseToZeroVector({.01f, 0, 0}));
    EXPECT_EQ(GetZeroYNormalizedVector({0, 7, -3}), Vector3(0, 0, -1));
    EXPECT_EQ(GetZeroYNormalizedVector({0, 7, 0}), Vector3(0));
}

TEST_F(ExtensionsTest, DelayedActionsUseGameOrRealTime)
{
    const auto level = Read("/Sign: { x: center 0 9, y: center 0 9, Label: }\n/Clock: { BRTimeManager: }");
    const Ref<Label> sign = level->transform().Find("Sign")->object->Get<Label>();
    const Ref<BRTimeManager> clock = level->transform().Find("Clock")->object->Get<BRTimeManager>();
    std::string told;
    StartDelayedAction(*clock, [&] { told += "game "; }, 1);
    StartRealtimeDelayedAction(*clock, [&] { told += "real "; }, 1);
    clock->StartRoutine(AnimateTextCount(sign, 10, 4, 1.99f, false));
    RunSeconds(.5);
    EXPECT_EQ(sign->Text(), "8");
    clock->SetPaused(true, false);
    RunSeconds(1);
    EXPECT_EQ(told, "real ");
    EXPECT_EQ(sign->Text(), "8");
    clock->SetPaused(false, false);
    RunSeconds(.6);
    EXPECT_EQ(told, "real game ");
    RunSeconds(2);
    EXPECT_EQ(sign->Text(), "3") << "the count may overshoot by one step";
}
