#include "game/session/StartUp.h"
#include "game/session/PersistantLoadUI.h"
#include "tests/game/Fixture.h"

struct StartUp : GameTest {};

TEST_F(StartUp, StartUpCreatesOnlyMissingObjects)
{
    const auto template1 = &SceneObject::MakeDormant("One"), template2 = &SceneObject::MakeDormant("Two");
    const auto begin = [&](std::vector<Ref<SceneObject>> spawns) {
        SceneObject& maker = SceneObject::MakeDormant("Maker");
        FindField(*maker.Add<PersistantInstantiator>(), "m_Spawns").As<std::vector<Ref<SceneObject>>>() = std::move(spawns);
        Wake(maker);
        std::string names;
        for (const SceneObject* child : FindByTag("Persistant")->Children())
            names += child->name + " ";
        return names;
    };
    EXPECT_EQ(begin({template1, {}}), "One ");
    EXPECT_EQ(begin({template1, template2}), "One Two ");
    delete template1;
    delete template2;
}

TEST_F(StartUp, ObjectsCreatedForSceneAreRemovedWithIt)
{
    const auto made = &SceneObject::MakeDormant("One");
    SceneObject& maker = SceneObject::MakeDormant("Maker");
    FindField(*maker.Add<GenericInstantiator>(), "m_Spawns").As<std::vector<Ref<SceneObject>>>() = {{}, made, made};
    Wake(maker);
    ASSERT_EQ(maker.Children().size(), 2u);
    const Ref<SceneObject> first = maker.Children()[0];
    SwitchScene({});
    Run();
    EXPECT_FALSE(first);
    delete made;
}

TEST_F(StartUp, StartUpWaitsTwoSecondsForEachLogo)
{
    const Ref<SceneObject> overlay = Instantiate(Resources::Load<SceneObject>("startup/Overlay"));
    const auto screen = overlay->Get<PersistantLoadUI>();
    const auto waitFor = [&] {
        const double start = now;
        const RoutineHandle waiting = screen->StartRoutine(screen->WaitUntilAllPresented());
        while (waiting.IsActive() && now < start + 30)
            Run();
        return now - start;
    };
    const size_t logos = overlay->transform().Find("Logos")->object->AllInChildren<WidgetGroup>(true).size();
    screen->Show(true);
    EXPECT_NEAR(waitFor(), 2 * logos + .1, .1);
    screen->Show(false);
    EXPECT_LT(waitFor(), .1); // without logos there is nothing to wait for

    Instantiate(Resources::Load<SceneObject>("startup/Overlay"));
    Run();
    EXPECT_EQ(PersistantLoadUI::Instance(), screen); // a second one removes itself at once
    screen->FadeOut();
    Run();
    EXPECT_FALSE(PersistantLoadUI::Instance());
}
