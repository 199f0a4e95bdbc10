#include "engine/render/Display.h"
#include "engine/ui/Widgets.h"
#include "game/net/GubboClientState.h"
#include "game/net/ServersideClientStateManager.h"
#include "game/session/GamePackMessage.h"
#include "game/session/ServerPrefs.h"
#include "game/ui/shared/CustomGamePanel.h"
#include "game/ui/shared/MenuEvents.h"
#include "game/ui/shared/ServerControlUI.h"
#include "tests/game/net/NetTest.h"
#include <SDL.h>

namespace {
// Records what players choose.
struct Choices : BRMonoBehaviour {
    void OnCreate() override
    {
        BREvents::AddListener(this, &Choices::OnBoard);
        BREvents::AddListener(this, &Choices::OnBlitz);
        BREvents::AddListener(this, &Choices::OnSurvival);
        BREvents::AddListener(this, &Choices::OnOwnGames);
        BREvents::AddListener(this, &Choices::OnClear);
        BREvents::AddListener(this, &Choices::OnAnswer);
        BREvents::AddListener(this, &Choices::OnPack);
    }
    void OnBoard(const StartBoardGameEvent&) { GameTest::heard += "board "; }
    void OnBlitz(const GubboRandomGamePackSelectedEvent&) { GameTest::heard += "blitz "; }
    void OnSurvival(const StartSurvivalModeEvent& event)
    {
        GameTest::heard += "survival " + event.PlayerGuid + std::to_string(static_cast<int>(event.Difficulty)) + " ";
    }
    void OnOwnGames(const StartCustomGameModeEvent& event)
    {
        for (const std::string& game : event.GamesArray)
            GameTest::heard += game + " ";
    }
    void OnClear(const WrapClearQueuedGameEvent&) { GameTest::heard += "clear "; }
    void OnAnswer(const RemoteUIButtonPressed& event) { GameTest::heard += event.ItemId + " "; }
    void OnPack(const GubboGamePackSelectedEvent& event)
    {
        for (const Shared<MinigameConfig>& game : event.Message->GamePack->GetMiniGames())
            GameTest::heard += game->LevelName + " ";
    }
};

// The television's menu with two phones, "a" and "b".
struct HostMenu : NetTest {
    Ref<ServerControlUI> menu;
    Ref<ControlUI> panels;

    HostMenu() : NetTest(Role::Host)
    {
        New<SceneObject>("Choices")->Add<Choices>();
        manager->SetSignInPlayersEnabled(true);
        menu = Instantiate(Resources::Load<SceneObject>("persistent/Menu"))->Get<ServerControlUI>();
        panels = menu->object->InChildren<ControlUI>(true);
        for (const char* guid : {"a", "b"}) {
            manager->GetPlayerData(guid, true)->HasAllData = true;
            networking->ClientStatesManager()->AddState(guid, Shared<GubboClientState>::Make());
            manager->OnPlayerAdded(guid);
        }
    }

    void Press(const std::string& guid, const std::string& item, float value = 1, std::string panel = "")
    {
        GubboControlEvent event;
        event.PlayerGuid = guid;
        event.Message = Shared<ControlMessage>::Make();
        event.Message->PanelId = panel.empty() ? menu->CurrentPanelName() : panel;
        event.Message->ItemId = item;
        event.Message->Value = value;
        BREvents::Raise(event);
    }
    void Pick(const std::string& level, int theme)
    {
        GubboCustomGameAddedEvent event;
        event.Message = Shared<CustomGameMessage>::Make();
        event.Message->Level = level;
        event.Message->ThemeId = theme;
        BREvents::Raise(event);
    }
    Ref<ControlUIButton> Button(const std::string& item) const
    {
        for (const Ref<ControlUIItem>& known : panels->Items())
            if (known->ItemId() == item)
                return known.As<ControlUIButton>();
        return {};
    }
    std::string StateOf(const std::string& guid)
    {
        const auto state = networking->ClientStatesManager()->GetState<GubboClientState>(guid);
        return std::to_string(state->UIState.Number()) + " " + state->ControlStateJson.value_or("-");
    }
};
}

TEST_F(HostMenu, FirstPlayerToHoldForOneSecondDecides)
{
    menu->SetVisible(true, "LobbyPanel");
    Press("a", "Party");
    RunSeconds(.5);
    Press("b", "Party");
    RunSeconds(.4);
    EXPECT_EQ(Heard(), "");
    EXPECT_NEAR(Button("Party")->GetProgress("a"), .9f, .05f);
    EXPECT_NEAR(Button("Party")->GetProgress("b"), .4f, .05f);
    RunSeconds(1.5);
    EXPECT_EQ(Heard(), "board ");
    EXPECT_FALSE(menu->object->IsActive());
}

TEST_F(HostMenu, GameModeCardsShowDuration)
{
    menu->SetVisible(true, "LobbyPanel");
    Run();
    for (const char* mode : {"Blitz", "Open_SurvivalModeDifficultyPanel", "Party"}) {
        std::string card;
        for (const Ref<Label>& label : Button(mode)->object->AllInChildren<Label>())
            card += label->Text() + "\n";
        EXPECT_NE(card.find(" minutes"), card.npos) << card;
    }
}

// The movement shows players that the button must be held.
TEST_F(HostMenu, ShortTapFillsButtonPartlyThenResets)
{
    menu->SetVisible(true, "LobbyPanel");
    const auto button = Button("Blitz");
    Press("a", "Blitz");
    RunSeconds(.1);
    Press("a", "Blitz", 0);
    float highest = 0;
    for (int i = 0; i < 30; ++i) {
        Run();
        highest = std::max(highest, button->GetProgress("a"));
    }
    EXPECT_NEAR(highest, .3f, .04f);
    EXPECT_EQ(button->GetProgress("a"), 0);
    EXPECT_EQ(Heard(), "");
}

TEST_F(HostMenu, GamepadTapWithinOneFrameIsNoHold)
{
    Instantiate(Resources::Load<SceneObject>("persistent/Events"));
    menu->SetVisible(true, "LobbyPanel");
    Run(10);
    Button("Blitz")->Select();
    SDL_InitSubSystem(SDL_INIT_EVENTS);
    for (const auto change : {SDL_CONTROLLERBUTTONDOWN, SDL_CONTROLLERBUTTONUP}) {
        SDL_Event event{};
        event.cbutton.type = change;
        event.cbutton.button = SDL_CONTROLLER_BUTTON_A;
        SDL_PushEvent(&event);
    }
    RunSeconds(2);
    EXPECT_EQ(Heard(), "");
    EXPECT_NE(Button("Blitz")->navigation.mode, Navigation::Mode::None) << "the gamepad must be able to leave the button";
}

TEST_F(HostMenu, MouseCanHoldMenuButtons)
{
    menu->SetVisible(true, "LobbyPanel");
    Run();
    PointerEvent mouse;
    Button("Party")->OnPointerDown(mouse);
    RunSeconds(.5);
    Button("Party")->OnPointerUp(mouse);
    RunSeconds(1);
    EXPECT_EQ(Heard(), "");
    Button("Blitz")->OnPointerDown(mouse);
    RunSeconds(1.1);
    EXPECT_EQ(Heard(), "blitz ");
}

TEST_F(HostMenu, LockedAndOutdatedChoicesAreIgnored)
{
    ServerPrefs::Instance().LastUnlockedDifficulty = EDifficultyMode::EASY;
    menu->SetVisible(true, "SurvivalModeDifficultyPanel");
    Press("a", "Survival_3");                  // still locked
    Press("b", "StartGame");                   // on another panel
    Press("b", "Survival_1", 1, "LobbyPanel"); // from a phone that still shows the previous panel
    RunSeconds(1.2);
    EXPECT_EQ(Heard(), "");
    EXPECT_TRUE(menu->object->IsActive());
    Press("b", "Survival_1");
    RunSeconds(1.2);
    EXPECT_EQ(Heard(), "survival b1 ");
}

TEST_F(HostMenu, GamePackStartsByName)
{
    panels->PressControl("StartPack_No such pack", "a");
    EXPECT_EQ(Heard(), "");
    panels->PressControl("StartPack_Two games", "a");
    EXPECT_EQ(Heard(), "Pong Painter ");
}

TEST_F(HostMenu, InterruptedHoldsDoNotActivateButtons)
{
    menu->SetVisible(true, "LobbyPanel");
    Press("a", "Party");
    Press("b", "Blitz");
    RunSeconds(.5);
    manager->OnPlayerDisconnected("a");
    menu->SetControlItemInteractable("LobbyPanel", "Blitz", false);
    RunSeconds(1);
    EXPECT_EQ(Heard(), "");

    Press("b", "Party");
    RunSeconds(.5);
    Press("b", "Open_SurvivalModeDifficultyPanel"); // moves to another item
    EXPECT_EQ(Button("Party")->GetProgress("b"), 0);
    RunSeconds(1.1);
    EXPECT_EQ(menu->CurrentPanelName(), "SurvivalModeDifficultyPanel");
    Press("b", "CancelOpen_LobbyPanel");
    RunSeconds(.6); // going back needs a shorter hold
    EXPECT_EQ(Heard(), "clear ");
    EXPECT_EQ(menu->CurrentPanelName(), "LobbyPanel");
}

TEST_F(HostMenu, PhonesShowMenuPanelUnlessTakingPhoto)
{
    EXPECT_EQ(StateOf("a"), "2 -");
    const auto photographer = networking->ClientStatesManager()->GetState<GubboClientState>("b");
    photographer->UIState = GubboClientState::EClientUIState::TAKE_PHOTO;
    menu->SetControlItemInteractable("LobbyPanel", "Blitz", false); // before its button exists
    menu->SetVisible(true, "LobbyPanel");
    EXPECT_EQ(StateOf("a"), R"(11 {"PanelName":"LobbyPanel","CustomGameKeys":[],"DisabledButtonsOnActivePanel":["Blitz"]})");
    EXPECT_EQ(photographer->UIState.Number(), 10);
    menu->SetVisible(false);
    EXPECT_TRUE(StateOf("a").starts_with("2 {"));
    EXPECT_EQ(photographer->UIState.Number(), 10);
}

TEST_F(HostMenu, PlayersBuildAndStartCustomGameQueue)
{
    Pick("Pong", 1); // ignored, because another panel is open
    menu->SetVisible(true, "CustomGamePanel");
    EXPECT_TRUE(StateOf("a").ends_with(R"("CustomGameKeys":[],"DisabledButtonsOnActivePanel":["PlayCustomGame"]})"));
    Pick("Pong", 1);
    Pick("No such game", 1);
    Pick("Pong", 77);
    Pick("Wrap", 0); // our phones never send this
    Pick("Floater", 4);
    Pick("Pong", 1);
    EXPECT_TRUE(StateOf("a").ends_with(R"(["JUNGLE_Pong","PIRATE_Floater","JUNGLE_Pong"],"DisabledButtonsOnActivePanel":[]})"));

    menu->SetVisible(false);
    Pick("Pong", 1); // too late: the menu is closed
    menu->SetVisible(true, "LobbyPanel");
    menu->ShowPanel("CustomGamePanel");
    EXPECT_TRUE(StateOf("a").ends_with(R"(["JUNGLE_Pong","PIRATE_Floater","JUNGLE_Pong"],"DisabledButtonsOnActivePanel":[]})"));

    // Both players hold the button that removes the second game. The slower one must not remove the game that moves up.
    Press("a", "Remove_PIRATE_Floater_0");
    RunSeconds(.1);
    Press("b", "Remove_PIRATE_Floater_0");
    RunSeconds(2);
    EXPECT_TRUE(StateOf("a").find(R"(["JUNGLE_Pong","JUNGLE_Pong"])") != std::string::npos) << StateOf("a");

    Press("b", "PlayCustomGame");
    RunSeconds(1.1);
    EXPECT_EQ(Heard(), "JUNGLE_Pong JUNGLE_Pong ");
}

TEST_F(HostMenu, CustomGameQueueHoldsAtMostTenGames)
{
    menu->SetVisible(true, "CustomGamePanel");
    RunSeconds(.1);
    // The theme card stays open until the queue is full.
    panels->object->AllInChildren<ControlUIGameGroupButton>()[0]->GameButton()->onClick();
    for (int i = 0; i < 12; ++i)
        Pick("Pong", 1 + i % 5);
    const Ref<Selectable> above = Button("Remove_JUNGLE_Pong_0")->navigation.up;
    EXPECT_EQ(above, Button("Open_LobbyPanel")); // the note about the full queue covers the games
    const auto state = networking->ClientStatesManager()->GetState<GubboClientState>("a")->GetControlState();
    EXPECT_EQ(state->CustomGameKeys.size(), 10u);
}

TEST_F(HostMenu, FullQueueShowsNoteUntilGameIsRemoved)
{
    Instantiate(Resources::Load<SceneObject>("persistent/Events"));
    menu->SetVisible(true, "CustomGamePanel");
    RunSeconds(.1);
    const Ref<SceneObject> note = panels->transform().Find("CustomGamePanel/Full up")->object;
    const auto panel = panels->object->InChildren<ControlUICustomGamePanel>();
    panels->object->AllInChildren<ControlUIGameGroupButton>()[0]->GameButton()->onClick();
    for (int i = 0; i < 10; ++i) {
        EXPECT_TRUE(panel->IsAsking() && !note->IsActive()) << i;
        Pick("Pong", 1);
        RunSeconds(.5);
    }
    EXPECT_TRUE(!panel->IsAsking() && note->IsActive());
    EXPECT_TRUE(Button("Remove_JUNGLE_Pong_0")->IsSelected());
    Press("b", "Remove_JUNGLE_Pong_9");
    RunSeconds(2);
    EXPECT_FALSE(note->IsActive());
}

TEST_F(HostMenu, BackClosesHelpBeforeThemes)
{
    Instantiate(Resources::Load<SceneObject>("persistent/Events"));
    menu->SetVisible(true, "CustomGamePanel");
    RunSeconds(.1);
    const auto panel = panels->object->InChildren<ControlUICustomGamePanel>();
    const Ref<engine::Button> game = panels->object->AllInChildren<ControlUIGameGroupButton>()[3]->GameButton();
    game->Select();
    game->onClick();
    const auto chosen = [] { return EventSystem::Current()->Selected()->name; };
    EXPECT_EQ(chosen(), "Jungle");
    const Transform& themes = panels->object->InChildren<ControlUICustomThemeSelectPanel>()->transform();
    themes.Find("Card/Help button")->object->Get<engine::Button>()->onClick();
    panel->HandleCancel();
    RunSeconds(.5);
    EXPECT_TRUE(panel->IsAsking());
    panel->HandleCancel();
    RunSeconds(.5);
    EXPECT_FALSE(panel->IsAsking());
    EXPECT_TRUE(game->IsSelected());
}

TEST_F(HostMenu, GamepadReachesEveryEnabledTheme)
{
    menu->SetVisible(true, "CustomGamePanel");
    RunSeconds(.1);
    for (MiniGame& game : FindField(*EnabledGames::Instance(), "m_gamesToPlay").As<std::vector<MiniGame>>())
        for (ThemeSettings& world : game.availableThemes)
            world.Disabled = world.Theme == ETheme::HAUNTED || world.Theme == ETheme::WIZARD;
    panels->object->AllInChildren<ControlUIGameGroupButton>()[0]->GameButton()->onClick();
    EnabledGames::ReloadInstance();

    std::string way;
    Ref<Selectable> at =
        panels->object->InChildren<ControlUICustomThemeSelectPanel>()->transform().Find("Card/Help button")->object->Get<Selectable>();
    for (; !at.As<ControlUIGameButton>(); at = at->navigation.down) {
        way += at->object->name + ", ";
        ASSERT_EQ(at->navigation.down->navigation.up, at);
    }
    EXPECT_EQ(way, "Help button, Jungle, Alien, Pirate, ");
}

// The gamepad also moves in reading direction.
TEST_F(HostMenu, CustomGameListFollowsReadingDirection)
{
    menu->SetVisible(true, "CustomGamePanel");
    const auto games = panels->object->AllInChildren<ControlUIGameGroupButton>();
    const auto x = [](const Ref<Selectable>& button) { return static_cast<Rectangle&>(button->transform()).WorldCorners()[0].x; };
    const Ref<Selectable> first = games[0]->GameButton(), below = games[1]->GameButton(), next = games[2]->GameButton();
    for (const auto& [language, onwards, back] :
         {std::tuple("ar-sa", &Navigation::left, &Navigation::right), {"en-gb", &Navigation::right, &Navigation::left}}) {
        BriLoc::Instance().SetCurrentLangCode(language);
        menu->SetVisible(true, "LobbyPanel");
        menu->SetVisible(true, "CustomGamePanel");
        RunSeconds(.2);
        const float way = onwards == &Navigation::left ? -1 : 1;
        EXPECT_GT(way * (x(next) - x(first)), 0) << language;
        EXPECT_EQ(x(below), x(first));
        EXPECT_EQ(first->navigation.*onwards, next) << language;
        EXPECT_EQ(next->navigation.*back, first) << language;
        EXPECT_FALSE(first->navigation.*back) << language;

        const float begin = x(first);
        games.back()->FocusingSelectable()->ScrollIntoFocus();
        RunSeconds(.2);
        EXPECT_LT(way * (x(first) - begin), -100) << language << ": selecting the last game must scroll the list";
        games[0]->FocusingSelectable()->ScrollIntoFocus();
        RunSeconds(.2);
        EXPECT_NEAR(x(first), begin, .5f) << language;
    }
}

// If the list scrolled under the mouse during a press, the press would be lost.
TEST_F(HostMenu, MouseOpensEveryVisibleGame)
{
    Instantiate(Resources::Load<SceneObject>("persistent/Events"));
    menu->SetVisible(true, "CustomGamePanel");
    const auto themes = panels->object->InChildren<ControlUICustomThemeSelectPanel>(true);
    const auto games = panels->object->AllInChildren<ControlUIGameGroupButton>();
    int visible = 0;
    for (const auto& game : games) {
        games[0]->FocusingSelectable()->ScrollIntoFocus();
        RunSeconds(.2);
        const Vector2 middle = Widgets::CenterOf(*game->object);
        if (middle.x > Display::size.x)
            break;
        ++visible;
        for (const auto change : {InputFrame::Change::Down, InputFrame::Change::Up}) {
            EventSystem::input.pointers = {{change, 0, {middle.x, Display::size.y - middle.y}}};
            RunSeconds(.1);
        }
        EXPECT_TRUE(themes->object->IsActive()) << game->LevelName();
        themes->HideAtOnce();
    }
    EXPECT_GT(visible, 1);
}

using MenuOwnGames = GameTest;
TEST_F(MenuOwnGames, CustomGamesAreRemovedByKeyAndNumber)
{
    const auto without = [](const std::string& id) {
        CustomGameQueue queue;
        for (const char* key : {"JUNGLE_A", "PIRATE_B", "JUNGLE_A"})
            queue.Add(key);
        queue.Remove(id);
        std::string left;
        for (const std::string& key : queue.Keys())
            left += key + " ";
        return left;
    };
    EXPECT_EQ(without("JUNGLE_A_1"), "JUNGLE_A PIRATE_B ");
    EXPECT_EQ(without("JUNGLE_A_0"), "PIRATE_B JUNGLE_A ");
    EXPECT_EQ(without("JUNGLE_A"), "PIRATE_B JUNGLE_A ");
    for (const char* id : {"JUNGLE_A_5", "JUNGLE", "WIZARD_A_0", "", "_"})
        EXPECT_EQ(without(id), "JUNGLE_A PIRATE_B JUNGLE_A ") << id;
}
