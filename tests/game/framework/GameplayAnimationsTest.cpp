#include "game/framework/level/GameplayAnimations.h"
#include "PlayersTest.h"

using GameplayAnimationsTest = PlayersTest;

TEST_F(GameplayAnimationsTest, AnimatorIdlesUntilRoundStarts)
{
    Write("controllers/waiting", R"(
Base Layer:
  Rest: { play: discoOver, IdleStateMachineBehaviourTrigger: }
  Go:   discoTurns  also StartIntro
Others:
  Busy:
  Free: discoTurns  when Idling)");
    Write("templates/test/Gate", "Animator: { controller: waiting }\nGenericAnimationWaitForGameStart:");
    const auto animator = Instantiate(Resources::Load<SceneObject>("test/Gate"))->Get<Animator>();
    Run(2);
    EXPECT_TRUE(animator->GetBool("Idling"));
    BREvents::Raise(GameplayEndIntroToRoundEvent());
    Run(2);
    EXPECT_FALSE(animator->GetBool("Idling"));
}
