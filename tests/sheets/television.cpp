#include "engine/core/Frame.h"
#include "engine/data/Resources.h"
#include "engine/data/Scenes.h"
#include "engine/render/Display.h"
#include "game/foundation/BRTimeManager.h"
#include "game/foundation/Extensions.h"
#include "game/framework/level/GameRules.h"
#include "game/loc/BriLoc.h"
#include "game/net/GubboNetworking.h"
#include "game/net/MyNetworkManager.h"
#include "game/session/ServerPrefs.h"
#include "game/ui/host/GenericPlayerSpeechBubble.h"
#include "game/ui/host/menus/DialogManager.h"
#include "game/ui/host/menus/ServerOptionsUI.h"
#include "game/ui/host/menus/UICredits.h"
#include "game/ui/host/menus/UIHelpIntroduction.h"
#include "game/ui/host/UIServerGeneric.h"
#include "game/ui/host/UISubtitles.h"
#include "game/ui/shared/PlayerColored.h"
#include "Portraits.h"
#include "Sheet.h"
#include <fstream>

using namespace engine;

namespace {
// The beach represents any game.
class SheetContext : public SceneContext {
public:
    std::string LevelName() const override { return "RunJump"; }
    CLASS(SheetContext, SceneContext)
};
REGISTER(SheetContext)

class Television {
public:
    Television()
    {
        Time::SetSource([] { return s_Now; });
        Display::Open({.title = "sheet", .width = 1920, .height = 1080});
        Display::quality = Display::Quality::Full;
        PreparedScene::Read("Look arena")->Enter();
        RunFor(.1);
        const Ref<SceneObject> network = New<SceneObject>("Network");
        network->Add<GubboNetworking>();
        network->Add<MyNetworkManager>()->SetEnabled(false); // nobody joins
        Instantiate(Resources::Load<SceneObject>("FontManager"));
        for (const char* lasting : {"Time", "Flow", "Avatars", "Developers"})
            Instantiate(Resources::Load<SceneObject>(std::string("persistent/") + lasting));
        const Ref<GameRules> rules = New<GameRules>();
        rules->OnLoad();
        for (MiniGame& game : FindField(*EnabledGames::Instance(), "m_gamesToPlay").As<std::vector<MiniGame>>())
            game.gameRules = rules;
        for (int i = 0; i < 4; ++i) {
            m_Players.push_back(MyNetworkManager::Instance()->GetPlayerData(std::to_string(i), true));
            m_Players[i]->SetAvatarId(i);
            if (i < 3) // the last one has no photo
                m_Players[i]->SetAvatarPhoto(sheets::PlayerFace(i));
        }
    }
    ~Television() { Time::SetSource(nullptr); }

    void Enter(const std::string& settings)
    {
        if (m_Level)
            Destroy(m_Level);
        RunFor(.1);
        m_Level = New<SceneObject>("Level");
        m_Level->Add<SheetContext>();
        const auto factory = m_Level->Add<UIServerFactory>();
        FindField(*factory, "m_ServerUI").As<Ref<UIServerGeneric>>() =
            Resources::Load<SceneObject>("television/Interface")->Get<UIServerGeneric>();
        m_Interface = factory->InstantiateServerUI(&m_Level->transform());
        m_Interface->Init(Resources::Load<UIServerSettings>("Television/" + settings));
        OnPlayersChangedEvent players;
        players.Players = m_Players;
        BREvents::Raise(players);
        RunFor(.5);
    }
    void RunFor(double seconds, bool draws = false, double frame = 1 / 60.)
    {
        Display::draws = draws;
        for (const double end = s_Now + seconds; s_Now < end; s_Now += frame)
            Frame::Run();
        Display::draws = true;
    }
    void Draw(const std::string& name)
    {
        Frame::Run();
        const auto png = Display::Screenshot().ToPng();
        std::ofstream(sheets::File("television " + name + ".png"), std::ios::binary)
            .write(reinterpret_cast<const char*>(png.data()), png.size());
    }
    void Score(int player, int points) { m_Players[player]->SetPointsCount(m_Players[player]->PointsCount() + points); }
    UIServerGeneric& Interface() { return *m_Interface; }
    // A part of the interface, to be shown or hidden as the game would.
    SceneObject& Part(std::string_view name) { return *FindRecursive(m_Interface->transform(), name)->object; }

    void Lesson()
    {
        TutorialAnimationSetup tap;
        tap.AnimationItemPrefab = Resources::Load<SceneObject>("television/Lesson")->Get<UITutorialAnimationItem>();
        tap.TitleText = "GEN_GAMENAME_TUTWOBBLE";
        m_Interface->TutorialAnimation()->PlayAnimation(tap);
        RunFor(1);
    }
    void Results(bool onBoard)
    {
        const auto screen = Instantiate(Resources::Load<SceneObject>("television/Results"), &m_Interface->ScreenUICanvas()->transform())
                                ->Get<UIMinigamePlayerScoreScreen>();
        screen->ScoreTableWidget = m_Interface->ScoreTableWidget();
        screen->UpdatePlayers(m_Players);
        const int stars[] = {5, 3, 6, 0}, won[] = {1, 3, 1, 0};
        for (int i = 0; i < 4; ++i) {
            m_Players[i]->SetStarsCount(stars[i] + won[i]);
            m_Players[i]->SetStarsInLastLevel(won[i]);
        }
        screen->StartRoutine(screen->AnimateGameEnded(!onBoard, !onBoard));
        double last = 0;
        for (const double moment : {1., 4., 5.5, 8.5, 11., 13.5, 16.}) {
            RunFor(moment - last);
            last = moment;
            Draw((onBoard ? "results on board " : "results ") + std::to_string(static_cast<int>(moment)));
        }
    }
    void ShowTeams()
    {
        const Ref<SceneObject> table =
            Instantiate(Resources::Load<SceneObject>("television/Team scores"), &m_Interface->ScreenUICanvas()->transform());
        table->Get<UIServerScoreTeamTable>()->AnimateTeamMatchup();
        const char* sides[] = {"Left", "Right"};
        for (int i = 0; i < 4; ++i) {
            const Ref<Transform> side = FindRecursive(table->transform(), sides[i / 2]);
            const auto widget = m_Interface->CreateAvatarWidget(m_Players[i], PlayerAvatarWidget::DisplayMode::None,
                                                                FindRecursive(*side, i % 2 ? "Second" : "First"));
            widget->SetWidgetScale(.82f);
            FindRecursive(*side, i % 2 ? "Second half" : "First half")->object->Get<Image>()->color = m_Players[i]->Avatar()->UIColor();
            FindRecursive(*side, "Points")->object->Get<Label>()->SetText(std::to_string(i * 7));
        }
        RunFor(1);
    }
    // One widget in each display mode.
    void ShowWidgets()
    {
        using enum PlayerAvatarWidget::DisplayMode;
        int i = 0;
        for (const auto mode : {None, Stars, ScoreNumberSide, Ready, Waiting}) {
            const auto widget = m_Interface->CreateAvatarWidget(m_Players[i % 4], mode, &m_Interface->ScreenUICanvas()->transform());
            static_cast<Rectangle&>(widget->transform()).anchoredPosition = {-760 + 380 * i, 100};
            if (i < 3)
                widget->ShowAvatarMedal(i + 1);
            ++i;
        }
        RunFor(1);
    }
    void Notice(const char* trigger)
    {
        if (m_Notices)
            Destroy(m_Notices);
        m_Notices = Instantiate(Resources::Load<SceneObject>("persistent/Notices"));
        for (const char* text : {"Joined", "Left", "Paper"}) {
            const Ref<Transform> part = FindRecursive(m_Notices->transform(), text);
            part->object->InChildren<BriLocTextLocalizer>(true)->SetText(BriLocalized(*text == 'P'   ? "GEN_NOPLAYERS_CONNECTION"
                                                                                      : *text == 'J' ? "GEN_PLAYER_JOINED"
                                                                                                     : "GEN_PLAYER_DISCONNECTED",
                                                                                      "Purple"));
            for (const auto& colored : part->object->AllInChildren<PlayerColoredGraphic>(true))
                colored->SetPlayer(m_Players[1]);
        }
        m_Notices->Get<Animator>()->SetTrigger(trigger);
    }

    void Say(const std::string& sentence)
    {
        if (!m_Subtitles) {
            Instantiate(Resources::Load<SceneObject>("persistent/Sound")); // the timing of speech needs it
            m_Subtitles = Instantiate(Resources::Load<SceneObject>("persistent/Subtitles"));
        }
        OnSubtitledAudioStarted speech;
        speech.Items = {{.Index = 1, .StartTime = 0, .EndTime = 60, .Text = sentence}};
        BREvents::Raise(speech);
        RunFor(.2);
    }
    // Shows a speech bubble over one of the apes.
    static void Speak(const char* ape, const std::string& words)
    {
        for (SceneObject* root : SceneRoots())
            if (const Ref<Transform> found = FindRecursive(root->transform(), ape)) {
                const Ref<SceneObject> bubble = Instantiate(Resources::Load<SceneObject>("television/Speech bubble"));
                bubble->transform().SetPosition(found->Position() + Vector3(0, 2.1f, 0));
                Frame::Run(); // the bubble hides itself in its first frame
                return bubble->Get<GenericPlayerSpeechBubble>()->ShowMessage(words, 0);
            }
    }

private:
    Ref<SceneObject> m_Notices, m_Subtitles;
    static inline double s_Now = 0;
    std::vector<Ref<PlayerData>> m_Players;
    Ref<SceneObject> m_Level;
    Ref<UIServerGeneric> m_Interface;
};
}

// Everything that the television shows over a game, in one language: `./test sheet television de-de`.
SHEET("television")
{
    Television television;
    BriLoc::Instance().SetCurrentLangCode(words.size() > 1 ? words[1] : "en-gb");
    television.Enter("Game");
    for (const auto& [player, points] : {std::pair{0, 12}, {1, 27}, {2, 19}, {3, 8}})
        television.Score(player, points);
    television.RunFor(1);
    const auto show = [&](const char* ape, UIAnnouncementsManager::Announcement announcement) {
        for (SceneObject* root : SceneRoots())
            if (const Ref<Transform> found = FindRecursive(root->transform(), ape))
                return television.Interface().ShowFloatingAnnouncement(*found, announcement);
    };
    show("Purple", {.type = FloatingAnnouncementType::NormalScore, .color = Color::FromHex(0xd9b8f7), .score = 3});
    show("Green", {.type = FloatingAnnouncementType::JustText, .color = Color::FromHex(0xc5f0a8), .text = "GEN_HYPE_STEAL"});
    show("Orange", {.type = FloatingAnnouncementType::NegativeBoomScore, .color = Color::FromHex(0xffd9a8), .score = -2});
    show("Purple", {.type = FloatingAnnouncementType::TeamGoalScore, .score = 1, .offset = {700, -300}});
    television.Part("Usual").SetActive(true);
    television.Part("Usual").Get<Label>()->SetText("0:42");
    television.RunFor(.4);
    television.Draw("gathering");
    television.RunFor(2);
    television.Part("Usual").SetActive(false);
    television.Part("Last seconds").SetActive(true);
    television.Part("Last seconds").Get<Label>()->SetText("7");

    UIServerMessageWidget::ShowHintEvent hint;
    hint.m_setup = Shared<HintSetup>::Make();
    hint.m_setup->titleText = BriLocalized("GEN_GAMENAME_RUNJUMP");
    hint.m_setup->hintText = BriLocalized("GEN_GAMEDESC_RUNJUMP");
    hint.m_setup->hintPosition = HintSetup::HintPosition::BOTTOM_CENTER;
    hint.m_setup->blurEnabled = false;
    BREvents::Raise(hint);
    television.RunFor(1);
    television.Draw("message");
    BREvents::Raise(UIServerMessageWidget::HideHintEvent());

    television.Interface().StartActionTimeout(BriLocalized("GEN_GAMENAME_RUNJUMP"), 8, {});
    television.RunFor(3);
    television.Draw("dial");
    television.Interface().CancelActionTimeout();
    television.Interface().GetCountdown()->ShowCountdownWithSeconds(1, CountdownUI::CountdownStyle::READY_GO);
    television.RunFor(.6);
    television.Draw("ready");
    BREvents::Raise(CountdownUI::HideCountdownEvent());
    television.Interface().GameTimer()->object->Get<Animator>()->SetTrigger("RoundStart");
    television.RunFor(.8);
    television.Draw("stars to win");
    television.Interface().GameTimer()->object->Get<Animator>()->SetTrigger("RoundStartOut");
    television.RunFor(1.5);
    television.Interface().ShowTimesUp();
    television.RunFor(.8);
    television.Draw("time is up");
    television.Interface().FadeOut();
    television.RunFor(.1);
    television.Draw("fading to white");
    television.Enter("Game");
    television.Part("Practice").SetActive(true);
    television.RunFor(1);
    television.Draw("practice");
    television.RunFor(3.5);
    television.Draw("practice in the corner");
    television.Enter("Game");
    television.Lesson();
    television.Draw("lesson");
    television.Enter("Game");
    television.Results(false);
    television.Enter("Game");
    television.Results(true);
    television.Enter("Hub");
    television.ShowTeams();
    television.Draw("teams");
    television.Enter("Hub");
    television.ShowWidgets();
    television.Draw("players");
    for (const char* notice : {"PlayerJoined", "PlayerTookOver", "NoPlayersConnected"}) {
        television.Notice(notice);
        television.RunFor(1);
        television.Draw(notice);
    }
}

// Subtitles at the bottom and speech bubbles over the apes: `./test sheet speech ar-sa`.
SHEET("speech")
{
    Television television;
    const std::string language = words.size() > 1 ? words[1] : "en-gb";
    BriLoc::Instance().SetCurrentLangCode(language);
    television.Speak("Purple", BriLocalized("GEN_HYPE_STEAL"));
    television.Speak("Orange", BriLocalized("GEN_GAMEDESC_RUNJUMP"));
    television.Say("Hold the button to move where your arrow points, and let go to spin again."); // the longest subtitle
    television.Draw("speech " + language);
    television.Say("Hop!");
    television.Draw("call " + language);
    television.Say(BriLocalized("GEN_GAMEDESC_RUNJUMP"));
    television.Draw("own words " + language);
}

// Options, a question, help and the announcement of a higher difficulty: `./test sheet dialogs ar-sa`. `dialogs ar-sa 10.0.0.5:25100` adds
// a code for phones.
SHEET("dialogs")
{
    Television television;
    const std::string language = words.size() > 1 ? words[1] : "en-gb";
    BriLoc::Instance().SetCurrentLangCode(language);
    television.Enter("Game");
    for (const char* lasting : {"Events", "Sound", "Dialogs"})
        Instantiate(Resources::Load<SceneObject>(std::string("persistent/") + lasting));
    television.RunFor(.1);
    const auto draw = [&](const std::string& name) {
        television.RunFor(.5);
        television.RunFor(.5, true, .1); // the control that the pad has selected grows while it is drawn
        television.Draw(name + " " + language);
    };
    const Ref<ServerOptionsUI> options = Find<ServerOptionsUI>(true);
    ServerPrefs::Instance().ShowIP = true;
    ServerPrefs::Instance().SfxVolume = .6f;
    MyNetworkManager::Instance()->networkAddress = "192.168.178.42";
    options->SetOptionsVisible(true);
    draw("options");
    options->AskToRestart();
    draw("question");
    options->SetOptionsVisible(false);
    const Ref<UIHelpIntroduction> help = Find<UIHelpIntroduction>(true);
    MyNetworkManager::Instance()->pageAddress = words.size() > 2 ? words[2] : "";
    help->Toggle(true, false);
    for (int slide = 0; slide < 4; ++slide) {
        help->ShowSlide(slide);
        draw("help " + std::to_string(slide + 1));
    }
    help->ExitScreen();
    television.Notice("NoPlayersConnected");
    draw("nobody");
    television.Notice("NoPlayersConnectedStop");
    DialogManager::Instance()->ToggleDifficultyUnlock(true, television.Interface().ScreenUICanvas()->transform(), EDifficultyMode::HARD);
    draw("harder");
}

SHEET("credits")
{
    Television television;
    BriLoc::Instance().SetCurrentLangCode(words.size() > 1 ? words[1] : "en-gb");
    Instantiate(Resources::Load<SceneObject>("persistent/Credits"));
    UICredits::Instance()->Show();
    for (int moment = 8; moment <= 32; moment += 8) {
        television.RunFor(8);
        television.Draw("credits " + std::to_string(moment));
    }
}
