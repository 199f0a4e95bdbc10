#include "engine/data/Resources.h"
#include "engine/ui/Canvas.h"
#include "game/session/TransitionBasicAnimation.h"
#include "SessionTest.h"

using TransitionTest = SessionTest;

TEST_F(TransitionTest, TransitionShowsAndHidesItsCover)
{
    Write("controllers/curtain", R"(
Base Layer:
  Open: gone
  Transition: fadeIn then Closed
  Closed: shown
  EndTransition: fadeOut then Open)");
    Write("templates/Curtain", R"(
TransitionBasicAnimation: { m_TransitionCamera: ., m_TransitionObject: /Cloth, m_TransitionAnimator: /Cloth, m_CoverStateName: Closed, m_EndStateName: Open }
Camera:
/Cloth: { x: wide 0 0, y: tall 0 0, WidgetGroup: , Animator: { controller: curtain } })");
    for (const bool isPutAway : {false, true}) {
        const Ref<SceneObject> curtain = Instantiate(Resources::Load<SceneObject>("Curtain"));
        curtain->SetActive(!isPutAway);
        const auto transition = curtain->Get<TransitionBasicAnimation>();
        const Ref<SceneObject> cloth = curtain->transform().Find("Cloth")->object;
        const auto finish = [&](Routine routine) {
            const RoutineHandle running = manager->StartRoutine(std::move(routine));
            return Until([&] { return !running.IsActive(); });
        };
        Run();
        EXPECT_FALSE(cloth->IsActive());
        EXPECT_TRUE(finish(transition->StartTransition()));
        EXPECT_TRUE(cloth->IsActive() && curtain->Get<Camera>()->IsEnabled());
        EXPECT_EQ(cloth->Get<WidgetGroup>()->alpha, 1);
        EXPECT_TRUE(finish(transition->EndTransition()));
        EXPECT_FALSE(cloth->IsActive() || curtain->Get<Camera>()->IsEnabled());
    }
}
