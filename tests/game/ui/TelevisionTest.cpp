#include "engine/data/Bones.h"
#include "engine/physics/Physics.h"
#include "engine/ui/Widgets.h"
#include "game/camera/AreaBelowScores.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/debug/DebugControls.h"
#include "game/foundation/Extensions.h"
#include "game/ui/host/AnnouncementPlate.h"
#include "game/ui/host/GenericPlayerSpeechBubble.h"
#include "game/ui/host/UIServerGeneric.h"
#include "tests/game/framework/PlayersTest.h"
#include "tests/game/Hearing.h"

// A minigame's own part of the interface.
struct TestOverlay : UIServerGameSpecific {
    enum class EServerUIState { CUSTOM = 4 };
    void OnCreate() override
    {
        for (const EnumValue state : {EnumValue(EServerUIState::CUSTOM), EnumValue(UIServerGeneric::EServerUIState::EMPTY)})
            CreateState(state, {}, [state](FSMState*) { GameTest::heard += std::string(state.Name()) + " "; });
    }
    CLASS(TestOverlay, UIServerGameSpecific)
};
REGISTER(TestOverlay)

struct TelevisionTest : PlayersTest {
    const std::string blurringCamera =
        "/Camera: { tag: MainCamera, Camera: , PostBehaviour: { profile: { isActive: yes } }, CameraEffectsController: }\n  ";
    Ref<UIServerGeneric> interface;

    TelevisionTest()
    {
        Write("templates/test/Overlay", "x: wide 0 0\ny: tall 0 0\nTestOverlay:");
        Write("settings/test/Interface",
              "UIServerSettings: { SpecificUIPrefab: test/Overlay, WidgetPositioningLayout: television/Places }");
        first = "/Television: { UIServerFactory: { m_ServerUI: television/Interface } }\n  ";
        game = "{ m_ServerUISettings: test/Interface }";
        Join("a"), Join("b");
    }
    void Begin(const std::string& level = "Floater", const std::string& kind = "ServerPlayerManager")
    {
        Enter(level, kind);
        interface = Find<UIServerGeneric>();
        ASSERT_TRUE(interface) << testing::PrintToString(errors);
        interface->HideServerUI(false);
        Run(2);
    }
    PlayerAvatarWidget& Widget(size_t player) { return *interface->ScoreTableWidget()->AvatarWidgets().at(player); }
    static SceneObject& MakeCamera()
    {
        const Ref<SceneObject> camera = New<SceneObject>("Camera");
        camera->tag = "MainCamera";
        camera->Add<Camera>();
        return *camera;
    }
    static std::string TextOf(const SceneObject& below, std::string_view name)
    {
        const Ref<Transform> found = FindRecursive(below.transform(), name);
        return found ? found->object->Get<Label>()->Text() : "-";
    }
    static std::string GatheredPoints(const PlayerAvatarWidget& widget)
    {
        const Ref<Transform> container = FindRecursive(widget.transform(), "Waiting number");
        return container->ChildCount() ? container->Child(0)->object->Get<Label>()->Text() : "-";
    }
};

TEST_F(TelevisionTest, InterfaceForwardsStatesToOverlayThatHasThem)
{
    Begin();
    Heard();
    interface->ChangeState(UIServerGeneric::EServerUIState::ROUND_INTRO);
    EXPECT_TRUE(interface->IsInState(UIServerGeneric::EServerUIState::EMPTY));
    interface->ChangeState(TestOverlay::EServerUIState::CUSTOM);
    EXPECT_TRUE(interface->IsInState(UIServerGeneric::EServerUIState::EMPTY));
    EXPECT_EQ(Heard(), "EMPTY CUSTOM ");

    FSMState* const custom = interface->SpecificServerUI()->CurrentState();
    interface->ChangeState(UIServerGeneric::EServerUIState::EMPTY);
    interface->ChangeState(custom);
    interface->ChangeState(static_cast<FSMState*>(nullptr));
    EXPECT_EQ(Heard(), "EMPTY CUSTOM ");
    EXPECT_TRUE(interface->IsInState(UIServerGeneric::EServerUIState::EMPTY));
}

TEST_F(TelevisionTest, PointsAreGatheredBeforeJoiningScore)
{
    Begin();
    for (const auto& [points, shown] : {std::pair{2, "+2"}, {3, "+5"}, {-1, "+4"}}) {
        Player("a").Score({}, Player("a").object, points);
        RunSeconds(.5);
        EXPECT_EQ(GatheredPoints(Widget(0)), shown);
    }
    RunSeconds(1.4);
    EXPECT_EQ(TextOf(*Widget(0).object, "Points"), "0");
    RunSeconds(.6);
    EXPECT_EQ(TextOf(*Widget(0).object, "Points"), "4");
    EXPECT_EQ(GatheredPoints(Widget(0)), "-");
    EXPECT_EQ(GatheredPoints(Widget(1)), "-");

    Player("a").Score({}, Player("a").object, 6);
    RunSeconds(.2);
    interface->ShowScoreTable(false); // the results screen takes over the widgets
    EXPECT_EQ(TextOf(*Widget(0).object, "Points"), "10");
}

TEST_F(TelevisionTest, ScoreReturnsToNormalSizeAfterOverlappingGains)
{
    Begin();
    Find<BaseSceneContext>()->GameRules()->PointsPerStarsClass.Init();
    Player("a").Score({}, Player("a").object, 15); // worth a star
    for (int frame = 0; frame < 300 && TextOf(*Widget(0).object, "Points") == "0"; ++frame)
        Run(1);
    RunSeconds(.1);
    Player("a").Score({}, Player("a").object, 1);
    RunSeconds(4);
    EXPECT_EQ(TextOf(*Widget(0).object, "Points"), "16");
    EXPECT_NEAR(FindRecursive(Widget(0).transform(), "Points")->LocalScale().x, 1, .01);
}

TEST_F(TelevisionTest, PlayerWidgetWorksWithoutFaceScoreOrStars)
{
    Begin();
    int count = 0;
    for (const std::string part : {"Face: none", "Face: { /Photo: none }", "Face: { /Prompt: none }", "Score: none", "Stars: none"}) {
        const std::string name = "test/Without " + std::to_string(++count);
        Write("templates/" + name, "from: television/Player\n/" + part);
        errors.clear();
        const auto widget = Instantiate(Resources::Load<SceneObject>(name), interface->transform())->Get<PlayerAvatarWidget>();
        widget->SetPlayer(Player("a").playerData);
        Run(2);
        widget->SetMode(PlayerAvatarWidget::DisplayMode::Stars);
        Player("a").Score({}, Player("a").object, 2);
        RunSeconds(6);
        EXPECT_EQ(errors, std::vector<std::string>()) << part;
        Destroy(widget->object);
    }
}

TEST_F(TelevisionTest, ScoreChangesAppearInPlayerColor)
{
    Begin();
    MakeCamera().transform().SetPosition({0, 0, -10});
    for (const int points : {2, -1, 0})
        Player("a").Score({}, Player("a").object, points);
    Run(1);
    const auto shown = interface->object->AllInChildren<UIFloatingAnnouncement>();
    ASSERT_EQ(shown.size(), 2u) << "a change of 0 points must not be shown";
    EXPECT_EQ(TextOf(*shown[0]->object, "Score") + TextOf(*shown[1]->object, "Score"), "+2-1");
    EXPECT_EQ(FindRecursive(shown[0]->transform(), "Score")->object->Get<Label>()->color, Player("a").avatarInfo->UISecondaryColor());
    const Color plate = FindRecursive(shown[0]->transform(), "Face")->object->Get<Image>()->color;
    EXPECT_LT(std::min({plate.r, plate.g, plate.b}), .3f) << "the plate must be dark, so that the number stands out";
    const auto lower = [&](size_t which) { return shown[which]->object->Get<UIFollower>()->Offset.y; };
    EXPECT_EQ(lower(0) - lower(1), 50) << "the second text must be below the first";
    RunSeconds(1);
    EXPECT_EQ(interface->object->AllInChildren<UIFloatingAnnouncement>().size(), 0u);
}

TEST_F(TelevisionTest, ScoreTextAvoidsFacesAndStaysNearApe)
{
    Begin();
    Physics::gravity = Vector3(0); // the apes have no ground to stand on
    SceneObject& camera = MakeCamera();
    const Vector2 picture = Display::size;
    constexpr float lag = 8; // pixels by which a text may lag behind, because it moves smoothly
    // The higher the camera, the farther the other ape's face is above the scorer.
    for (const float height : {.5f, 1.f, 1.5f, 2.f, 3.f, 4.f}) {
        for (const float tilt : {-.6f, 0.f, .6f}) { // the scorer is in the middle, or near the upper or lower edge
            const Vector3 scorer = Player("a").VisualsCenter->Position();
            const Vector3 behind = Normalize(Player("b").VisualsCenter->Position() - scorer);
            camera.transform().SetPosition(scorer - behind * 4.f + Up * height);
            camera.transform().LookAt(scorer + Up * tilt * 2.f);
            Player("a").Score({}, Player("a").object, 1);
            RunSeconds(.4);
            const auto shown = interface->object->AllInChildren<AnnouncementPlate>();
            ASSERT_EQ(shown.size(), 1u);
            const Vector2 words = shown[0]->ScreenRect().Center(), half = shown[0]->ScreenRect().Size() * .5f;
            for (const char* ape : {"a", "b"}) {
                const auto face = Player(ape).AvatarView->FaceInPicture();
                ASSERT_TRUE(face);
                const Vector2 apart = glm::abs(face->Center() * picture - words) - half - face->Size() * picture * .5f;
                EXPECT_GT(std::max(apart.x, apart.y), -lag) << ape << " from " << height << " m, tilted by " << tilt;
                if (std::string(ape) == "a")
                    EXPECT_LT(std::max(apart.x, apart.y), 200) << "from " << height << " m, tilted by " << tilt;
            }
            EXPECT_LT(words.y + half.y, AreaBelowScores::Top * picture.y);
            EXPECT_GT(words.y - half.y, 0);
            RunSeconds(1);
        }
    }
}

TEST_F(TelevisionTest, ScoreTextDoesNotCoverSpeechBubble)
{
    Begin();
    Physics::gravity = Vector3(0); // the apes have no ground to stand on
    const Vector3 crown = Player("a").VisualsCenter->Position() + Up * .3f;
    MakeCamera().transform().SetPosition(crown - Forward * 6.f);
    const Ref<SceneObject> bubble = Instantiate(Resources::Load<SceneObject>("television/Speech bubble"), crown, Quaternion(1, 0, 0, 0));
    Run(2);
    bubble->Get<GenericPlayerSpeechBubble>()->ShowMessage("?!");
    Player("a").Score({}, Player("a").object, 1);
    RunSeconds(.4);
    const Rect number = interface->object->InChildren<AnnouncementPlate>()->ScreenRect();
    const Vector3 words = Camera::Main()->WorldToViewport(FindRecursive(bubble->transform(), "Words")->Position());
    EXPECT_FALSE(number.Contains(Vector2(words) * Vector2(Display::size)));
}

TEST_F(TelevisionTest, ScoreTextDoesNotCoverButtonPrompts)
{
    first = "ButtonHints:\n  " + first;
    Begin();
    Physics::gravity = Vector3(0); // the apes have no ground to stand on
    for (const char* ape : {"a", "b"})
        Player(ape).ShowActionButton(true);
    MakeCamera().transform().SetPosition(Player("a").VisualsCenter->Position() - Forward * 6.f);
    Run(2);
    Player("a").Score({}, Player("a").object, 1);
    RunSeconds(.4);
    const Rect number = interface->object->InChildren<AnnouncementPlate>()->ScreenRect();
    int signs = 0;
    for (const Ref<PlayerAvatarWidget>& widget : FindAll<PlayerAvatarWidget>())
        if (const Ref<Transform> word = FindRecursive(widget->transform(), "Word"); word->object->IsActive()) {
            EXPECT_FALSE(number.Contains(Vector2(word->Position())));
            EXPECT_GT(widget->transform().SiblingIndex(), interface->PracticeUISign()->transform().SiblingIndex());
            ++signs;
        }
    EXPECT_EQ(signs, 2);
}

TEST_F(TelevisionTest, ScoringApeIsDrawnInFrontOfOthers)
{
    Begin();
    MakeCamera().transform().SetPosition({0, 1, -8});
    const auto nearer = [this](const char* ape) { // metres by which the ape is drawn closer to the camera than its real position
        const PlayerAvatarView& view = *Player(ape).AvatarView;
        return -view.object->InChildren<SkinnedMeshRenderer>()->propertyBlock.Get<Vector3>("_DrawOffset").z;
    };
    for (const char* ape : {"a", "b"}) {
        const Ref<RigidBody> hips = Player(ape).Puppet->Pelvis();
        hips->kinematic = true; // both apes stay at the same position
        hips->transform().SetPosition({0, .7f, 0});
    }
    for (const char* scorer : {"a", "b", "a"}) {
        Player(scorer).Score({}, Player(scorer).object, 1);
        RunSeconds(.2);
        EXPECT_GT(nearer(scorer), nearer(scorer == std::string("a") ? "b" : "a")) << scorer;
    }
}

TEST_F(TelevisionTest, NewScoreTextReplacesPreviousOneAboveApe)
{
    Begin();
    Physics::gravity = Vector3(0); // the apes have no ground to stand on
    SceneObject& camera = MakeCamera();
    const auto seen = [] {
        std::vector<Rect> places;
        for (const Ref<AnnouncementPlate>& plate : FindAll<AnnouncementPlate>())
            if (plate->ScreenRect().width > 0)
                places.push_back(plate->ScreenRect());
        return places;
    };
    const Ref<Transform> ape = Player("a").VisualsCenter;
    for (const float roll : {0.f, 180.f}) { // upright and upside down
        camera.transform().SetPosition(ape->Position() - Forward * 6.f);
        camera.transform().SetRotation(Euler({0, 0, roll}));
        for (int times = 0; times < 3; ++times) {
            Player("a").Score({}, Player("a").object, 1);
            RunSeconds(.2);
        }
        ASSERT_EQ(seen().size(), 1u) << roll;
        const Rect body = Player("a").AvatarView->BodyInPicture().value();
        EXPECT_GT(seen()[0].y, (body.y + body.height) * Display::size.y) << roll;
        EXPECT_NEAR(seen()[0].Center().x, body.Center().x * Display::size.x, 100) << roll;
        Player("a").Score({}, Player("a").object, -2);
        RunSeconds(.1);
        EXPECT_EQ(seen().size(), 2u) << "the old text must stay visible for a moment";
        RunSeconds(.4);
        EXPECT_EQ(seen().size(), 1u);
        RunSeconds(1);
        EXPECT_EQ(seen().size(), 0u);
    }
}

TEST_F(TelevisionTest, GoalTextStaysVisibleBesideScoreText)
{
    Begin();
    Physics::gravity = Vector3(0); // the apes have no ground to stand on
    const Ref<Transform> ape = Player("a").VisualsCenter;
    MakeCamera().transform().SetPosition(ape->Position() - Forward * 6.f);
    const Ref<SceneObject> goal = New<SceneObject>("Goal");
    goal->transform().SetPosition(ape->Position());
    interface->ShowFloatingAnnouncement(goal->transform(), {.type = FloatingAnnouncementType::TeamGoalScore, .score = 1});
    Player("a").Score({}, Player("a").object, 1);
    RunSeconds(.6);
    const auto shown = interface->object->AllInChildren<AnnouncementPlate>();
    ASSERT_EQ(shown.size(), 2u);
    const bool isFirst = FindRecursive(shown[0]->transform(), "Star left") != nullptr;
    const Rect words = shown[isFirst ? 0 : 1]->ScreenRect(), number = shown[isFirst ? 1 : 0]->ScreenRect();
    ASSERT_GT(words.width, 0) << "the goal text must still be visible";
    const Rect body = Player("a").AvatarView->BodyInPicture().value();
    EXPECT_NEAR(number.y, (body.y + body.height) * Display::size.y, 50) << "the number stays above its ape's head";
}

TEST_F(TelevisionTest, GoalTextStaysOnScreenWhileCameraTurnsAway)
{
    Begin();
    SceneObject& camera = MakeCamera();
    const Ref<SceneObject> goal = New<SceneObject>("Goal");
    goal->transform().SetPosition(camera.transform().Position() + camera.transform().Forward() * 20.f);
    interface->ShowFloatingAnnouncement(goal->transform(),
                                        {.type = FloatingAnnouncementType::TeamGoalScore, .score = 1, .clampToScreenEdge = true});
    for (float turned = 0; turned < 60; turned += 6) { // degrees
        camera.transform().SetRotation(Euler({0, turned, 0}));
        Run(1);
        const Rect words = interface->object->InChildren<AnnouncementPlate>()->ScreenRect();
        EXPECT_GE(words.x, 0) << turned;
        EXPECT_LE(words.x + words.width, Display::size.x) << turned;
    }
}

TEST_F(TelevisionTest, TeamsHaveOppositeSidesAndOneScoreEach)
{
    Join("c"), Join("d");
    Begin("Pong", "ServerTeamPlayerManager");
    const auto table = interface->ScoreTableWidget().As<UIServerScoreTeamTable>();
    ASSERT_TRUE(table);
    const auto teams = players.As<ServerTeamPlayerManager>();
    std::vector<EPlayerTeam> shown;
    for (const Ref<PlayerAvatarWidget>& widget : table->AvatarWidgets())
        shown.push_back(teams->GetTeamForPlayer(widget->Player()->Guid));
    EXPECT_EQ(shown, (std::vector{EPlayerTeam::One, EPlayerTeam::One, EPlayerTeam::Two, EPlayerTeam::Two}));
    EXPECT_LT(table->AvatarWidgets()[1]->transform().Position().x, 960);
    EXPECT_GT(table->AvatarWidgets()[2]->transform().Position().x, 960);

    const Ref<ServerPlayer> scorer = teams->GetPlayersForTeam(EPlayerTeam::Two)[0];
    scorer->Score({}, scorer->object, 3);
    EXPECT_EQ(TextOf(*FindRecursive(table->transform(), "Right")->object, "Points"), "3");
    EXPECT_EQ(TextOf(*FindRecursive(table->transform(), "Left")->object, "Points"), "0");
}

TEST_F(TelevisionTest, AnnouncementsShowScoreOrText)
{
    Begin();
    const auto show = [&](UIAnnouncementsManager::Announcement what) {
        interface->ShowFloatingAnnouncement(Player("a").transform(), what);
        const auto shown = interface->object->AllInChildren<UIFloatingAnnouncement>();
        const std::string text = shown.empty() ? "-" : TextOf(*shown[0]->object, "Score") + "/" + TextOf(*shown[0]->object, "Title");
        RunSeconds(1.1); // the announcement has disappeared, and its object can be reused
        return text;
    };
    using enum FloatingAnnouncementType;
    EXPECT_EQ(show({.score = 3}), "+3/-");
    EXPECT_EQ(show({.type = TeamGoalScore, .score = 1, .text = "GEN_HYPE_STEAL"}), "+1/" + BriLocalized("GEN_HYPE_STEAL"));
    EXPECT_EQ(show({.type = TeamGoalScore, .score = 1}), "+1/" + BriLocalized("GEN_GOAL")) << "a goal without a text uses the usual one";
    EXPECT_EQ(show({.type = JustText, .text = "GEN_HYPE_STEAL"}), "-/" + BriLocalized("GEN_HYPE_STEAL"));
    EXPECT_EQ(show({.type = JustText}), "-") << "an empty announcement must not be shown";
    interface->HideServerUI(true);
    EXPECT_EQ(show({.type = TeamGoalScore, .score = 1}), "+1/");
    EXPECT_EQ(show({.type = JustText, .text = "GEN_HYPE_STEAL"}), "-");
}

TEST_F(TelevisionTest, ActionTimeoutCallsBackUnlessCancelled)
{
    Begin();
    const auto done = [] { GameTest::heard += "done "; };
    interface->StartActionTimeout("Roll!", 3, done);
    RunSeconds(3.4);
    EXPECT_EQ(Heard(), "");
    RunSeconds(.2);
    EXPECT_EQ(Heard(), "done ");

    interface->StartActionTimeout("Roll!", 3, done);
    interface->CancelActionTimeout();
    RunSeconds(5);
    EXPECT_EQ(Heard(), "");
}

TEST_F(TelevisionTest, NewMessageIgnoresTimeoutOfPreviousMessage)
{
    Begin();
    const auto show = [](const char* title, float seconds) {
        UIServerMessageWidget::ShowHintEvent event;
        event.m_setup = Shared<HintSetup>::Make();
        event.m_setup->titleText = title;
        event.m_setup->stayOnScreenTime = seconds;
        BREvents::Raise(event);
    };
    const Ref<WidgetGroup> message = interface->MessageWidget()->object->Get<WidgetGroup>();
    show("Élan", 2);
    EXPECT_EQ(TextOf(*FindRecursive(message->transform(), "Short title")->object, "Title"), "<uppercase>É<size=75%>lan");
    RunSeconds(1);
    EXPECT_EQ(message->alpha, 1);
    show("Hot potatoes!!", 0);
    EXPECT_FALSE(FindRecursive(message->transform(), "Short title")->object->IsActive());
    RunSeconds(3);
    EXPECT_EQ(message->alpha, 1);
    BREvents::Raise(UIServerMessageWidget::HideHintEvent());
    RunSeconds(1);
    EXPECT_EQ(message->alpha, 0);
}

TEST_F(TelevisionTest, FacesTemporarilyReplaceScores)
{
    first = "ButtonHints:\n  " + first; // shows faces above the apes
    Begin();
    const Ref<PlayerAvatarWidget> face = Player("b").AvatarWidget;
    ASSERT_TRUE(face);
    EXPECT_FALSE(face->object->IsActive());
    interface->ShowAvatars(true, true, false);
    RunSeconds(1);
    EXPECT_TRUE(face->object->IsActive());
    EXPECT_NEAR(face->transform().LocalScale().x, 1, .05);
    EXPECT_NEAR(Widget(1).transform().LocalScale().x, 0, .05);
    RunSeconds(1.5);
    EXPECT_NEAR(face->transform().LocalScale().x, 0, .05);
    EXPECT_NEAR(Widget(1).transform().LocalScale().x, .82, .05);
}

TEST_F(TelevisionTest, ResultsAskToContinueWithoutScoreTable)
{
    Begin();
    Find<BaseSceneContext>()->GameRules()->PointsPerStarsClass.Init();
    const Ref<UIMinigamePlayerScoreScreen> results = interface->MinigameScoreScreen();
    results->ScoreTableWidget = nullptr;
    results->StartRoutine(results->AnimateGameEnded(true, true));
    RunSeconds(8);
    EXPECT_TRUE(FindRecursive(results->transform(), "Go on")->object->IsActive());
}

TEST_F(TelevisionTest, ResultsShowDrawWhenAllPointsAreEqual)
{
    Begin();
    Find<BaseSceneContext>()->GameRules()->PointsPerStarsClass.Init();
    const Ref<UIMinigamePlayerScoreScreen> results = interface->MinigameScoreScreen();
    results->StartRoutine(results->AnimateGameEnded(true, false));
    RunSeconds(5);
    const auto rows = results->object->AllInChildren<UIMinigamePlayerScoreWidget>();
    ASSERT_EQ(rows.size(), 2u);
    for (const auto& row : rows)
        EXPECT_EQ(TextOf(*row->object, "Words"), BriLocalized("GEN_DRAW"));
}

TEST_F(TelevisionTest, SubtitlesMoveToTopDuringResults)
{
    Begin();
    Find<BaseSceneContext>()->GameRules()->PointsPerStarsClass.Init();
    const Ref<SceneObject> subtitles = Instantiate(Resources::Load<SceneObject>("persistent/Subtitles"));
    const auto place = [&] { return subtitles->InChildren<Label>(true)->object->Get<Rectangle>()->anchorMin.y; };
    EXPECT_EQ(place(), 0);
    const Ref<UIMinigamePlayerScoreScreen> results = interface->MinigameScoreScreen();
    results->StartRoutine(results->AnimateGameEnded(true, false));
    Run();
    EXPECT_EQ(place(), 1);
    Destroy(results->object); // while the results are still shown
    Run(2);
    EXPECT_EQ(place(), 0);
}

TEST_F(TelevisionTest, TimedGameShowsClockOvertimeAndResults)
{
    GameRules::WinningCondition condition;
    condition.RoundCount = 1;
    condition.TimeLimitForGame = 12;
    condition.PostTimerEnabled = true;
    condition.PostTimerTimeScale = 1;
    condition.PostTimerMaxDuration = 2;
    const Ref<GameRules> rules = EnabledGames::Instance()->GetMinigame("Floater").gameRules;
    rules->WinningConditions = {condition};
    rules->GameIntroType = EIntroType::Tutorial; // the shortest introduction
    rules->OnLoad();
    state = "GameStateBase";
    Begin();
    const auto isShown = [&](const char* part) { return FindRecursive(interface->transform(), part)->object->IsActive(); };
    RunSeconds(1.5);
    EXPECT_TRUE(isShown("Round start"));
    RunSeconds(1);
    EXPECT_EQ(TextOf(*interface->object, "Usual"), "0:12");
    RunSeconds(2.2);
    EXPECT_FALSE(isShown("Usual"));
    EXPECT_EQ(TextOf(*interface->object, "Last seconds"), "10");
    RunSeconds(10);
    EXPECT_FALSE(isShown("Last seconds"));
    EXPECT_TRUE(isShown("Overtime"));
    RunSeconds(2.3);
    EXPECT_TRUE(isShown("Banner"));
    Player("b").playerData->SetPointsCount(25);
    Player("b").SetProps({EAvatarPropId::NONE_HEAD, EAvatarPropId::FEET_OBJECT_SLIPPERS});
    errors.clear();
    RunSeconds(10.5);
    EXPECT_EQ(testing::PrintToString(errors).find("prop"), std::string::npos) << "wearing nothing must not be an error";
    const auto rows = interface->object->AllInChildren<UIMinigamePlayerScoreWidget>();
    ASSERT_EQ(rows.size(), 2u);
    EXPECT_EQ(rows[0]->Player()->Guid, "b") << "the winner must be in the first row";
    EXPECT_EQ(TextOf(*rows[0]->object, "Words"), BriLocalized("GEN_WINNER"));
    EXPECT_EQ(TextOf(*rows[0]->object, "Count"), "3") << "two stars for the points, one for winning";
    EXPECT_EQ(TextOf(*rows[1]->object, "Count"), "0");
    const auto apes = Find<ResultsStage>()->object->AllInChildren<Bones>();
    ASSERT_EQ(apes.size(), 2u);
    EXPECT_GT(apes[0]->transform().LocalScale().y, apes[1]->transform().LocalScale().y) << "the winner's ape must be the largest";
    EXPECT_GT(apes[0]->transform().Position().y, apes[1]->transform().Position().y + .5f) << "the winner's ape must be on a higher podium";
    EXPECT_TRUE(Until([&] { return loader->CurrentGameIsRunning() && loader->CurrentGame()->Name == "Wrap"; }));
}

TEST_F(TelevisionTest, GameEndsWithoutOptionalInterfaceParts)
{
    Write("templates/test/Television", "from: television/Interface\nUIServerGeneric: { m_GameTimerPrefab: ~, m_TimesUpPrefab: ~, "
                                       "m_CountdownUIPrefab: ~, m_PlayerAvatarWidgetPrefab: ~ }");
    first = "/Television: { UIServerFactory: { m_ServerUI: test/Television } }\n  ";
    const Ref<GameRules> rules = EnabledGames::Instance()->GetMinigame("Floater").gameRules;
    rules->WinningConditions.resize(1);
    rules->WinningConditions[0].TimeLimitForGame = 3;
    rules->WinningConditions[0].PostTimerEnabled = true;
    rules->WinningConditions[0].PostTimerMaxDuration = 1;
    rules->GameIntroType = EIntroType::Tutorial; // the shortest introduction
    rules->OnLoad();
    state = "GameStateBase";
    Begin();
    RunSeconds(20);
    EXPECT_TRUE(Until([&] { return loader->CurrentGameIsRunning() && loader->CurrentGame()->Name == "Wrap"; }))
        << testing::PrintToString(errors);
}

TEST_F(TelevisionTest, GameWithoutIntroductionShowsClock)
{
    const Ref<GameRules> rules = EnabledGames::Instance()->GetMinigame("Floater").gameRules;
    rules->WinningConditions.resize(1);
    rules->WinningConditions[0].TimeLimitForGame = 60;
    rules->GameIntroType = EIntroType::None;
    state = "GameStateBase";
    Begin();
    RunSeconds(.5);
    EXPECT_TRUE(FindRecursive(interface->transform(), "Usual")->object->IsActive());
}

TEST_F(TelevisionTest, PracticeSignMovesFromCenterToCorner)
{
    mode = EGameMode::PRACTICE;
    state = "GameStateBase";
    EnabledGames::Instance()->GetMinigame("Floater").gameRules->GameIntroType = EIntroType::Tutorial; // the shortest introduction
    Begin();
    const auto area = [&](const char* part) {
        const auto corners = FindRecursive(interface->PracticeUISign()->transform(), part).As<Rectangle>()->WorldCorners();
        return Rect{corners[0].x, corners[0].y, corners[2].x - corners[0].x, corners[2].y - corners[0].y};
    };
    RunSeconds(1.2);
    const Rect large = area("Frame");
    EXPECT_NEAR(large.Center().x, Display::size.x / 2, 1);
    EXPECT_NEAR(large.Center().y, Display::size.y / 2, 1);
    EXPECT_GT(large.width, Display::size.x / 3);
    for (int frame = 0; frame < 180; ++frame) {
        Run();
        ASSERT_FALSE(FindRecursive(interface->transform(), "Round start")->object->IsActive())
            << "practice must not show the start of a round";
    }
    for (const char* part : {"Frame", "Badge"}) {
        const Rect small = area(part);
        EXPECT_GE(small.x, 0) << part;
        EXPECT_GE(small.y, 0) << part;
        EXPECT_LT(small.x + small.width, Display::size.x / 4) << part;
        EXPECT_LT(small.y + small.height, Display::size.y / 4) << part;
    }
}

TEST_F(TelevisionTest, NewTutorialAnimationReplacesPreviousOne)
{
    Begin();
    const Ref<UITutorialAnimation> lessons = interface->TutorialAnimation();
    TutorialAnimationSetup tap, unknown;
    tap.AnimationItemPrefab = Resources::Load<SceneObject>("television/Lesson")->Get<UITutorialAnimationItem>();
    tap.TitleText = "GEN_TUTORIAL";
    lessons->PlayAnimation(tap);
    lessons->HideAnimation(false);
    lessons->PlayAnimation(tap);
    Run();
    const auto shown = lessons->object->AllInChildren<UITutorialAnimationItem>();
    ASSERT_EQ(shown.size(), 1u);
    EXPECT_TRUE(shown[0]->IsPlaying());
    EXPECT_EQ(TextOf(*shown[0]->object, "Words"), BriLocalized("GEN_TUTORIAL"));
    lessons->PlayAnimation(unknown);
    lessons->HideAnimation(true);
    Run();
    EXPECT_EQ(lessons->transform().ChildCount(), 0);
    lessons->HideAnimation(true);
}

TEST_F(TelevisionTest, FadeToWhiteCoversWholeInterface)
{
    Begin();
    MakeCamera();
    interface->ShowTimesUp();
    Player("a").Score({}, Player("a").object, 1);
    const auto topmost = [] {
        Ref<Graphic> last;
        for (const Ref<Canvas>& canvas : Canvas::OnScreen())
            canvas->Walk([&](SceneObject& at, const DrawContext& context) {
                if (const auto graphic = at.Get<Graphic>(); graphic && context.alpha * graphic->color.a > 0)
                    last = graphic;
            });
        return last;
    };
    interface->FadeOut();
    RunSeconds(.5);
    const Ref<Graphic> white = topmost();
    EXPECT_EQ(white->color, Color(1, 1, 1, 1));
    EXPECT_EQ(static_cast<Rectangle&>(white->transform()).Size(), Display::size);
    interface->FadeIn();
    RunSeconds(.5);
    EXPECT_NE(topmost(), white);
}

TEST_F(TelevisionTest, EndOfIntroductionRemovesBlurAndShowsScores)
{
    first = blurringCamera + first;
    state = "GameStateBase";
    EnabledGames::Instance()->GetMinigame("Floater").gameRules->GameIntroType = EIntroType::Tutorial;
    Begin();
    ASSERT_TRUE(Find<GameStateBase>()->IsInState(GameStateBase::EGenericGameStates::INTRO_TO_GAME));
    const auto effects = Camera::Main()->object->Get<CameraEffectsController>();
    effects->SetBlurEnabled(true);
    ASSERT_TRUE(effects->BlurEnabled());
    interface->ShowScoreTable(false);
    interface->ChangeState(UIServerGeneric::EServerUIState::GAME_INTRO);
    Run();
    EXPECT_FALSE(effects->BlurEnabled());
    EXPECT_TRUE(interface->ScoreTableWidget()->object->IsActive());
    EXPECT_FALSE(interface->PracticeUISign()->object->IsActive());
    EXPECT_TRUE(Find<GameStateBase>()->IsInState(GameStateBase::EGenericGameStates::GAMEPLAY)) << "the game must begin";
}

TEST_F(TelevisionTest, HiddenScoreTableStaysHiddenWhenPlayersChange)
{
    Write("settings/test/Without scores", "UIServerSettings: { HideScoreTable: yes }");
    game = "{ m_ServerUISettings: test/Without scores }";
    Begin();
    const Ref<UIServerScoreTable> table = interface->ScoreTableWidget();
    interface->ShowScoreTable(true);
    EXPECT_FALSE(table->object->IsActive());
    OnPlayersChangedEvent event;
    event.Players = {Player("b").playerData};
    BREvents::Raise(event);
    Run();
    EXPECT_FALSE(table->object->IsActive());
    ASSERT_EQ(table->AvatarWidgets().size(), 1u);
    EXPECT_EQ(table->AvatarWidgets()[0]->Player()->Guid, "b");
    EXPECT_EQ(table->transform().ChildCount(), 1) << "old widgets must be removed";
    EXPECT_EQ(table->AvatarWidgets()[0]->transform().Position(), table->transform().Position())
        << "without a layout, the widget is at the table's position";
}

TEST_F(TelevisionTest, DeveloperSwitchHidesInterfaceInLaterLevelsToo)
{
    const auto isOn = [] { return Find<UIServerGeneric>()->ScreenUICanvas()->IsEnabled(); };
    Enter("Pong");
    EXPECT_FALSE(isOn()) << "without the developer tools, the interface is hidden";
    Instantiate(Resources::Load<SceneObject>("persistent/Developers"))->SurviveScenes();
    Enter("Floater");
    EXPECT_TRUE(isOn());
    DebugControls::Instance()->SetEnabledServerUI(false);
    EXPECT_FALSE(isOn());
    Enter("Pong");
    EXPECT_FALSE(isOn());
}

TEST_F(TelevisionTest, TimesUpBannerKeepsPaceInSlowMotion)
{
    Begin();
    // While game time stands still, the speed is not changed.
    for (const auto& [scale, speed] : {std::pair(1.f, 1.f), {.5f, 2.f}, {0.f, 2.f}}) {
        Time::scale = scale;
        interface->ShowTimesUp();
        EXPECT_EQ(FindRecursive(interface->transform(), "Banner")->object->InParents<Animator>()->speed, speed) << scale;
    }
    Time::scale = 1;
}

TEST_F(TelevisionTest, PracticeSignMovesToConfiguredCorner)
{
    Write("templates/test/Sign", R"(
x: center 0 0
y: center 0 0
UIPracticeSign: { m_Group: /Group, m_Frame: /Frame, m_Badge: /Badge }
/Group: { x: center 0 0, y: center 0 0, /Frame: { x: center 0 400, y: center 0 100 }, /Badge: { x: center 0 100, y: center 0 100 } })");
    Write("templates/test/Right sign", "from: test/Sign\nUIPracticeSign: { m_Location: RightCorner }");
    Write("templates/test/Picture", "x: wide 0 0\ny: tall 0 0\nCanvas:");
    const Ref<SceneObject> picture = Instantiate(Resources::Load<SceneObject>("test/Picture"));
    for (const auto& [name, parent, group, badge] : {std::tuple("test/Sign", &picture->transform(), -710.f, -200.f),
                                                     {"test/Right sign", &picture->transform(), 710.f, 200.f},
                                                     {"test/Sign", nullptr, -350.f, -200.f}}) {
        const Ref<SceneObject> sign = Instantiate(Resources::Load<SceneObject>(name), Ref<Transform>(parent));
        sign->Get<UIPracticeSign>()->TransitionToCorner();
        RunSeconds(2.1);
        EXPECT_EQ(sign->transform().Find("Group")->LocalPosition(), Vector3(group, -450, 0)) << name;
        EXPECT_EQ(sign->transform().Find("Group/Badge")->LocalPosition(), Vector3(badge, 0, 0)) << name;
    }
}

TEST_F(TelevisionTest, FloatingTextRisesFadesAndDisappears)
{
    Write("templates/test/Text", R"(
x: center 0 0
y: center 0 0
UIFloatingText: { m_ScoreText: /Words, m_Localizer: /Words }
/Words: { x: center 0 300, y: center 20 100, RichLabel: , BriLocTextLocalizer: , PlayerColoredTextMesh: })");
    Write("templates/test/Lasting text", "from: test/Text\nUIFloatingText: { m_Duration: 0 }");
    Begin();
    const auto show = [&](const char* name) {
        const auto text = Instantiate(Resources::Load<SceneObject>(name))->Get<UIFloatingText>();
        text->SetPlayer(Player("b").playerData);
        text->SetText("GEN_GOAL");
        text->StartAnimate();
        return text->object;
    };
    const Ref<SceneObject> text = show("test/Text"), lasting = show("test/Lasting text");
    const auto height = [](const Ref<SceneObject>& of) { return of->transform().Find("Words")->LocalPosition().y; };
    EXPECT_EQ(height(lasting), 70);
    RunSeconds(.5);
    EXPECT_NEAR(height(text), 45, 1);
    const Label& words = *text->InChildren<Label>();
    EXPECT_EQ(words.Text(), BriLocalized("GEN_GOAL"));
    EXPECT_NEAR(words.color.a, .5, .02);
    EXPECT_EQ(words.color.WithAlpha(1), Player("b").playerData->Avatar()->AvatarColor());
    RunSeconds(.6);
    EXPECT_FALSE(text);
    EXPECT_EQ(height(lasting), 70);
}

TEST_F(TelevisionTest, TimerPlaysSoundsInLastTenSeconds)
{
    const Ref<GameRules> rules = EnabledGames::Instance()->GetMinigame("Floater").gameRules;
    rules->WinningConditions.resize(1);
    rules->WinningConditions[0].TimeLimitForGame = 12;
    rules->GameIntroType = EIntroType::None;
    state = "GameStateBase";
    Instantiate(Resources::Load<SceneObject>("persistent/Sound"))->SurviveScenes();
    Begin();
    Hearing hearing(*this, "GEN_Timer");
    EXPECT_EQ(hearing.For(1), "");
    std::string expected;
    for (int second = 10; second >= 0; --second)
        expected += second > 3 ? "GEN_Timer_Warn " : second > 0 ? "GEN_Timer_Warn_Sec " : "GEN_Timer_Time_Up ";
    EXPECT_EQ(hearing.For(11.5), expected);
}

TEST_F(TelevisionTest, GameTimerMovesToCenterAndBack)
{
    Instantiate(Resources::Load<SceneObject>("persistent/Sound"))->SurviveScenes();
    Begin();
    Hearing hearing(*this, "GEN_Timer");
    const auto height = [&] { return FindRecursive(interface->GameTimer()->transform(), "Time")->Position().y; };
    const float corner = height();
    interface->GameTimer()->MoveToCenter();
    EXPECT_EQ(hearing.For(1), "GEN_Timer_MoveToCenter GEN_Timer_Centered ");
    EXPECT_LT(height(), 800);
    interface->GameTimer()->MoveBack();
    EXPECT_EQ(hearing.For(1), "GEN_Timer_MoveToBack ");
    EXPECT_NEAR(height(), corner, 1);
}

TEST_F(TelevisionTest, CountdownShowsNumbersAndPlaysSounds)
{
    Instantiate(Resources::Load<SceneObject>("persistent/Sound"))->SurviveScenes();
    Begin();
    Hearing hearing(*this, "GEN_");
    interface->StartActionTimeout("Roll!", 5, {});
    const Ref<CountdownUI> dial = interface->object->InChildren<CountdownUI>();
    EXPECT_EQ(TextOf(*dial->object, "Title"), "<uppercase>R<size=75%>oll!");
    EXPECT_EQ(FindRecursive(dial->transform(), "Clock")->object->Get<Animator>()->speed, 2) << "a clip of 10 s must play in 5 s";
    EXPECT_EQ(hearing.For(2.4), "");
    EXPECT_EQ(hearing.For(3.2), "GEN_Countdown GEN_Countdown GEN_Countdown GEN_GO ");

    const Ref<CountdownUI> large = interface->GetCountdown();
    EXPECT_LT(large->transform().SiblingIndex(), dial->transform().SiblingIndex()) << "the action dial must be in front of the countdown";
    const std::string go = BriLocalized("GEN_COUNTDOWN_GO") + " ";
    using enum CountdownUI::CountdownStyle;
    for (const auto& [style, seconds, words, sounds] : {std::tuple(READY_GO, 1, BriLocalized("GEN_COUNTDOWN_READY") + " " + go, ""),
                                                        {GO, 3, "3 2 1 " + go, "GEN_Countdown GEN_Countdown GEN_Countdown GEN_GO "}}) {
        large->ShowCountdownWithSeconds(seconds, style);
        const Ref<Transform> word = FindRecursive(large->transform(), "Word");
        std::string seen, heard;
        for (int frame = 0; frame < 300; ++frame) {
            heard += hearing.For(1 / 60.);
            if (const std::string now = word->object->Get<Label>()->Text() + " "; word->object->IsActive() && !seen.ends_with(now))
                seen += now;
        }
        EXPECT_EQ(seen, words);
        EXPECT_EQ(heard, sounds);
        EXPECT_FALSE(word->object->IsActive());
    }
}

TEST_F(TelevisionTest, MessagePlaysSoundWhenVisibleAndBlursBackground)
{
    first = blurringCamera + first;
    Instantiate(Resources::Load<SceneObject>("persistent/Sound"))->SurviveScenes();
    Begin();
    Hearing hearing(*this, "GEN_GO");
    const auto effects = Camera::Main()->object->Get<CameraEffectsController>();
    UIServerMessageWidget::ShowHintEvent event;
    event.m_setup = Shared<HintSetup>::Make();
    event.m_setup->titleText = "Hop";
    event.m_setup->hintText = "One\\nTwo";
    event.m_setup->playSound = true;
    event.m_setup->soundId = AudioList::Sounds::GEN_GO;
    BREvents::Raise(event);
    EXPECT_TRUE(effects->BlurEnabled());
    EXPECT_EQ(TextOf(*FindRecursive(interface->MessageWidget()->transform(), "Below title")->object, "Text"), "One\nTwo");
    EXPECT_EQ(hearing.For(.2), "") << "the message is not visible yet";
    EXPECT_EQ(hearing.For(.5), "GEN_GO ");

    BREvents::Raise(UIServerMessageWidget::HideHintEvent());
    EXPECT_FALSE(effects->BlurEnabled());
    effects->SetBlurEnabled(true); // as the results do
    BREvents::Raise(UIServerMessageWidget::HideHintEvent());
    EXPECT_TRUE(effects->BlurEnabled()) << "the message must end only its own blur";
    RunSeconds(1);
    BREvents::Raise(event);
    Run(5);
    BREvents::Raise(UIServerMessageWidget::HideHintEvent()); // before it is visible
    event.m_setup = Shared<HintSetup>::Make();
    event.m_setup->hintText = "One\\nTwo";
    event.m_setup->blurEnabled = false;
    BREvents::Raise(event);
    EXPECT_FALSE(effects->BlurEnabled());
    EXPECT_EQ(TextOf(*FindRecursive(interface->MessageWidget()->transform(), "Alone")->object, "Text"), "One\\nTwo");

    event.m_setup->titleText = "Hop";
    event.m_setup->hintText = "";
    BREvents::Raise(event);
    for (const char* text : {"Alone", "Below title"})
        EXPECT_FALSE(FindRecursive(interface->MessageWidget()->transform(), text)->object->IsActive())
            << "a message with only a title must hide the other texts";
    EXPECT_EQ(hearing.For(2), "") << "only messages with playSound have a sound";
}

TEST_F(TelevisionTest, TeamPanelsShowPlayerColorsAndScoreAfterMatchup)
{
    Join("c");
    Begin("Pong", "ServerTeamPlayerManager");
    const Ref<UIServerScoreTable> table = interface->ScoreTableWidget();
    ASSERT_EQ(table->AvatarWidgets().size(), 3u);
    // The panel of a team with one player has the same colour in both halves.
    for (const char* side : {"Left", "Right"}) {
        const Ref<Transform> team = FindRecursive(table->transform(), side);
        const auto faces = team->object->AllInChildren<PlayerAvatarWidget>();
        ASSERT_FALSE(faces.empty());
        const auto color = [&](const char* half) { return FindRecursive(*team, half)->object->Get<Image>()->color; };
        EXPECT_EQ(color("First half"), faces.front()->Player()->Avatar()->UIColor());
        EXPECT_EQ(color("Second half"), faces.back()->Player()->Avatar()->UIColor());
    }
    const auto isSeen = [&] { return Widgets::IsVisible("Left/Score") && Widgets::IsVisible("Right/Score"); };
    EXPECT_FALSE(isSeen());
    table.As<UIServerScoreTeamTable>()->AnimateTeamMatchup();
    EXPECT_TRUE(isSeen());
    table.As<UIServerScoreTeamTable>()->Hide();
    RunSeconds(.5);
    EXPECT_FALSE(isSeen());
}
