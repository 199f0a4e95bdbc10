#include "engine/data/Resources.h"
#include "engine/ui/Widgets.h"
#include "game/debug/RuntimeDebugConsole.h"
#include "tests/game/Fixture.h"

using ConsoleTest = GameTest;

TEST_F(ConsoleTest, ConsoleShowsErrorsButNoWarnings)
{
    const Ref<SceneObject> all = Instantiate(Resources::Load<SceneObject>("persistent/Developers"));
    const auto console = all->InChildren<RuntimeDebugConsole>(true);
    const Ref<SceneObject> shown = all->transform().Find("Shown")->object;
    shown->SetActive(true);
    const Ref<SceneObject> window = all->transform().Find("Shown/Console/Window")->object;
    EXPECT_FALSE(window->OwnActive());
    Log::Write(LogKind::Warning, "careful");
    Log::Write(LogKind::Error, "ouch");
    console->OnFrame();
    EXPECT_EQ(console->Logs().size(), 1u);
    EXPECT_TRUE(window->OwnActive());
    EXPECT_EQ(window->InChildren<ScrollView>()->content->object->Children().size(), 1u);
    console->Clear();
    EXPECT_FALSE(window->OwnActive());
}

// A window of 4K has twice as many pixels as the canvas has units.
TEST_F(ConsoleTest, ConsoleFollowsTouchAtAnyResolution)
{
    Instantiate(Resources::Load<SceneObject>("persistent/Events"));
    for (const float pixelsPerUnit : {1.f, 2.f}) {
        Display::size = Vector2(1920, 1080) * pixelsPerUnit;
        const Ref<SceneObject> all = Instantiate(Resources::Load<SceneObject>("persistent/Developers"));
        all->transform().Find("Shown")->object->SetActive(true);
        Log::Write(LogKind::Error, "ouch");
        Run();
        const SceneObject& window = *all->transform().Find("Shown/Console/Window")->object;
        const auto corners = [&] { return static_cast<Rectangle&>(window.transform()).WorldCorners(); };
        const Vector2 size = Vector2(corners()[2] - corners()[0]) / pixelsPerUnit;
        EXPECT_NEAR(size.x, .6 * (1920 - 40), 1);
        EXPECT_NEAR(size.y, .3 * (1080 - 40), 1);

        const auto touch = [this](InputFrame::Change change, Vector2 at) {
            EventSystem::input.pointers = {{change, 0, {at.x, Display::size.y - at.y}}};
            Run();
        };
        const Vector2 title = Widgets::CenterOf(*window.transform().Find("Title")->object), begin = title + Vector2(100, 0), way(300, -200);
        touch(InputFrame::Change::Down, title);
        touch(InputFrame::Change::Move, begin); // from here on, the touch no longer counts as a press
        const Vector2 before = corners()[1];
        touch(InputFrame::Change::Move, begin + way);
        touch(InputFrame::Change::Up, begin + way);
        EXPECT_LT(glm::distance(Vector2(corners()[1]), before + way), 1);
        Destroy(all);
    }
    Display::size = {1920, 1080};
}
