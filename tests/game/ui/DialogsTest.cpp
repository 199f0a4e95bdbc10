#include "engine/audio/Audio.h"
#include "engine/platform/Input.h"
#include "engine/render/Display.h"
#include "engine/ui/Widgets.h"
#include "game/audio/VorkaleeAudio.h"
#include "game/ui/host/menus/DialogManager.h"
#include "game/ui/host/menus/ServerOptionsUI.h"
#include "game/ui/host/menus/UICredits.h"
#include "game/ui/host/menus/UIHelpIntroduction.h"
#include "game/ui/phone/TelevisionRemote.h"
#include "game/ui/shared/CustomGamePanel.h"
#include "game/ui/shared/ServerControlUI.h"
#include "tests/game/session/SessionTest.h"
#include <SDL.h>

namespace {
// A television in the middle of a game, with every window that opens by itself. It has a gamepad and a phone, "a".
struct DialogsTest : SessionTest {
    Ref<DialogManager> dialogs;
    Ref<ServerOptionsUI> options;
    Ref<UIHelpIntroduction> help;
    int finished = 0;
    const Callback<void(const UIHelpIntroduction::FinishedHelpAndIntroEvent&)> listener = [this](const auto&) { ++finished; };

    DialogsTest()
    {
        manager->CancelCalls(); // the living room would load after a second
        for (const char* lasting : {"Events", "Sound", "Menu", "Notices", "Dialogs", "Credits"})
            Instantiate(Resources::Load<SceneObject>(std::string("persistent/") + lasting))->SurviveScenes();
        Join("a");
        Play({Level("Pong")});
        EXPECT_TRUE(Starts("Pong"));
        flow->LaunchDone = true;
        Run(2);
        dialogs = DialogManager::Instance();
        options = Find<ServerOptionsUI>(true);
        help = Find<UIHelpIntroduction>(true);
        BREvents::AddListener<UIHelpIntroduction::FinishedHelpAndIntroEvent>(listener);
    }
    ~DialogsTest() override { BREvents::RemoveListener<UIHelpIntroduction::FinishedHelpAndIntroEvent>(listener); }

    void Press(std::initializer_list<const char*> buttons)
    {
        for (const char* button : buttons) {
            Input::Tap(button);
            Run(6); // windows ignore input for some frames after they have opened
        }
    }
    void PressOnPhone(std::initializer_list<std::string_view> items)
    {
        for (const std::string_view item : items) {
            GubboControlEvent event;
            event.PlayerGuid = "a";
            event.Message = Shared<ControlMessage>::Make();
            event.Message->PanelId = TelevisionRemote::PanelId;
            event.Message->ItemId = item;
            BREvents::Raise(event);
            Run(6);
        }
    }
    void Click(Vector2 place)
    {
        for (const auto change : {InputFrame::Change::Down, InputFrame::Change::Up})
            EventSystem::input.pointers.push_back({change, 0, {place.x, Display::size.y - place.y}});
        Run();
    }
    void PressEscape()
    {
        SDL_InitSubSystem(SDL_INIT_EVENTS);
        for (const auto change : {SDL_KEYDOWN, SDL_KEYUP}) {
            SDL_Event event{};
            event.key.type = change;
            event.key.keysym.sym = SDLK_ESCAPE;
            SDL_PushEvent(&event);
        }
        RunSeconds(1);
    }
    // The board needs two players: "b" disconnects, and the television shows a notice.
    void LeaveOnePlayerOnBoard()
    {
        Join("b");
        manager->SetSignInPlayersEnabled(false);
        manager->RemainingPlayerCountToPause = 1;
        manager->GetPlayerData("b")->SetIsDisconnected(true);
        manager->OnPlayerDisconnected("b");
        Run(6);
    }
    static std::string SelectedName()
    {
        const Ref<SceneObject> chosen = EventSystem::Current()->Selected();
        return chosen ? chosen->name : "";
    }
    static bool IsConfirmationOpen() { return bool(Find<UIConfirmationWindow>()); }
    Ref<SceneObject> Part(const char* path) const { return options->transform().Find(path)->object; }
    static bool IsOn(const Ref<SceneObject>& line) { return line->transform().Find("On")->object->IsActive(); }
};
}

TEST_F(DialogsTest, GamepadOpensOptionsAndPausesGame)
{
    Press({"o"});
    EXPECT_TRUE(options->IsVisible());
    EXPECT_EQ(SelectedName(), "Carry on");
    EXPECT_EQ(Time::scale, 0);
    options->SetOptionsVisible(true);
    EXPECT_EQ(BRTimeManager::Instance()->CurrentPauseLevel(), 1);
    Press({"south"});
    EXPECT_FALSE(options->IsVisible());
    EXPECT_EQ(Time::scale, 1);
    for (const char* way : {"o", "east"}) {
        Press({"o", way});
        EXPECT_FALSE(options->IsVisible()) << way;
    }
    EXPECT_EQ(BRTimeManager::Instance()->CurrentPauseLevel(), 0);
}

TEST_F(DialogsTest, OptionsChangedByGamepadAreSavedOnClose)
{
    ServerPrefs& prefs = ServerPrefs::Instance();
    const auto volume = [](const char* name) { return Audio::Parameter(name).value_or(1); };
    Press({"o", "down"});
    EXPECT_EQ(SelectedName(), "Music");
    Press({"left", "left", "left"});
    EXPECT_NEAR(prefs.MusicVolume, .7f, .001f);
    EXPECT_NEAR(volume("MusicVolume"), VorkaleeAudioManager::VorkaleeInstance()->MaxMusicVolume - 3.098f, .01f);
    options->OnSfxSlided(0);
    EXPECT_EQ(volume("SfxVolume"), -80);

    Press({"down", "down", "down"});
    EXPECT_EQ(SelectedName(), "School");
    for (const ETutorialMode mode : {ETutorialMode::On, ETutorialMode::Off, ETutorialMode::Once}) {
        Press({"south"});
        EXPECT_EQ(prefs.TutorialMode, mode);
    }
    const bool before = prefs.UseSubtitles;
    Press({"down", "south", "down", "south"});
    EXPECT_NE(prefs.UseSubtitles, before);
    EXPECT_EQ(IsOn(Part("Window/Lines/Subtitles")), prefs.UseSubtitles);
    EXPECT_TRUE(prefs.ShowIP);
    EXPECT_TRUE(Part("Address")->IsActive());

    Press({"east"});
    const ServerPrefs kept = std::exchange(prefs, {});
    prefs.Load();
    EXPECT_NEAR(prefs.MusicVolume, .7f, .001f);
    EXPECT_EQ(prefs.UseSubtitles, kept.UseSubtitles);
    Press({"o"});
    EXPECT_NEAR(Part("Window/Lines/Music")->Get<Slider>()->value, 7, .001f);
}

TEST_F(DialogsTest, OptionsAreSavedWhenDestroyedWhileOpen)
{
    Press({"o"});
    options->OnMusicSlided(3);
    Destroy(options->object);
    Run();
    ServerPrefs::Instance().Load();
    EXPECT_NEAR(ServerPrefs::Instance().MusicVolume, .3f, .001f);
}

// During a game: with the button in the options, with the gamepad's shortcut, and with a phone.
TEST_F(DialogsTest, ReturningToLivingRoomRequiresConfirmation)
{
    Press({"o", "right", "south"});
    EXPECT_TRUE(IsConfirmationOpen());
    EXPECT_EQ(SelectedName(), "No");
    Press({"south"});
    EXPECT_FALSE(IsConfirmationOpen());
    EXPECT_EQ(SelectedName(), "To the sofa");
    Press({"o", "o", "west"});
    EXPECT_TRUE(IsConfirmationOpen());
    Press({"o"});
    EXPECT_TRUE(IsConfirmationOpen()) << "the options button must not close it";
    Press({"east"});
    EXPECT_FALSE(IsConfirmationOpen()) << "the back button means no";
    EXPECT_TRUE(options->IsVisible());
    Press({"east"});

    PressOnPhone({"south"});
    EXPECT_FALSE(options->IsVisible()) << "a phone must not act as a gamepad while the game runs";
    PressOnPhone({TelevisionRemote::Sofa});
    EXPECT_TRUE(IsConfirmationOpen());
    PressOnPhone({"right", "south"});
    EXPECT_FALSE(options->IsVisible());
    EXPECT_TRUE(Starts("Wrap"));
    EXPECT_EQ(Time::scale, 1);
}

TEST_F(DialogsTest, LeaveRequestDuringLoadingOpensConfirmationInNextGame)
{
    const Callback<void(const SceneLoader::OnGameStartedLoading&)> wish = [this](const auto&) {
        EXPECT_TRUE(loader->IsLoading());
        GubboControlEvent event;
        event.PlayerGuid = "a";
        event.Message = Shared<ControlMessage>::Make();
        event.Message->PanelId = TelevisionRemote::PanelId;
        event.Message->ItemId = TelevisionRemote::Sofa;
        BREvents::Raise(event);
    };
    BREvents::AddListener(wish);
    flow->AddMinigame(Level("Skeet"));
    flow->CompleteLevel("Pong", false);
    EXPECT_TRUE(Until([] { return IsConfirmationOpen(); }));
    BREvents::RemoveListener(wish);
    Run(6);
    PressOnPhone({"right", "south"});
    EXPECT_TRUE(Starts("Wrap"));
    EXPECT_EQ(Time::scale, 1);
}

TEST_F(DialogsTest, SelectionIsShownAgainAfterMouseClick)
{
    const auto isShown = [] { return EventSystem::Current()->ShowsSelection(); };
    Press({"o"});
    Click(Widgets::CenterOf(*Part("Window/Lines/Music/Bar")));
    EXPECT_FALSE(isShown());
    Press({"down"});
    EXPECT_TRUE(isShown());
    Click(Widgets::CenterOf(*Part("Window/Ways/To the sofa")));
    Run(6);
    ASSERT_TRUE(IsConfirmationOpen());
    EXPECT_TRUE(isShown()) << "a player with a phone must see what they choose in a window that was opened with the mouse";
}

TEST_F(DialogsTest, MouseChangesVolumeOnlyOnItsBar)
{
    Press({"o"});
    const auto volume = [&] { return Part("Window/Lines/Music")->Get<Slider>()->value; };
    Click(Widgets::CenterOf(*Part("Window/Lines/Music/Label")));
    EXPECT_EQ(volume(), 10);
    Click(Widgets::CenterOf(*Part("Window/Lines/Music/Bar")));
    EXPECT_NEAR(volume(), 5, .1f);
}

// Pressing a button has a sound, and so has selecting one with the gamepad. A press that also selects another button must play only one.
TEST_F(DialogsTest, EachMenuPressPlaysOneSound)
{
    const auto playing = [] { return std::ranges::count_if(FindAll<AudioSource>(), &AudioSource::IsPlaying); };
    const auto press = [&](const std::vector<const char*>& buttons) {
        for (const char* button : buttons) {
            RunSeconds(1); // until the previous sound has ended
            const auto before = playing();
            Press({button});
            EXPECT_EQ(playing() - before, 1) << button << ", which selected " << SelectedName();
        }
    };
    press({"o", "right", "south", "right", "left", "south"}); // answers no
    press({"south", "right", "south"});                       // answers yes
    EXPECT_TRUE(Starts("Wrap"));
    ServerControlUI::Instance()->SetVisible(true, "CustomGamePanel");
    press({"south", "down", "south"}); // picks a game, then its theme
}

TEST_F(DialogsTest, ConfirmationCanBeAnsweredAfterNextLevelStarts)
{
    PressOnPhone({"sofa"});
    PreparedScene::Read(EssentialSceneNames::GetServerSceneName(EssentialSceneNames::Empty))->Enter();
    Run(6);
    ASSERT_TRUE(IsConfirmationOpen());
    PressOnPhone({"south"}); // answers no
    EXPECT_FALSE(IsConfirmationOpen());
    PressOnPhone({"south"});
    EXPECT_FALSE(options->IsVisible());
    EXPECT_FALSE(BRTimeManager::Instance()->IsPaused());
}

// The players leave while the cover asks whether they are ready. When they start the game again, they must be asked again.
TEST_F(DialogsTest, PlayersCanLeaveFromLoadingCover)
{
    const Ref<SceneObject> lasting = New<SceneObject>("Lasting");
    lasting->SurviveScenes();
    Instantiate(Resources::Load<SceneObject>("persistent/Loading cover"), lasting->transform());
    const Ref<ServerControlUI> menu = ServerControlUI::Instance();
    const auto isAsked = [&] {
        return Until([&] { return menu->IsVisible() && loader->IsReady() && !loader->CurrentGameIsRunning(); }, 1000);
    };
    for (int round = 0; round < 2; ++round) {
        flow->StartMode({.Mode = FlowManager::EPlayMode::GAMEPACK, .Pack = Pack({Level("Skeet")})});
        ASSERT_TRUE(isAsked());
        Run(6);
        if (round == 1)
            break;
        Press({"o", "right", "south", "right", "south"});
        EXPECT_TRUE(Starts("Wrap"));
        flow->LaunchDone = true;
    }
    manager->StartGame(false);
    EXPECT_TRUE(Starts("Skeet"));
}

// All phones have disconnected, and a player with a gamepad wants to stop.
TEST_F(DialogsTest, GamepadCanLeaveGameThatWaitsForPhones)
{
    manager->SetSignInPlayersEnabled(false);
    manager->RemainingPlayerCountToPause = 0;
    manager->GetPlayerData("a")->SetIsDisconnected(true);
    manager->OnPlayerDisconnected("a");
    Run(6);
    EXPECT_EQ(SelectedName(), "To the couch");
    Press({"o"});
    EXPECT_TRUE(options->IsVisible());
    Press({"east", "right", "south"});
    EXPECT_TRUE(help->IsVisible());
    Press({"left"});
    EXPECT_EQ(SelectedName(), "Back") << "the gamepad must stay in the help window";
    Press({"east", "left", "south"});
    EXPECT_TRUE(IsConfirmationOpen());
    Press({"right", "south"});
    EXPECT_FALSE(IsConfirmationOpen());
    EXPECT_TRUE(Starts("Wrap"));
    EXPECT_EQ(Time::scale, 1);
}

TEST_F(DialogsTest, LastBoardPlayerCanReturnToLivingRoom)
{
    LeaveOnePlayerOnBoard();
    EXPECT_EQ(SelectedName(), "To the couch");
    PressOnPhone({"east"});
    EXPECT_TRUE(IsConfirmationOpen());
    PressOnPhone({"east"});
    EXPECT_FALSE(IsConfirmationOpen());
    EXPECT_EQ(Time::scale, 0);
    PressEscape();
    EXPECT_TRUE(options->IsVisible());
    EXPECT_FALSE(IsConfirmationOpen()) << "on a keyboard, Escape must only open the options";
    PressOnPhone({"east", "east", "right", "south"});
    EXPECT_TRUE(Starts("Wrap"));
}

// A phone that still acted as a gamepad would control nothing, because no window is open any more.
TEST_F(DialogsTest, PhonesStopActingAsGamepadsWhileLivingRoomLoads)
{
    const auto states = GubboNetworking::Instance()->ClientStatesManager();
    states->AddState("a", Shared<GubboClientState>::Make());
    const auto isGamepad = [&] { return states->GetState<GubboClientState>("a")->IsServerPaused; };
    int seen = 0;
    const Callback<void(const SceneLoader::OnGameStartedLoading&)> onLoading = [&](const auto&) {
        EXPECT_FALSE(isGamepad());
        ++seen;
    };
    BREvents::AddListener(onLoading);
    // The phone opens the living room from the notice, then from the options in front of the notice.
    for (const std::string_view way : {std::string_view("south"), TelevisionRemote::Sofa}) {
        LeaveOnePlayerOnBoard();
        EXPECT_TRUE(isGamepad());
        PressOnPhone({way, "right", "south"});
        EXPECT_TRUE(Until([&] { return !flow->RestartInProgress(); }));
        flow->LaunchDone = true;
    }
    BREvents::RemoveListener(onLoading);
    EXPECT_EQ(seen, 2);
}

TEST_F(DialogsTest, LivingRoomOffersNoReturnToItself)
{
    flow->RestartGame(false);
    ASSERT_TRUE(Starts("Wrap"));
    manager->SetSignInPlayersEnabled(true);
    flow->LaunchDone = true;
    Press({"o"});
    ASSERT_TRUE(options->IsVisible());
    EXPECT_FALSE(Part("Window/Ways/To the sofa")->IsActive());
    Press({"west"});
    EXPECT_FALSE(IsConfirmationOpen());
    Press({"east"});
    PressOnPhone({TelevisionRemote::Sofa}); // the phone's settings were still open when the living room loaded
    EXPECT_FALSE(IsConfirmationOpen());
}

TEST_F(DialogsTest, EscapeClosesThemeCardBeforeOpeningOptions)
{
    flow->RestartGame(false);
    ASSERT_TRUE(Starts("Wrap"));
    flow->LaunchDone = true;
    ServerControlUI::Instance()->SetVisible(true, "CustomGamePanel");
    Run(10);
    const auto games = ServerControlUI::Instance()->object->InChildren<ControlUICustomGamePanel>();
    games->object->AllInChildren<ControlUIGameGroupButton>()[0]->GameButton()->onClick();
    RunSeconds(1);
    ASSERT_TRUE(games->IsAsking());
    EventSystem::Current()->Select({}); // as a click beside the card's buttons does
    PressEscape();
    EXPECT_FALSE(games->IsAsking());
    EXPECT_FALSE(options->IsVisible());
    PressEscape();
    EXPECT_TRUE(options->IsVisible());
}

TEST_F(DialogsTest, OptionsCloseWhenGameRestartsInLivingRoom)
{
    PressOnPhone({TelevisionRemote::Options});
    ASSERT_TRUE(options->IsVisible());
    flow->RestartGame(false); // as when a new player joins an abandoned game
    ASSERT_TRUE(Starts("Wrap"));
    PressOnPhone({"east"}); // this could not close the options: phones act as gamepads only during a pause
    EXPECT_FALSE(options->IsVisible());
    EXPECT_EQ(Time::scale, 1);
}

TEST_F(DialogsTest, GamepadStaysInOptionsWhenMenuOpensBehindThem)
{
    Press({"o"});
    ServerControlUI::Instance()->SetVisible(true, "LobbyPanel");
    EventSystem::Current()->Select(nullptr); // as a click on the background does
    Press({"down"});
    EXPECT_EQ(SelectedName(), "Carry on");
    Press({"east", "down"});
    EXPECT_EQ(SelectedName(), "Party");
}

TEST_F(DialogsTest, CreditsOpenAboveOptionsAndReturnToThem)
{
    Press({"o", "down", "down", "down", "down", "down", "down", "down", "south"});
    EXPECT_TRUE(UICredits::Instance()->IsVisible());
    Press({"east"});
    EXPECT_FALSE(UICredits::Instance()->IsVisible());
    EXPECT_TRUE(options->IsVisible());
    EXPECT_EQ(SelectedName(), "Credits");
}

TEST_F(DialogsTest, HelpShowsSlidesInOrderAndPausesGame)
{
    const auto slide = [&] {
        std::string shown;
        for (const char* part : {"Way in", "Phones", "Wi-Fi", "Smile"})
            if (help->transform().Find(std::string("Words/") + part)->object->IsActive())
                shown += part;
        return shown;
    };
    PressOnPhone({TelevisionRemote::Help});
    EXPECT_EQ(slide(), "Way in");
    EXPECT_TRUE(BRTimeManager::Instance()->IsAudioPaused()) << "background sounds must pause";
    dialogs->ShowHelpIntro(false);
    EXPECT_EQ(BRTimeManager::Instance()->CurrentPauseLevel(), 1);
    PressOnPhone({"south", "south"});
    EXPECT_EQ(slide(), "Wi-Fi");
    Press({"o"});
    EXPECT_FALSE(options->IsVisible());
    Press({"east"});
    EXPECT_EQ(slide(), "Phones");
    Press({"south", "south"});
    EXPECT_EQ(finished, 0);
    Press({"south"});
    EXPECT_FALSE(help->IsVisible());
    EXPECT_EQ(finished, 1);
    EXPECT_EQ(Time::scale, 1);
    EXPECT_FALSE(BRTimeManager::Instance()->IsAudioPaused());

    dialogs->ShowHelpIntro(false);
    Run(6);
    Press({"east"});
    EXPECT_EQ(finished, 2) << "going back from the first slide also ends the help";
    dialogs->ShowHelpIntro(false);
    BREvents::Raise(RestartFullGameStartedEvent());
    EXPECT_FALSE(help->IsVisible());
    EXPECT_EQ(finished, 2) << "a restart closes the help without ending it";
}

TEST_F(DialogsTest, UnlockNoticeAppearsOnlyForHarderDifficulties)
{
    const Ref<SceneObject> place = New<SceneObject>("Place");
    const auto shown = [&] { return Find<UISurvivalDifficultyUnlock>(); };
    dialogs->ToggleDifficultyUnlock(true, place->transform(), EDifficultyMode::EASY);
    EXPECT_FALSE(shown());
    dialogs->ToggleDifficultyUnlock(true, place->transform(), EDifficultyMode::HARD);
    ASSERT_TRUE(shown());
    EXPECT_FALSE(shown()->transform().Find("Normal")->object->IsActive());
    EXPECT_TRUE(shown()->transform().Find("Hard")->object->IsActive());
    dialogs->ToggleDifficultyUnlock(false);
    Run();
    EXPECT_FALSE(shown());
    dialogs->ToggleDifficultyUnlock(false);
}
