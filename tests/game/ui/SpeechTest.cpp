#include "engine/data/Resources.h"
#include "game/audio/AudioHelper.h"
#include "game/foundation/BRTimeManager.h"
#include "game/session/ServerPrefs.h"
#include "game/ui/host/GenericPlayerSpeechBubble.h"
#include "game/ui/host/UISubtitles.h"
#include "tests/game/Fixture.h"

// The television shows subtitles for speech.
struct SpeechSubtitlesTest : GameTest {
    const ServerPrefs before = std::exchange(ServerPrefs::Instance(), {});
    Ref<SceneObject> subtitles;

    SpeechSubtitlesTest()
    {
        New<SceneObject>("Time")->Add<BRTimeManager>();
        Instantiate(Resources::Load<SceneObject>("persistent/Sound")); // contains the clock that times speech
        subtitles = Instantiate(Resources::Load<SceneObject>("persistent/Subtitles"));
        Run(3);
    }
    ~SpeechSubtitlesTest() override { ServerPrefs::Instance() = before; }

    static void Say(std::vector<SubtitleItem> items)
    {
        OnSubtitledAudioStarted speech;
        speech.Items = std::move(items);
        BREvents::Raise(speech);
    }
    std::string Shown() const { return subtitles->Get<Canvas>()->IsEnabled() ? subtitles->InChildren<Label>()->Text() : "-"; }
    std::string ShownAfter(double seconds)
    {
        RunSeconds(seconds);
        return Shown();
    }
};

TEST_F(SpeechSubtitlesTest, SubtitlesShowNewestSentence)
{
    EXPECT_EQ(Shown(), "-");
    Say({{1, 0, 2, "Jump!"}, {2, 1, 3, "Higher!"}, {3, 5, 9, "Oh."}});
    EXPECT_EQ(ShownAfter(.5), "Jump!");
    EXPECT_EQ(ShownAfter(1), "Higher!");
    EXPECT_EQ(ShownAfter(1), "Higher!"); // the end of the first sentence does not hide the second
    EXPECT_EQ(ShownAfter(1), "-");
    EXPECT_EQ(ShownAfter(2), "Oh.");
    BREvents::Raise(OnSubtitledAudioStopped());
    EXPECT_EQ(Shown(), "-");

    Say({{1, 0, 2, "Oh."}, {2, 3, 5, "Never said"}});
    EXPECT_EQ(ShownAfter(.5), "Oh.");
    BREvents::Raise(RestartFullGameStartedEvent());
    EXPECT_EQ(Shown(), "-");
    EXPECT_EQ(ShownAfter(4), "-");
}

TEST_F(SpeechSubtitlesTest, SubtitleSettingAppliesFromNextSentence)
{
    Say({{1, 0, 2, "Jump!"}, {2, 3, 5, "Higher!"}, {3, 6, 8, "Oh."}});
    EXPECT_EQ(ShownAfter(.5), "Jump!");
    ServerPrefs::Instance().UseSubtitles = false;
    EXPECT_EQ(ShownAfter(.5), "Jump!");
    EXPECT_EQ(ShownAfter(3), "-");
    ServerPrefs::Instance().UseSubtitles = true;
    EXPECT_EQ(ShownAfter(3), "Oh.");
    subtitles->Get<UISubtitles>()->SetSubtitleActive(false);
    EXPECT_EQ(Shown(), "-");
}

using SpeechBubbleTest = GameTest;

TEST_F(SpeechBubbleTest, SpeechBubbleHidesAtEarliestRequestedTime)
{
    const Ref<SceneObject> made = Instantiate(Resources::Load<SceneObject>("television/Speech bubble"));
    const Ref<GenericPlayerSpeechBubble> bubble = made->Get<GenericPlayerSpeechBubble>();
    const Ref<SceneObject> paper = made->transform().Find("Bubble")->object;
    Run();
    EXPECT_FALSE(paper->IsActive());
    bubble->ShowMessage("Mine!", 3);
    RunSeconds(1);
    bubble->ShowMessage("No, mine!", 5);
    RunSeconds(1.9);
    EXPECT_TRUE(paper->IsActive());
    EXPECT_EQ(made->InChildren<Label>()->Text(), "No, mine!");
    RunSeconds(.2);
    EXPECT_FALSE(paper->IsActive());
    bubble->ShowMessage("Still mine.", 0);
    RunSeconds(2);
    EXPECT_TRUE(paper->IsActive());
}
