#include "../Fixture.h"
#include "engine/audio/Audio.h"
#include "engine/audio/SoundReader.h"
#include "engine/data/Files.h"
#include "game/audio/VorkaleeAudio.h"
#include <filesystem>
#include <fstream>
#include <unistd.h>

using AudioList::Sounds;

namespace {
// The television's own sound, on a clock of the test's.
struct GameSound : GameTest {
    Ref<SceneObject> sound;
    const std::string file = testing::TempDir() + "game sound " + std::to_string(getpid()) + ".wav";

    GameSound()
    {
        Time::screenRate = 0;
        Audio::Open(Audio::Output::Clock);
        New<SceneObject>("Time")->Add<BRTimeManager>();
        sound = Instantiate(Resources::Load<SceneObject>("persistent/Sound"));
        Run(3);
    }
    ~GameSound() override
    {
        Audio::Record("");
        std::remove(file.c_str());
    }
    // How loud each twentieth of a second was.
    std::vector<float> Loudness()
    {
        Run(2);
        Audio::Record("");
        const auto samples = DecodeSound(file);
        std::vector<float> loudness;
        const size_t length = 2 * MixRate / 20;
        for (size_t at = 0; at + length <= samples->values.size(); at += length) {
            float sum = 0;
            for (size_t i = at; i < at + length; ++i)
                sum += samples->values[i] * samples->values[i];
            loudness.push_back(std::sqrt(sum / length));
        }
        return loudness;
    }
    Ref<GlobalAudioManager> Manager() const { return GlobalAudioManager::Instance(); }
};
}

TEST_F(GameSound, MusicChangesOnTheBeatWithoutAGap)
{
    const double begin = Audio::Time();
    Audio::Record(file);
    AudioHelper::ChangeMusic(Sounds::JUNGLE_MUSIC_MAIN, false);
    RunSeconds(4);
    AudioHelper::ChangeMusic(Sounds::PIRATE_MUSIC_MAIN, true);
    AudioHelper::ChangeMusic(Sounds::WIZARD_MUSIC_MAIN, true); // waits until the first change is over
    RunSeconds(14);
    BRTimeManager::Instance()->SetPaused(true, true); // the music plays on
    RunSeconds(60);
    BRTimeManager::Instance()->SetPaused(false, true);
    AudioHelper::ChangeMusic(Sounds::HAUNTED_MUSIC_MAIN, false);
    RunSeconds(5);
    const std::vector<float> loudness = Loudness();

    const auto first = std::find_if(loudness.begin(), loudness.end(), [](float level) { return level > .001f; });
    ASSERT_NE(first, loudness.end());
    const double start = begin + (first - loudness.begin()) * .05, step = std::fmod(start + .05, 1.2);
    EXPECT_LT(step, .11) << start;
    int silent = 0, longest = 0;
    for (auto level = first; level != loudness.end(); ++level)
        longest = std::max(longest, silent = *level < .0005f ? silent + 1 : 0);
    EXPECT_LE(longest, 6); // rests between notes are shorter than a third of a second
}

TEST(GameSoundMusic, AreReadFromAnyPlace)
{
    const std::string path = Files::Find("Bundles/AudioServer/Jungle_Music_Main.ogg");
    const auto whole = DecodeSound(path);
    SoundReader reader(path);
    Random random(9);
    std::vector<int16_t> part(2 * 5000);
    for (int i = 0; i < 30; ++i) {
        const int64_t from = i == 0 ? reader.Frames() - 4000 : random.Range(0, int(reader.Frames()) - 5000);
        reader.Read(from, part);
        const size_t count = std::min(part.size(), whole->values.size() - 2 * from);
        ASSERT_TRUE(std::equal(part.begin(), part.begin() + count, whole->values.begin() + 2 * from)) << from;
    }
}

TEST_F(GameSound, HandlesSpeakToTheirOwnSoundOnly)
{
    const AudioClipHandle first = AudioHelper::PlayAudio(Sounds::GEN_GO);
    ASSERT_TRUE(first.IsPlaying());
    const float length = first.ClipLength();
    RunSeconds(length + .3);
    EXPECT_TRUE(first && !first.IsPlaying()); // it released itself
    const AudioClipHandle second = AudioHelper::PlayAudio("gen_go");
    first.Stop();
    first.SetVolume(0);
    EXPECT_TRUE(second.IsPlaying());
    AudioHelper::StopAudioFadeout(second, .2f);
    RunSeconds(.1);
    EXPECT_NEAR(second.UnsafeAudioSource()->volume, .5f, .15f);
    RunSeconds(.2);
    EXPECT_FALSE(second.IsPlaying());
    EXPECT_THROW(AudioHelper::PlayAudio("GEN_NOTHING"), Error);
}

TEST_F(GameSound, CooldownsRefuseAndPreparedSoundsWait)
{
    EXPECT_TRUE(AudioHelper::PlayAudio(Sounds::GEN_BALL_HIT));
    EXPECT_FALSE(AudioHelper::PlayAudio(Sounds::GEN_BALL_HIT)); // four in a frame would be too loud
    EXPECT_TRUE(Logged("Skipping sound 'GEN_Ball_Hit'"));
    const AudioClipHandle prepared = AudioHelper::GetAudio(Sounds::GEN_BALL_HIT);
    EXPECT_TRUE(prepared && !prepared.IsPlaying());
    RunSeconds(1);
    EXPECT_TRUE(AudioHelper::PlayAudio(Sounds::GEN_BALL_HIT));
    const WaitUntilAudioClipStarted wait(prepared);
    prepared.Play();
    EXPECT_TRUE(prepared.IsPlaying());
    EXPECT_TRUE(wait.IsActive()) << "its owner knows what it does";
    EXPECT_FALSE(WaitUntilAudioClipStarted(prepared).IsActive());
    prepared.StopAndRelease();
    EXPECT_FALSE(wait.IsActive());
    EXPECT_FALSE(AudioHelper::PlayAudio(PlayConfig{.SoundID = "GEN_Nothing"}));
    EXPECT_TRUE(Logged("Missing trigger: GEN_Nothing"));
}

TEST_F(GameSound, ApesThatScratchAreHeardOnceForAll)
{
    for (const char* ape : {"apes/Blue", "apes/Green"})
        Instantiate(Resources::Load<SceneObject>(ape))->Get<Animator>()->SetTrigger("Scratch");
    Run(3);
    EXPECT_TRUE(Logged("Skipping sound 'WRAP_CH_Scratch'")); // the second one's
}

TEST_F(GameSound, RemarksAreLeftOutWhileSomebodySpeaks)
{
    const AudioClipHandle first = AudioHelper::PlayAudio(Sounds::GEN_HYPE_BOB_LASTBALL);
    EXPECT_FALSE(AudioHelper::PlayAudio(Sounds::GEN_HYPE_BOB_GOTIT));
    EXPECT_FALSE(AudioHelper::PlayAudio(Sounds::WRAP_HYPE_BOB_WELCOME)) << "the first phones come while he greets";
    EXPECT_TRUE(AudioHelper::PlayAudio(Sounds::GEN_HYPE_BOB_TIMESUP).IsPlaying()) << "what has to be said is said at once";
    RunSeconds(first.ClipLength() + 3);
    EXPECT_TRUE(AudioHelper::PlayAudio(Sounds::GEN_HYPE_BOB_GOTIT));
}

TEST_F(GameSound, WhoeverWantsToSpeakDuringAPauseWaits)
{
    BRTimeManager::Instance()->SetPaused(true, true);
    const AudioClipHandle voice = AudioHelper::PlayAudio(Sounds::LOADINGSCREEN_INS_BOARD_A);
    const AudioClipHandle button = AudioHelper::PlayAudio(Sounds::GEN_UI_LOADED);
    RunSeconds(.2);
    EXPECT_EQ(voice.UnsafeAudioSource()->Time(), 0);
    EXPECT_GT(button.UnsafeAudioSource()->Time(), 0);
    BRTimeManager::Instance()->SetPaused(false, true);
    RunSeconds(.2);
    EXPECT_GT(voice.UnsafeAudioSource()->Time(), 0);
}

TEST_F(GameSound, ClipsAreLoadedWhileSomebodyUsesThem)
{
    const AudioClipHandle one = AudioHelper::PlayAudio(Sounds::BOARD_CAKE), other = AudioHelper::PlayAudio(Sounds::BOARD_CAKE);
    const Ref<AudioClip> clip = one.UnsafeAudioSource()->clip;
    one.StopAndRelease();
    EXPECT_TRUE(clip->HasSamples());
    Manager()->PreloadAudioSync("board");
    other.StopAndRelease();
    EXPECT_TRUE(clip->HasSamples());
    Manager()->UnloadAudio("BOARD");
    EXPECT_FALSE(clip->HasSamples());
}

TEST_F(GameSound, VoicesHaveSubtitles)
{
    std::string said;
    const Callback<void(const OnSubtitledAudioStarted&)> listener = [&](const OnSubtitledAudioStarted& event) {
        for (const SubtitleItem& item : event.Items)
            said += item.Text + "|";
    };
    BREvents::AddListener<OnSubtitledAudioStarted>(listener);
    AudioHelper::PlayAudio(Sounds::TUTORIAL_INS_LAUNCHER_A);
    EXPECT_GT(said.size(), 10u);

    const std::filesystem::path own = testing::TempDir() + "subtitles " + std::to_string(getpid());
    std::filesystem::create_directories(own / "Bundles/AudioServerSubtitles_en-gb");
    std::ofstream(own / "Bundles/AudioServerSubtitles_en-gb/gen_GO.txt") << "1\n00:00:00 --> 00:00:01\nGo!";
    Files::SetInstallation(own);
    BREvents::Raise(LanguageChangedEvent{.From = "de-de", .To = "en-gb"});
    said.clear();
    AudioHelper::PlayAudio(Sounds::GEN_GO);
    EXPECT_EQ(said, "Go!|") << "whatever the letter case of its file";
    Files::SetInstallation("");
    std::filesystem::remove_all(own);
    BREvents::RemoveListener<OnSubtitledAudioStarted>(listener);
}

// The voice is English; its sentences are the keys of what stands below in other languages.
TEST_F(GameSound, EverySentenceIsWrittenInEveryLanguage)
{
    const auto said = Bundle::Open("Bundles/AudioServerSubtitles_en-gb");
    ASSERT_TRUE(said);
    const BriLocData& texts = BriLoc::Instance().Data();
    for (const std::string& name : said->Names())
        for (const SubtitleItem& sentence : SrtParser::ParseItems(said->Load<TextFile>(name)->text))
            for (const std::string& language : texts.LangCodes())
                EXPECT_TRUE(texts.ContainsKey(sentence.Text) && !texts.GetStringValue(language, sentence.Text).starts_with("#"))
                    << "content/texts/BriLoc/" << language << " lacks what is said in " << name << ": " << sentence.Text;
}

TEST(GameSoundSubtitles, AreReadAsPeopleWriteThem)
{
    const auto items =
        SrtParser::ParseItems("\xef\xbb\xbf"
                              "1\r\n00:00:01,000 --> 00:00:02,500\r\nHello,\r\napes!\r\n\r\n"
                              "2\n0:0:3.25->00:00:04\nGo\n\n3\n1:2 --> 3:4 --> 5:6\nOdd\n\n4\n00:00:05,0 --> 00:00:06,0\n\n5\nnever\nLate");
    ASSERT_EQ(items.size(), 4u);
    EXPECT_EQ(items[0], (SubtitleItem{1, 1, 2.5f, "Hello,\napes!"}));
    EXPECT_EQ(items[1], (SubtitleItem{2, 3.25f, 4, "Go"}));
    EXPECT_EQ(items[2], (SubtitleItem{3, -.001f, -.001f, "Odd"}));
    EXPECT_EQ(items[3], (SubtitleItem{5, -.001f, -.001f, "Late"}));
    EXPECT_THROW(SrtParser::ParseItems("one\n00:00:01,000 --> 00:00:02,500\nHello"), Error);
}

TEST(GameSoundNames, StandForThemesAndApes)
{
    EXPECT_EQ(AudioHelper::ReplaceDummy(Sounds::CHS_DUMMY_JUMP, "Purple"), Sounds::CHS_PURPLE_JUMP);
    EXPECT_EQ(AudioHelper::ReplaceDummy(Sounds::CHS_DUMMY_HITBALL, "Oran"), Sounds::NONE);
    EXPECT_EQ(AudioHelper::ReplaceDummy(Sounds::GEN_GO, "Blue"), Sounds::NONE);
    EXPECT_EQ(AudioHelper::LinearToDecibel(0, 5), -80);
    EXPECT_NEAR(AudioHelper::LinearToDecibel(.5f, 0), -6.02f, .01f);
}
