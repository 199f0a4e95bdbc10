#include "../Fixture.h"
#include "engine/animation/Tween.h"
#include "game/foundation/BRTimeManager.h"

namespace {
struct TimeManagerTest : GameTest {
    Ref<BRTimeManager> manager = New<SceneObject>("Time")->Add<BRTimeManager>();
    struct Waiter : Component {
        Routine WaitCR(float seconds)
        {
            co_await WaitForZorvikRealtime(seconds);
            GameTest::heard += 'w';
        }
    };
};
}

TEST_F(TimeManagerTest, NestedPausesRestoreTimeScale)
{
    manager->StartSlowMo(.5f, -1);
    Run(3);
    EXPECT_EQ(Time::scale, .5f);
    manager->SetPaused(true, true);
    manager->SetPaused(true, false);
    EXPECT_EQ(Time::scale, 0);
    manager->SetPaused(false, false);
    EXPECT_TRUE(manager->IsPaused());
    EXPECT_EQ(manager->CurrentPauseLevel(), 1);
    manager->SetPaused(false, true);
    EXPECT_FALSE(manager->IsPaused());
    EXPECT_EQ(Time::scale, .5f);
    manager->StopSlowMo();
    EXPECT_EQ(Time::scale, 1);
    manager->StopSlowMo();
    EXPECT_TRUE(Logged("SlowMo not active, nothing to stop!"));
}

TEST_F(TimeManagerTest, SlowMotionCannotStartDuringAnotherOne)
{
    manager->StartSlowMo(.1f, .3f);
    Run(3);
    manager->StartSlowMo(.5f, 1);
    EXPECT_TRUE(Logged("SlowMo already in progress, cannot start new!"));
    Run(3);
    EXPECT_EQ(Time::scale, .1f);
    RunSeconds(.4);
    EXPECT_EQ(Time::scale, 1);
}

TEST_F(TimeManagerTest, PausesExtendSlowMotionAndWaits)
{
    auto waiter = New<SceneObject>("Waiter")->Add<Waiter>();
    manager->StartSlowMo(.5f, 1);
    waiter->StartRoutine(waiter->WaitCR(2));
    RunSeconds(.5);
    manager->SetPaused(true, false);
    RunSeconds(10);
    manager->SetPaused(false, false);
    EXPECT_EQ(Time::scale, .5f);
    EXPECT_EQ(Heard(), "");
    RunSeconds(.75);
    EXPECT_EQ(Time::scale, 1);
    RunSeconds(.8);
    EXPECT_EQ(Heard(), "w");
}

TEST_F(TimeManagerTest, PauseStopsRealTimeAnimators)
{
    auto plain = New<SceneObject>("Plain")->Add<Animator>(), menu = New<SceneObject>("Menu")->Add<Animator>();
    plain->clock = menu->clock = Clock::Real;
    menu->object->tag = BRTimeManager::PAUSE_TAG;
    manager->SetPaused(true, false);
    EXPECT_EQ(plain->clock, Clock::Game);
    EXPECT_EQ(menu->clock, Clock::Real);
    manager->SetPaused(false, false);
    EXPECT_EQ(plain->clock, Clock::Real);
    manager->SetPaused(false, false); // one too many
    EXPECT_EQ(Time::scale, 1);
    EXPECT_FALSE(manager->IsPaused());
}

TEST_F(TimeManagerTest, PauseResetsChangedTimeScaleToZero)
{
    manager->SetPaused(true, false);
    manager->StopSlowMo();
    EXPECT_EQ(Time::scale, 1);
    Run();
    EXPECT_EQ(Time::scale, 0);
    EXPECT_TRUE(Logged("TimeManager: Time scale was 1 while paused."));
}

TEST_F(TimeManagerTest, ResetEndsAllPauses)
{
    struct Ear : BRGameObject {
        void OnCreate() override
        {
            BREvents::AddListener(this, &Ear::OnLevel);
            BREvents::AddListener(this, &Ear::OnAudioLevel);
            BREvents::AddListener(this, &Ear::OnState);
            BREvents::AddListener(this, &Ear::OnAudioState);
        }
        void OnLevel(const TimeManagerPausedLevelChanged& event) { GameTest::heard += "level " + std::to_string(event.PauseLevel) + " "; }
        void OnAudioLevel(const TimeManagerAudioPausedLevelChanged& event)
        {
            GameTest::heard += "sound " + std::to_string(event.PauseLevel) + " ";
        }
        void OnState(const TimeManagerPausedStateChanged& event) { GameTest::heard += event.Paused ? "paused " : "goes on "; }
        void OnAudioState(const TimeManagerAudioPausedStateChanged& event) { GameTest::heard += event.Paused ? "silent " : "audible "; }
    };
    New<SceneObject>("Ear")->Add<Ear>();
    manager->SetPaused(true, true);
    manager->SetPaused(true, false);
    EXPECT_EQ(Heard(), "level 1 paused sound 1 silent level 2 ");
    manager->Reset();
    EXPECT_EQ(Heard(), "level 0 sound 0 goes on audible ");
    EXPECT_EQ(Time::scale, 1);
    EXPECT_FALSE(manager->IsPaused() || manager->IsAudioPaused());
}

TEST_F(TimeManagerTest, ObsoleteSlowMotionLogsErrorWhenItEnds)
{
    const auto old = New<SceneObject>("Old")->Add<GenericSlowMoManager>();
    FindField(*old, "m_SlowMoDuration").SetNumber(1);
    FindField(*old, "b_SlowMoActive").SetNumber(1);
    RunSeconds(.9);
    EXPECT_TRUE(errors.empty());
    RunSeconds(.2);
    EXPECT_TRUE(Logged("Try to call OBSOLETE stop slow motion!!"));
}
