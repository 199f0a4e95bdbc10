#include "engine/data/Resources.h"
#include "game/debug/RuntimeDebugConsole.h"
#include "tests/game/Fixture.h"

using ConsoleTest = GameTest;

TEST_F(ConsoleTest, TheConsoleShowsWhatFailed)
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
