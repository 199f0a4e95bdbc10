#include "engine/audio/Audio.h"
#include "engine/audio/SoundReader.h"
#include "engine/data/Files.h"
#include "game/audio/SoundComponents.h"
#include "game/audio/VorkaleeAudio.h"
#include "game/framework/level/GameplayEvents.h"
#include "game/net/AppRunningInBackground.h"
#include "game/session/TarvoxenSettings.h"
#include "tests/game/framework/PlayersTest.h"
#include "tests/game/Hearing.h"
#include "tests/game/level/WrittenTest.h"
#include "tests/game/net/Role.h"
#include <filesystem>
#include <fstream>
#include <unistd.h>

using AudioList::Sounds;

namespace {
// The television's sound, on a clock that the test controls.
struct GameSound : WrittenTest {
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
    // The loudness of each twentieth of a second.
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

TEST_F(GameSound, MusicChangesOnBeatWithoutGap)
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

TEST(GameSoundMusic, SoundReaderReadsFromAnyPosition)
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

TEST_F(GameSound, HandleControlsOnlyItsOwnSound)
{
    const AudioClipHandle first = AudioHelper::PlayAudio(Sounds::GEN_GO);
    ASSERT_TRUE(first.IsPlaying());
    const float length = first.ClipLength();
    RunSeconds(length + .3);
    EXPECT_TRUE(first && !first.IsPlaying()); // the sound has released itself, but its handle stays valid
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

TEST_F(GameSound, HandleChangesTimeAndPitchOfSound)
{
    const AudioClipHandle fanfare = AudioHelper::PlayAudio(Sounds::GEN_WINNER_FANFARE);
    fanfare.SetTime(fanfare.ClipLength() - 1);
    EXPECT_NEAR(fanfare.ClipDurationToEnd(), 1, .01f);
    fanfare.ChangePitch(ValueCurve::Linear(0, 1, .2f, 3), .2f, false);
    RunSeconds(.1);
    EXPECT_NEAR(fanfare.UnsafeAudioSource()->pitch, 2, .2f);
    EXPECT_TRUE(fanfare.IsPlaying());
    RunSeconds(.5);
    EXPECT_FALSE(fanfare.IsPlaying()) << "a higher pitch must end the sound sooner";

    const AudioClipHandle first = AudioHelper::PlayAudio(Sounds::GEN_WINNER_FANFARE);
    const AudioClipHandle second = AudioHelper::PlayAudio(Sounds::GEN_GO, first);
    EXPECT_EQ(Hearing::Now(), "GEN_GO ");
    EXPECT_TRUE(second.IsPlaying());
}

TEST_F(GameSound, DelayedSoundCanBeCancelled)
{
    const auto later = [](const char* id) { return AudioHelper::PlayAudio(PlayConfig{.SoundID = id, .Delay = .5f}); };
    const AudioClipHandle go = later("GEN_GO"), cake = later("BOARD_Cake");
    RunSeconds(.4);
    EXPECT_EQ(Hearing::Now(), "");
    cake.StopAndRelease();
    RunSeconds(.2);
    EXPECT_EQ(Hearing::Now(), "GEN_GO ");
    RunSeconds(go.ClipDurationToEnd() + .2f);
    EXPECT_EQ(go.Player(), nullptr) << "the audio player must be released";
}

TEST_F(GameSound, SoundCategoriesApplyFadesAndFilters)
{
    const auto setUp = [&](const char* id, int filters) -> AudioFiltersHolder& {
        for (const auto& category : sound->Get<AudioManagerData>()->m_SavedTree)
            if (category->m_ID == id) {
                category->m_EnabledFilters = filters;
                return category->AudioFilters;
            }
        throw Error(std::string("there is no ") + id);
    };
    using Category = AudioManagerCategory;
    AudioFiltersHolder& soft = setUp("GEN_Winner_Fanfare", Category::FadeIn | Category::FadeOut | Category::Reverb);
    soft.FadeIn.Fade = ValueCurve::Linear(0, 0, 1, 1);
    soft.FadeOut.Fade = ValueCurve::Linear(0, 1, 1, 0);
    setUp("GEN_GO", Category::LowPass).LowPass.cutoffFrequency = 300;

    const AudioClipHandle fanfare = AudioHelper::PlayAudio(Sounds::GEN_WINNER_FANFARE);
    const Ref<AudioSource> source = fanfare.UnsafeAudioSource();
    EXPECT_EQ(source->volume, 0);
    RunSeconds(.5);
    EXPECT_NEAR(source->volume, .5f, .05f);
    BRTimeManager::Instance()->SetPaused(true, true);
    RunSeconds(5);
    EXPECT_NEAR(source->volume, .5f, .05f);
    BRTimeManager::Instance()->SetPaused(false, true);
    RunSeconds(.6);
    EXPECT_GT(source->volume, .95f);
    RunSeconds(fanfare.ClipDurationToEnd() - .5f);
    EXPECT_NEAR(source->volume, .5f, .05f);
    EXPECT_TRUE(source->object->Get<ReverbFilter>()->IsEnabled());
    fanfare.StopAndRelease();

    // The pool uses its audio players in turn, so the first one comes again.
    for (int i = 0; i < 50 && AudioHelper::PlayAudio(Sounds::GEN_GO).UnsafeAudioSource() != source; ++i)
        RunSeconds(.1);
    EXPECT_FALSE(source->object->Get<ReverbFilter>()->IsEnabled());
    EXPECT_EQ(source->object->Get<LowPassFilter>()->cutoffFrequency, 300);
}

TEST_F(GameSound, ThemeAmbienceContinuesUntilThemeChanges)
{
    AudioHelper::PlayThemeAmbience(Sounds::DUMMY_AMBIENT, ETheme::JUNGLE);
    RunSeconds(1);
    AudioHelper::PlayThemeAmbience(Sounds::DUMMY_AMBIENT, ETheme::JUNGLE);
    EXPECT_EQ(Hearing::Now(), "Jungle_Ambient ");
    EXPECT_GT(FindAll<AudioSource>().at(0)->Time(), .9f) << "the same ambience must not restart";
    AudioHelper::PlayThemeAmbience(Sounds::DUMMY_AMBIENT, ETheme::PIRATE);
    EXPECT_EQ(Hearing::Now(), "Pirate_Ambient ");
    AudioHelper::StopAmbience();
    EXPECT_EQ(Hearing::Now(), "");

    EXPECT_TRUE(AudioHelper::PlayThemeAudio(Sounds::DUMMY_MUSIC_OUTRO, ETheme::WIZARD).IsPlaying());
    EXPECT_EQ(Hearing::Now(), "Wizard_Music_Outro ");
}

TEST_F(GameSound, MusicChangePlaysTransitionSound)
{
    AudioTweakables& settings = *TarvoxenSettings::AudioTweakables(); // a fade takes four seconds
    settings.TransitionSound = Sounds::GEN_WINNER_FANFARE;
    AudioHelper::ChangeMusic(Sounds::JUNGLE_MUSIC_MAIN, true);
    for (int i = 0; i < 99 && !Logged("Killing current at:"); ++i) // until the next half bar
        Run();
    RunSeconds(.7);
    EXPECT_EQ(Hearing::Now().find("Fanfare"), std::string::npos);
    RunSeconds(.2);
    EXPECT_NE(Hearing::Now().find("Fanfare"), std::string::npos);
    settings.TransitionSound = Sounds::NONE;
}

// Sounds that clips and scenes play without code

TEST_F(GameSound, SoundPanningFollowsObjectPosition)
{
    const Ref<SceneObject> barrel = Read("at: -6 0 0\nAnimationSoundTriggers: { m_3DParent: . }");
    Audio::Record(file);
    barrel->Get<AnimationSoundTriggers>()->PlaySound("RhinoJump_BarrelRollingLoop");
    RunSeconds(1);
    barrel->transform().SetPosition({6, 0, 0});
    RunSeconds(1);
    Audio::Record("");
    const auto samples = DecodeSound(file);
    double left[2]{}, right[2]{}; // [0]: while the barrel is on the left; [1]: while it is on the right
    const size_t count = samples->values.size() / 2;
    for (size_t i = 0; i < count; ++i) {
        left[2 * i / count] += std::abs(samples->values[2 * i]);
        right[2 * i / count] += std::abs(samples->values[2 * i + 1]);
    }
    EXPECT_GT(left[0], 1.5 * right[0]);
    EXPECT_GT(right[1], 1.5 * left[1]);
}

TEST_F(GameSound, ObjectSoundsStopWhenResultsStart)
{
    const Ref<SceneObject> level = Read(R"(
/Usual: { AnimationSoundTriggers: { m_SoundsToTrigger: [NONE, JUNGLE_AMBIENT] } }
/Always: { AnimationSoundTriggers: { m_SoundsToTrigger: [NONE, PIRATE_AMBIENT], m_ShouldOnlyPlayInGameplay: no } }
/Patient: { AnimationSoundTriggers: { m_SoundsToTrigger: [NONE, WIZARD_AMBIENT], m_IngoreRoundResults: yes } }
/Late: { AnimationSoundTriggers: { m_SoundsToTrigger: [NONE, ALIEN_AMBIENT] } }
)");
    const auto play = [&](const char* thing) {
        for (const int index : {-1, 0, 1, 2})
            level->transform().Find(thing)->object->Get<AnimationSoundTriggers>()->PlaySoundIndexed(index);
    };
    play("Usual"), play("Always"), play("Patient");
    EXPECT_EQ(Hearing::Now(), "Jungle_Ambient Pirate_Ambient Wizard_Ambient ");
    BREvents::Raise(OnRoundResultsStartedEvent());
    play("Usual");
    EXPECT_EQ(Hearing::Now(), "Pirate_Ambient Wizard_Ambient ");
    BREvents::Raise(GameplayEnterResultEvent());
    EXPECT_EQ(Hearing::Now(), "Pirate_Ambient ");
    play("Late");
    EXPECT_EQ(Hearing::Now(), "Alien_Ambient Pirate_Ambient ") << "objects that played nothing in the round must not be silenced";
}

TEST_F(GameSound, KeptAnimationSoundsStopWithTheirModel)
{
    const auto model = Read("AudioAnimationPlayer: { m_KeepSfx: yes }")->Get<AudioAnimationPlayer>();
    for (const char* id : {"gen_go", "Jungle_Ambient", "", "GEN_WINNER_FANFARE"})
        model->PlaySound(id);
    EXPECT_EQ(Hearing::Now(), "GEN_GO GEN_Winner_Fanfare Jungle_Ambient ");
    RunSeconds(1.5);
    model->PlaySound("Pirate_Ambient"); // a sound that has ended is forgotten
    model->object->SetActive(false);
    EXPECT_EQ(Hearing::Now(), "");
    EXPECT_THROW(model->PlaySound("GEN_NOTHING"), Error);
    model->PlayRididIound("CHS_DUMMY_JUMP");
    EXPECT_TRUE(Logged("Trying to play gubbo sound 'CHS_DUMMY_JUMP' without gubbo player!"));
}

TEST_F(GameSound, ButtonsPlaySoundsWhenSelectedAndPressed)
{
    for (const bool isPhone : {false, true}) {
        const Role role(isPhone ? Role::Phone : Role::Host);
        const Ref<SceneObject> menu = Read("EventSystem:\n/Yes: { Button: , PlayButtonSounds: }");
        const Ref<SceneObject> yes = menu->transform().Find("Yes")->object;
        Run(2);
        menu->Get<EventSystem>()->Select(yes);
        EXPECT_EQ(Hearing::Now(), isPhone ? "" : "GEN_Player_Ready_Server ");
        menu->Get<EventSystem>()->Select({});
        RunSeconds(2);
        EXPECT_EQ(Hearing::Now(), "");
        yes->Get<Button>()->onClick();
        EXPECT_EQ(Hearing::Now(), isPhone ? "GEN_Client_Item_Button " : "GEN_Player_Ready_Server ");
        RunSeconds(2);
        Destroy(menu);
        Run();
    }
}

namespace {
struct GameSoundOfPlayers : PlayersTest {};
}

TEST_F(GameSoundOfPlayers, EachPlayerUsesVoiceOfItsAvatar)
{
    Join("a"), Join("b");
    Enter();
    Instantiate(Resources::Load<SceneObject>("persistent/Sound"));
    Run();
    const auto says = [this](const char* guid) {
        Player(guid).object->InChildren<AudioAnimationPlayer>()->PlayRididIound("chs_dummy_score");
        return Hearing::Now("CHS_");
    };
    EXPECT_EQ(says("a"), "CHS_Blue_Score ");
    RunSeconds(2);
    EXPECT_EQ(says("b"), "CHS_Purple_Score ");
}

TEST_F(GameSound, CooldownSkipsRepeatedButNotPreparedSounds)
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
    EXPECT_TRUE(wait.IsActive()) << "only automatic starts end the wait, not starts through the handle";
    EXPECT_FALSE(WaitUntilAudioClipStarted(prepared).IsActive());
    prepared.StopAndRelease();
    EXPECT_FALSE(wait.IsActive());
    EXPECT_FALSE(AudioHelper::PlayAudio(PlayConfig{.SoundID = "GEN_Nothing"}));
    EXPECT_TRUE(Logged("Missing trigger: GEN_Nothing"));
}

TEST_F(GameSound, SimultaneousScratchAnimationsPlayOneSound)
{
    for (const char* ape : {"apes/Blue", "apes/Green"})
        Instantiate(Resources::Load<SceneObject>(ape))->Get<Animator>()->SetTrigger("Scratch");
    Run(3);
    EXPECT_TRUE(Logged("Skipping sound 'WRAP_CH_Scratch'")); // the second ape's sound
}

TEST_F(GameSound, AnnouncerSkipsRemarksWhileSpeaking)
{
    const AudioClipHandle first = AudioHelper::PlayAudio(Sounds::GEN_HYPE_BOB_LASTBALL);
    EXPECT_FALSE(AudioHelper::PlayAudio(Sounds::GEN_HYPE_BOB_GOTIT));
    EXPECT_FALSE(AudioHelper::PlayAudio(Sounds::WRAP_HYPE_BOB_WELCOME)) << "the welcome must not interrupt the announcer";
    EXPECT_TRUE(AudioHelper::PlayAudio(Sounds::GEN_HYPE_BOB_TIMESUP).IsPlaying()) << "important announcements must not wait";
    RunSeconds(first.ClipLength() + 3);
    EXPECT_TRUE(AudioHelper::PlayAudio(Sounds::GEN_HYPE_BOB_GOTIT));
}

TEST_F(GameSound, VoiceWaitsUntilPauseEnds)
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

TEST_F(GameSound, PauseSparesMusicButBackgroundSilencesAll)
{
    AudioHelper::ChangeMusic(Sounds::JUNGLE_MUSIC_MAIN, false);
    RunSeconds(2);
    AudioHelper::PlayAudio(PlayConfig{.SoundID = "Jungle_Ambient", .Loop = true});
    const auto goOn = [&](bool paused) { // returns the sounds that continue
        BRTimeManager::Instance()->SetPaused(paused, true);
        Run(2);
        std::map<std::string, float> before;
        for (const Ref<AudioSource>& source : FindAll<AudioSource>())
            if (source->IsPlaying())
                before[source->clip->name] = source->Time();
        RunSeconds(.2);
        std::string moving;
        for (const Ref<AudioSource>& source : FindAll<AudioSource>())
            if (source->IsPlaying() && source->Time() > before[source->clip->name])
                moving += source->clip->name + " ";
        return moving;
    };
    const std::string all = goOn(false);
    EXPECT_EQ(all.size(), std::string("Jungle_Music_Main Jungle_Ambient ").size());
    EXPECT_EQ(goOn(true), "Jungle_Music_Main ");
    EXPECT_EQ(goOn(false), all);
    AppRunningInBackground::Instance()->SetInBackground();
    EXPECT_EQ(goOn(true), "");
    AppRunningInBackground::Instance()->SetInForeground();
    EXPECT_EQ(goOn(false), all);
}

TEST_F(GameSound, VoicesUseNearestLanguage)
{
    const std::string spanish = folder + "/Bundles/AudioServer_es-es/";
    std::filesystem::create_directories(spanish);
    std::filesystem::copy_file(Files::Find("Bundles/AudioServer/BOARD_Cake.ogg"), spanish + "BOARD_HYPE_BOB_HAMMER.ogg");
    const auto lengthIn = [](const char* language) {
        BREvents::Raise(LanguageChangedEvent{.To = language});
        const AudioClipHandle said = AudioHelper::PlayAudio("BOARD_HYPE_BOB_HAMMER");
        const float length = said.ClipLength();
        said.StopAndRelease();
        return length;
    };
    const float cake = AudioHelper::PlayAudio(Sounds::BOARD_CAKE).ClipLength(), english = lengthIn("en-gb");
    ASSERT_NE(cake, english);
    EXPECT_EQ(lengthIn("es-mx"), cake);
    EXPECT_EQ(lengthIn("ja-jp"), english);
}

TEST_F(GameSound, VoicesAndSubtitlesWorkWithAmericanEnglishFallback)
{
    const Ref<BriLocSettings> settings = Copy(Resources::Load<BriLocSettings>("BriLocSettings"));
    settings->GlobalFallbackLanguage = "en-us";
    BriLoc::Instance().InitWithSettings(settings);
    int subtitled = 0;
    const Callback<void(const OnSubtitledAudioStarted&)> listener = [&](const OnSubtitledAudioStarted&) { ++subtitled; };
    BREvents::AddListener<OnSubtitledAudioStarted>(listener);
    for (const char* language : {"en-us", "de-de"}) {
        BREvents::Raise(LanguageChangedEvent{.To = language});
        subtitled = 0;
        const AudioClipHandle said = AudioHelper::PlayAudio(Sounds::TUTORIAL_INS_LAUNCHER_A);
        EXPECT_TRUE(said) << language;
        EXPECT_EQ(subtitled, 1) << language;
        said.StopAndRelease(); // otherwise this sentence would block the next one
    }
    BREvents::RemoveListener<OnSubtitledAudioStarted>(listener);
}

TEST_F(GameSound, SoundsUseNoGameRandomNumbers)
{
    const uint64_t next = Random(Random::game).Next();
    for (int i = 0; i < 5; ++i) {
        EXPECT_TRUE(AudioHelper::PlayAudio(Sounds::GEN_BALL_HIT)) << "the test needs a sound with several clips and a random pitch";
        AudioHelper::PlayOneOf({Sounds::BOARD_CAKE, Sounds::GEN_GO});
        RunSeconds(.2);
    }
    EXPECT_EQ(Random(Random::game).Next(), next);
}

TEST_F(GameSound, AudioClipsStayLoadedWhilePlayedOrPreloaded)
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
    EXPECT_EQ(said, "Go!|") << "the letter case of the subtitle file must not matter";
    Files::SetInstallation("");
    std::filesystem::remove_all(own);
    BREvents::RemoveListener<OnSubtitledAudioStarted>(listener);
}

// The voice speaks English. Its sentences are the keys of the subtitles in other languages.
TEST_F(GameSound, EveryVoiceSentenceIsTranslated)
{
    const auto said = Bundle::Open("Bundles/AudioServerSubtitles_en-gb");
    ASSERT_TRUE(said && !said->Names().empty());
    const BriLocData& texts = BriLoc::Instance().Data();
    for (const std::string& name : said->Names())
        for (const SubtitleItem& sentence : SrtParser::ParseItems(said->Load<TextFile>(name)->text))
            for (const std::string& language : texts.LangCodes())
                EXPECT_TRUE(texts.ContainsKey(sentence.Text) && !texts.GetStringValue(language, sentence.Text).starts_with("#"))
                    << "content/texts/BriLoc/" << language << " lacks a sentence of " << name << ": " << sentence.Text;
}

TEST(GameSoundSubtitles, SubtitleParserAcceptsLooseFormatting)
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

TEST(GameSoundNames, DummySoundIsReplacedByAvatarSound)
{
    EXPECT_EQ(AudioHelper::ReplaceDummy(Sounds::CHS_DUMMY_JUMP, "Purple"), Sounds::CHS_PURPLE_JUMP);
    EXPECT_EQ(AudioHelper::ReplaceDummy(Sounds::CHS_DUMMY_HITBALL, "Oran"), Sounds::NONE);
    EXPECT_EQ(AudioHelper::ReplaceDummy(Sounds::GEN_GO, "Blue"), Sounds::NONE);
}

TEST(GameSoundNames, VolumeConvertsToDecibels)
{
    EXPECT_EQ(AudioHelper::LinearToDecibel(0, 5), -80);
    EXPECT_NEAR(AudioHelper::LinearToDecibel(.5f, 0), -6.02f, .01f);
    EXPECT_NEAR(AudioHelper::LinearToDecibel(.5f, 5), -1.02f, .01f);
}
