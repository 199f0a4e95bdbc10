#include "game/minigames/jump/tutrunnjump/TutRunNJump.h"
#include "tests/game/framework/PlayersTest.h"

// The real lesson of running and jumping, with phones.
struct RunSchoolTest : PlayersTest {
    double began = 0;

    void Begin()
    {
        JoinAll();
        Play("TutRunNJump", ETheme::TUTORIAL);
        began = Time::game;
    }
    double Lasted() const { return Time::game - began; }
    bool IsThrough(const std::string& guid) { return !players->GetPlayerFromGuid(guid)->object->IsActive(); }
    bool AllAreThrough() { return IsThrough("a") && IsThrough("b") && IsThrough("c") && IsThrough("d"); }
};

TEST_F(RunSchoolTest, RandomTappersFinishLessonButNotAtOnce)
{
    Begin();
    std::map<std::string, double> next;
    double first = 0;
    while (!AllAreThrough() && Lasted() < 40) {
        RunSeconds(.05);
        for (const char* guid : {"a", "b", "c", "d"}) {
            if (!first && IsThrough(guid))
                first = Lasted();
            if (Time::game < next[guid])
                continue;
            next[guid] = Time::game + Random::game.Range(.2f, 2.f);
            Press(guid), Release(guid);
        }
    }
    EXPECT_GT(first, 8);
    EXPECT_LT(Lasted(), 25);
    EXPECT_TRUE(Starts("Wrap"));
}

TEST_F(RunSchoolTest, LessonEndsWithoutAnyPress)
{
    Begin();
    while (!AllAreThrough() && Lasted() < 60)
        RunSeconds(.1);
    EXPECT_LT(Lasted(), 32);
    EXPECT_TRUE(Starts("Wrap"));
}

TEST_F(RunSchoolTest, FastPlayerLeavesStarsForOthers)
{
    Begin();
    const std::vector<Ref<FirstStarCondition>> stars = FindAll<FirstStarCondition>();
    for (const char* guid : {"a", "b"}) {
        for (const Ref<FirstStarCondition>& star : stars) {
            players->GetPlayerFromGuid(guid)->MovableRoot()->SetPosition(star->transform().Position());
            Run(), Run();
        }
        EXPECT_EQ(manager->GetPlayerData(guid, true)->StarsCount(), 1) << guid;
    }
}
