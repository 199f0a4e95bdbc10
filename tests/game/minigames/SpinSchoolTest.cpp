#include "game/foundation/Extensions.h"
#include "game/minigames/spin/tutrotatemove/TutRotateMove.h"
#include "tests/game/framework/PlayersTest.h"

// The real lesson of turning and running, with phones.
struct SpinSchoolTest : PlayersTest {
    SpinSchoolTest()
    {
        JoinAll();
        Play("TutRotateMove", ETheme::TUTORIAL);
    }
    Transform& Ape(const std::string& guid) { return players->GetPlayerFromGuid(guid)->transform(); }
};

TEST_F(SpinSchoolTest, TouchedBananaDisappearsAndReappearsElsewhere)
{
    const Ref<TutRotateMoveBanana> banana = FindAll<TutRotateMoveBanana>().front();
    const Ref<Renderer> model = banana->object->InChildren<Renderer>();
    for (int bananas = 0; bananas < 8; ++bananas) {
        const Vector3 place = banana->transform().Position();
        Ape("a").SetPosition(place - Vector3(place.x > 0 ? 2 : -2, 0, 0)); // towards the middle: there is room
        const auto seesIt = [&] { return Angle(Ape("a").Forward(), place - Ape("a").Position()) < 10; };
        ASSERT_TRUE(Until(seesIt));
        EXPECT_TRUE(model->IsEnabled());
        Press("a");
        EXPECT_TRUE(Until([&] { return !model->IsEnabled(); }, 60)) << place.x << " " << place.z;
        Release("a");
        ASSERT_TRUE(Until([&] { return model->IsEnabled(); }, 60)) << "a new banana must appear";
        EXPECT_GT(glm::distance(banana->transform().Position(), place), 1);
        for (const char* guid : {"a", "b", "c", "d"})
            EXPECT_GT(glm::distance(banana->transform().Position(), Ape(guid).Position()), 1.5f) << guid;
    }
}

TEST_F(SpinSchoolTest, DisconnectedPlayerStandsStillAndLessonStillEnds)
{
    const auto setLost = [this](bool isLost) {
        manager->GetPlayerData("b")->SetIsDisconnected(isLost);
        (isLost ? manager->OnPlayerDisconnected : manager->OnPlayerAdded)("b");
    };
    const auto moves = [this] {
        const Vector3 before = Ape("b").Position(), ahead = Ape("b").Forward();
        RunSeconds(.3);
        return glm::distance(Ape("b").Position(), before) > .1f || Angle(Ape("b").Forward(), ahead) > 10;
    };
    Press("b");
    RunSeconds(.2);
    setLost(true);
    RunSeconds(1);
    EXPECT_FALSE(moves()) << "a player whose phone was lost while pressing must stand still";
    EXPECT_FALSE(FindRecursive(Ape("b"), "Player_Arrow_Mesh")->object->IsActive()) << "a disconnected player must show no arrow";
    setLost(false);
    RunSeconds(.2);
    EXPECT_TRUE(moves());

    setLost(true);
    for (const double end = now + 60; now < end && loader->CurrentGame()->Name != "Wrap"; Run())
        ;
    EXPECT_TRUE(Starts("Wrap")) << "the lesson must end although a player is disconnected";
}
