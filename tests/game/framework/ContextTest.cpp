#include "game/framework/level/SceneContext.h"
#include "tests/game/Fixture.h"

struct PongContext : SceneContext {
    std::string LevelName() const override { return "Pong"; }
    CLASS(PongContext, SceneContext)
};
REGISTER(PongContext)

using ContextTest = GameTest;

TEST_F(ContextTest, InjectFindsNearestSceneContext)
{
    const Ref<SceneObject> level = New<SceneObject>("Level"), hidden = New<SceneObject>("Hidden", level->transform());
    const auto context = level->Add<PongContext>();
    hidden->SetActive(false);
    Ref<SceneContext> found;
    Inject(found, *hidden);
    EXPECT_EQ(found, context);
    EXPECT_EQ(EnabledGames::Instance()->GetMinigame(found->LevelId()).levelName, "Pong");

    const auto inner = hidden->Add<SceneContext>();
    Inject(found, *hidden);
    EXPECT_EQ(found, inner);
    EXPECT_EQ(inner->LevelId(), EnabledGames::UnknownGame);

    Ref<PongContext> none;
    Inject(none, *New<SceneObject>("Elsewhere"));
    EXPECT_FALSE(none);
    EXPECT_TRUE(Logged("Missing PongContext in scene!"));
}
