#include "engine/audio/Audio.h"
#include "game/audio/AudioClipPlayer.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/minigames/launch/long/LongCameraController.h"
#include "game/minigames/launch/long/LongPlayer.h"
#include "game/minigames/launch/long/LongPlayerManager.h"
#include "game/minigames/launch/long/LongTrack.h"
#include "tests/game/framework/PlayersTest.h"

// The real track, with phones or AI players.
struct LongTest : PlayersTest {
    Ref<LongPlayerManager> apes;

    LongTest() { EnabledGames::ReloadInstance(); } // the real rules
    LongRules& Rules() { return *EnabledGames::Instance()->GetMinigame("Long").gameRules.As<LongRules>(); }

    int Rounds() { return Rules().WinningConditions.front().RoundCount; }
    int PointsOfARound()
    {
        int sum = 0;
        for (const int points : Rules().PointsPerPositionInDistance)
            sum += points;
        return sum;
    }

    void Begin(bool areAI)
    {
        Random::Seed(1);
        JoinAll("abcd", areAI);
        Open("Long", ETheme::WIZARD);
        apes = Find<LongPlayerManager>();
        errors.clear();
    }
    LongPlayer& Ape(const std::string& guid) { return *apes->GetPlayerFromGuid<LongPlayer>(guid); }
    int Points(const std::string& guid) { return manager->GetPlayerData(guid, true)->PointsCount(); }
    bool WaitFor(const std::function<bool()>& happens, double longest)
    {
        for (const double until = now + longest; now < until; Run())
            if (happens())
                return true;
        return false;
    }
    float VerticalSpeed(const std::string& guid) // metres per second, of the whole ape, because its limbs swing
    {
        float momentum = 0, mass = 0;
        for (const Muscle& muscle : Ape(guid).Puppet->Rig()->muscles) {
            momentum += muscle.body->Velocity().y * muscle.body->mass;
            mass += muscle.body->mass;
        }
        return momentum / mass;
    }
    void Hold(const std::string& guid, double seconds)
    {
        Press(guid);
        RunSeconds(seconds);
        Release(guid);
    }
};

TEST_F(LongTest, AllRoundsEndWithoutAnyPress)
{
    Begin(false);
    const auto state = Find<GameStateBase>();
    EXPECT_TRUE(WaitFor([&] { return state->IsInState(GameStateBase::GAME_RESULT); }, 200));
    EXPECT_EQ(state->CurrentRound(), Rounds());
    int points = 0;
    for (const char* guid : {"a", "b", "c", "d"})
        points += Points(guid);
    EXPECT_GE(points, Rounds() * PointsOfARound()) << "each player must fly in each round, and score for their place";
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
}

TEST_F(LongTest, AllPlayersFlyInEachRoundWhenShotInTurn)
{
    Rules().ShootAllPlayersOnSameTime = false; // shared, so it is restored later
    Begin(true);
    const auto state = Find<GameStateBase>();
    EXPECT_TRUE(WaitFor([&] { return state->IsInState(GameStateBase::GAME_RESULT); }, 400));
    int points = 0;
    for (const char* guid : {"a", "b", "c", "d"})
        points += Points(guid);
    EXPECT_GE(points, Rounds() * PointsOfARound());
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
    Rules().ShootAllPlayersOnSameTime = true;
}

TEST_F(LongTest, IntroCameraFinishesAfterAboutThreeSeconds)
{
    static double over;
    over = 0;
    BREvents::AddListener<StartCameraAnimFinished>([](const auto&) { over = Time::game; });
    Begin(false);
    const double from = Time::game;
    Find<LongCameraController>()->StartIntroCamera();
    EXPECT_TRUE(WaitFor([] { return over > 0; }, 10));
    EXPECT_NEAR(over - from, 3.3, .1);
}

// The apes fly one after the other, over ground that rises and falls.
TEST_F(LongTest, CameraFollowsGroundBelowFlyingPlayer)
{
    Rules().ShootAllPlayersOnSameTime = false; // shared, so it is restored later
    Write("scenes/Long_wizard_server", R"(from: Long_server
/Long:
  +/Hills: { /A: { at: -30 0 0 }, /B: { at: 0 -6 0 }, /C: { at: 20 4 0 } }
  /Common: { /Director: { LongCameraController: { m_CameraPath: /Hills } } })");
    Begin(true);
    const auto flies = [](const Ref<ServerPlayer>& ape) { return ape->IsInState(LongPlayer::IN_AIR) && !ape.As<LongPlayer>()->Landed(); };
    const auto ground = [] { // the position that the camera uses
        for (const SceneObject* root : SceneRoots())
            if (root->name == "Above ground")
                return root->transform().Position() - Up * 10.f;
        return Vector3(Infinity);
    };
    for (const float x : {-15.f, 10.f, 40.f}) {
        ASSERT_TRUE(WaitFor([&] { return std::ranges::any_of(apes->Players(), flies); }, 30));
        LongPlayer& ape = *std::ranges::find_if(apes->Players(), flies)->As<LongPlayer>();
        ape.Puppet->TeleportTo({x, 12, 0}, {.VelocityHandling = TeleportParams::EVelocityHandling::ResetVelocities});
        RunSeconds(.1);
        const float height = x < 0 ? -(x + 30) / 5 : std::min(x / 2 - 6, 4.f); // height of the hills at this position
        EXPECT_LT(glm::distance(ground(), Vector3(std::min(x, 20.f), height, 0)), 8) << x;
        ASSERT_TRUE(WaitFor([&] { return ape.Landed(); }, 30));
    }
    Rules().ShootAllPlayersOnSameTime = true;
}

TEST_F(LongTest, PlayersSwapCannonsInSecondRound)
{
    Begin(false);
    std::map<std::string, Vector3> places;
    for (int round = 1; round <= 2; ++round) {
        ASSERT_TRUE(WaitFor([&] { return Ape("a").IsInState(LongPlayer::SHOOTING_DIRECTION); }, 40));
        for (const char* guid : {"a", "b", "c", "d"}) {
            RunSeconds(.1);
            const Vector3 place = Ape(guid).Puppet->Pelvis()->Position();
            if (round == 1)
                places[guid] = place;
            const auto had = std::ranges::find_if(places, [&](const auto& one) { return glm::distance(one.second, place) < .3f; });
            ASSERT_NE(had, places.end()) << guid << " in round " << round;
            EXPECT_EQ(had->first == guid, round == 1) << guid << " in round " << round;
            EXPECT_FALSE(apes->IsSomePlayerInAir()) << "before " << guid << " in round " << round;
            Hold(guid, .3);
            if (guid != std::string("d"))
                EXPECT_EQ(Phone(guid).UIState.Value(), EnumValue(UIClientStates::WAIT_FOR_OTHER_PLAYERS)) << guid << " in round " << round;
        }
        for (const char* guid : {"a", "b", "c", "d"})
            EXPECT_TRUE(Ape(guid).IsInState(LongPlayer::IN_AIR)) << guid << " in round " << round;
    }
}

TEST_F(LongTest, HoldPromptIsShownOnlyWhileAiming)
{
    Begin(false);
    const auto aims = [this] { return Ape("b").IsInState(LongPlayer::SHOOTING_DIRECTION) && Ape("b").stateTime() > .1; };
    ASSERT_TRUE(WaitFor(aims, 10));
    EXPECT_TRUE(HasSign(Ape("a")));
    Hold("a", .05);
    RunSeconds(.1);
    EXPECT_TRUE(HasSign(Ape("a"))) << "a tap must not hide the hold prompt";
    bool isTold = false;
    const auto haveLanded = [&] {
        for (const Ref<LongPlayer>& ape : apes->GetPlayersByDistance())
            isTold |= ape->IsInState(LongPlayer::IN_AIR) && ape->stateTime() > .1 && HasSign(*ape);
        return std::ranges::all_of(apes->GetPlayersByDistance(), &LongPlayer::Landed);
    };
    ASSERT_TRUE(WaitFor(haveLanded, 40));
    EXPECT_FALSE(isTold);
    ASSERT_TRUE(WaitFor(aims, 10));
    EXPECT_TRUE(HasSign(Ape("b"))) << "player b has never pressed";
}

TEST_F(LongTest, AimingPlayerLeansAlongArrowAndFacesCamera)
{
    Begin(false);
    ASSERT_TRUE(WaitFor([&] { return Ape("a").IsInState(LongPlayer::SHOOTING_DIRECTION); }, 10));
    RunSeconds(.3);
    for (int look = 0; look < 10; ++look) { // while the arrows swing to and fro
        RunSeconds(.1);
        for (const char* guid : {"a", "b", "c", "d"}) {
            const LongPlayer& ape = Ape(guid);
            const Vector3 neck = ape.Puppet->GetBoneTransform(AvatarSkeletonInfo::SkeletonBones::HEAD)->transform().Position();
            EXPECT_GT(glm::dot(Normalize(neck - ape.AvatarView->Hip()), ape.DirectionTrail()->Up()), .95f) << guid;
            EXPECT_GT(ape.AvatarView->ShowsFaceTo(Camera::Main()->transform().Position()), .8f) << guid;
        }
    }
}

TEST_F(LongTest, PlayerWhoFallsShortStaysInViewWhileOthersFly)
{
    Begin(false);
    ASSERT_TRUE(WaitFor([&] { return Ape("a").IsInState(LongPlayer::SHOOTING_DIRECTION); }, 40));
    for (const char* guid : {"a", "b", "c", "d"})
        Hold(guid, guid == std::string("a") ? .05 : .8);
    float left = 1, right = 0; // outermost edges of all landed apes, as parts of the image's width
    const auto haveLanded = [&] {
        for (const Ref<LongPlayer>& ape : apes->GetPlayersByDistance())
            if (const auto body = ape->Landed() ? ape->AvatarView->BodyInPicture() : std::nullopt) {
                left = std::min(left, body->x);
                right = std::max(right, body->x + body->width);
            }
        return std::ranges::all_of(apes->GetPlayersByDistance(), &LongPlayer::Landed);
    };
    ASSERT_TRUE(WaitFor(haveLanded, 40));
    EXPECT_GT(left, 0);
    EXPECT_LT(right, 1);
}

TEST_F(LongTest, OnlyHumanShotsLimitOthersAimingTime)
{
    Begin(false);
    for (const bool isAI : {true, false}) {
        ASSERT_TRUE(WaitFor([&] { return Ape("a").IsInState(LongPlayer::SHOOTING_DIRECTION); }, 40));
        manager->GetPlayerData("b")->IsAI = isAI;
        Hold("b", .3);
        RunSeconds(7);
        EXPECT_EQ(Ape("a").IsInState(LongPlayer::SHOOTING_DIRECTION), isAI);
    }
}

TEST_F(LongTest, NextRoundBeginsSoonAfterLastLanding)
{
    Begin(true);
    const auto haveLanded = [&] { return std::ranges::all_of(apes->GetPlayersByDistance(), &LongPlayer::Landed); };
    ASSERT_TRUE(WaitFor(haveLanded, 40));
    const double landed = now;
    ASSERT_TRUE(WaitFor([&] { return Ape("a").IsInState(LongPlayer::SHOOTING_DIRECTION); }, 10));
    EXPECT_LT(now - landed, 3.3);
}

TEST_F(LongTest, AnnouncerExplainsGameOnceAndCallsWholeRankingAtEnd)
{
    Audio::Open(Audio::Output::Clock);
    Instantiate(Resources::Load<SceneObject>("persistent/Sound"))->SurviveScenes();
    std::string said;
    const Callback<void(const OnAudioBeganPlaying&)> listener = [&](const OnAudioBeganPlaying& event) {
        const std::string sound = event.ClipName.substr(0, event.ClipName.find('-')); // without its variant
        if (sound.starts_with("LONG_HYPE") || sound.starts_with("LONG_INS"))
            said += sound.substr(sound.rfind('_') + 1) + " ";
    };
    BREvents::AddListener<OnAudioBeganPlaying>(listener);
    Begin(true);
    EXPECT_TRUE(WaitFor([state = Find<GameStateBase>()] { return state->IsInState(GameStateBase::GAME_RESULT); }, 200));
    const std::string explanation = "RECAP ", first = "FIRST ";
    const size_t explained = said.find(explanation);
    ASSERT_LE(explained, first.size()) << said << "- he must explain the game before or just after he calls the first round's winner";
    EXPECT_EQ(said.erase(explained, explanation.size()), "FIRST FIRST FIRST FIRST SECOND THIRD FORTH ");
    BREvents::RemoveListener<OnAudioBeganPlaying>(listener);
}

TEST_F(LongTest, RankingAnnouncementInterruptsExplanation)
{
    Audio::Open(Audio::Output::Clock);
    Instantiate(Resources::Load<SceneObject>("persistent/Sound"))->SurviveScenes();
    Begin(true);
    ASSERT_TRUE(WaitFor([] { return IsHeard("LONG_INS_RECAP"); }, 30));
    AudioHelper::PlayAudio(AudioList::Sounds::LONG_HYPE_BOB_FIRST);
    EXPECT_FALSE(IsHeard("LONG_INS_RECAP"));
}

TEST_F(LongTest, PointsFollowRankingByDistance)
{
    Begin(true);
    ASSERT_TRUE(WaitFor([&] { return std::ranges::all_of(apes->GetPlayersByDistance(), &LongPlayer::Landed); }, 40));
    std::vector<std::pair<Ref<LongPlayer>, int>> had; // points before the ranking, from bananas collected on the way
    for (const Ref<LongPlayer>& ape : apes->GetPlayersByDistance())
        had.emplace_back(ape, ape->playerData->PointsCount());
    ASSERT_TRUE(WaitFor([&] { return Ape("a").IsInState(LongPlayer::SHOOTING_DIRECTION); }, 10));
    std::vector<int32_t> gained;
    for (const auto& [ape, points] : had)
        gained.push_back(ape->playerData->PointsCount() - points);
    EXPECT_EQ(gained, Rules().PointsPerPositionInDistance);
}

TEST_F(LongTest, FlownDistancesReplaceMetreSignsAfterLanding)
{
    Begin(true);
    ASSERT_TRUE(WaitFor([&] { return std::ranges::all_of(apes->GetPlayersByDistance(), &LongPlayer::Landed); }, 40));
    RunSeconds(1.3);
    for (const Ref<LongPlayer>& ape : apes->GetPlayersByDistance()) {
        const std::string metres = Format("{0:F1} m", ape->GetDistanceInLevel());
        EXPECT_TRUE(std::ranges::any_of(FindAll<PlainLabel>(), [&](const Ref<PlainLabel>& label) { return label->Text() == metres; }))
            << metres;
    }
    const Ref<SceneObject> boards = Find<LongServerSceneContext>()->transform().Find("Metres")->object;
    EXPECT_FALSE(boards->IsActive()) << "the metre signs would stand beside the farthest player";
    ASSERT_TRUE(WaitFor([&] { return Ape("a").IsInState(LongPlayer::SHOOTING_DIRECTION); }, 10));
    EXPECT_TRUE(boards->IsActive());
}

TEST_F(LongTest, WardrobeTeleportsPlayerDirectlyAfterLaunch)
{
    Begin(false);
    ASSERT_TRUE(WaitFor([&] { return Ape("a").IsInState(LongPlayer::SHOOTING_DIRECTION); }, 10));
    for (const char* guid : {"a", "b", "c", "d"})
        Hold(guid, .3);
    RunSeconds(.1);
    const Vector3 before = Find<LongServerSceneContext>()->transform().Find("Metres/Far/First")->Position() + Vector3(-2, 1, 0);
    Ape("a").Puppet->TeleportTo(before,
                                {.VelocityHandling = TeleportParams::EVelocityHandling::ResetVelocities, .AddedVelocity = {15, 0, 0}});
    RunSeconds(.3);
    EXPECT_GT(Ape("a").Puppet->Pelvis()->Position().x, before.x + 10);
}

TEST_F(LongTest, PlayerKnockedOverWhileGettingUpStillLands)
{
    Begin(false);
    ASSERT_TRUE(WaitFor([&] { return Ape("a").IsInState(LongPlayer::SHOOTING_DIRECTION); }, 10));
    for (const char* guid : {"a", "b", "c", "d"})
        Hold(guid, .3);
    ASSERT_TRUE(WaitFor([&] { return Ape("a").Puppet->IsInState(EBasePuppetState::Landing); }, 15));
    Ape("a").Puppet.As<GolfShootingPuppetBehaviour>()->ShootCharacter(Up * 40.f, true);
    RunSeconds(.1);
    EXPECT_FALSE(Ape("a").Landed());
    EXPECT_TRUE(WaitFor([&] { return Ape("a").Landed(); }, 10));
}

TEST_F(LongTest, OnlyFullMeterAddsForceBonus)
{
    Begin(false);
    ASSERT_TRUE(WaitFor([&] { return Ape("a").IsInState(LongPlayer::SHOOTING_DIRECTION); }, 10));
    const GolfShootingRules& rules = Rules();
    Press("a");
    Run();
    EXPECT_NEAR(Ape("a").ShootingForce(), rules.ShootingForce.Min, 3);
    RunSeconds(rules.MaxPowerPressDuration * .5);
    EXPECT_NEAR(Ape("a").ShootingForce(), rules.ShootingForce.Lerp(.5f), 5);
    RunSeconds(rules.MaxPowerPressDuration * .5);
    EXPECT_FLOAT_EQ(Ape("a").ShootingForce(), rules.ShootingForce.Max + rules.FullMeterForceBonus);
}

TEST_F(LongTest, AIPlayersUsuallyFillTheirMeter)
{
    Begin(true);
    const float strongest = Rules().ShootingForce.Max / 10; // metres per second, without the bonus of a full meter
    const auto flies = [&](const char* guid) { return Ape(guid).IsInState(LongPlayer::IN_AIR); };
    int full = 0;
    for (int round = 1; round <= 3; ++round) {
        ASSERT_TRUE(WaitFor([&] { return Ape("a").IsInState(LongPlayer::SHOOTING_DIRECTION); }, 40)) << round;
        ASSERT_TRUE(WaitFor([&] { return flies("a"); }, 10)) << round;
        RunSeconds(.05);
        for (const char* guid : {"a", "b", "c", "d"})
            full += glm::length(Ape(guid).Puppet->Pelvis()->Velocity()) > strongest + .5f;
    }
    EXPECT_GE(full, 10) << "full meters in 12 shots";
}

TEST_F(LongTest, AirPushesAreLimitedAndGrowWeaker)
{
    GolfShootingRules& rules = Rules(); // shared, so they are restored later
    const auto was = std::tuple(rules.ImpulseForce, rules.FirstImpulseDelay, rules.ImpulseDelay);
    std::tie(rules.ImpulseForce, rules.FirstImpulseDelay, rules.ImpulseDelay) = std::tuple(60.f, .25f, .5f);
    Begin(false);
    ASSERT_TRUE(WaitFor([&] { return Ape("a").IsInState(LongPlayer::SHOOTING_DIRECTION); }, 10));
    ASSERT_TRUE(WaitFor([&] { return Ape("a").DirectionTrail()->Up().x < .5f; }, 2)) << "otherwise the player hits the steps";
    for (const char* guid : {"a", "b", "c", "d"})
        Hold(guid, .75);
    ASSERT_TRUE(WaitFor([&] { return Ape("a").IsInState(LongPlayer::IN_AIR); }, 1));

    struct Try {
        float after, kicks; // seconds since the previous press, and expected upward speed in m/s
    };
    for (const Try& one : {Try{.2f, 0}, Try{.1f, 6}, Try{.3f, 0}, Try{.3f, 3}, Try{.3f, 0}}) {
        RunSeconds(one.after);
        const float before = VerticalSpeed("a");
        Press("a");
        Run(2);
        const float fromRest = VerticalSpeed("a") - (one.kicks > 0 ? std::max(before, 0.f) : before);
        EXPECT_NEAR(fromRest, one.kicks, 1.2f) << "at " << Ape("a").stateTime() << " s";
        Release("a");
    }
    std::tie(rules.ImpulseForce, rules.FirstImpulseDelay, rules.ImpulseDelay) = was;
}

TEST_F(LongTest, BothDachshundsStayInView)
{
    Begin(true);
    const auto state = Find<GameStateBase>();
    const auto isSeen = [](const Ref<LongDachshund>& dog) {
        const Vector3 head = Camera::Main()->WorldToViewport(dog->transform().Find("Front/Head")->Position());
        return head.x > .05f && head.x < .95f && head.y < .85f;
    };
    EXPECT_EQ(FindAll<LongDachshund>().size(), 2u);
    int frames = 0, seen = 0;
    WaitFor(
        [&] {
            if (state->IsInState(GameStateBase::GAMEPLAY)) {
                ++frames;
                seen += std::ranges::all_of(FindAll<LongDachshund>(), isSeen);
            }
            return state->CurrentRound() == 3;
        },
        60);
    EXPECT_GT(frames, 0);
    EXPECT_GT(seen, frames * .9) << "of " << frames;
}

TEST_F(LongTest, FacesOfFlyingPlayersAreShownWholeAndLarge)
{
    Begin(true);
    const auto state = Find<GameStateBase>();
    int seen = 0, whole = 0, large = 0;
    WaitFor(
        [&] {
            for (const Ref<LongPlayer>& ape : apes->GetPlayersByDistance()) {
                const std::optional<Rect> face = ape->AvatarView->FaceInPicture();
                if (!ape->IsInState(LongPlayer::IN_AIR) || ape->stateTime() < 1 || !face || face->x + face->width < 0 || face->x > 1)
                    continue;
                ++seen;
                whole += face->x > 0 && face->x + face->width < 1;
                large += face->height > .06f;
            }
            return state->CurrentRound() == 3;
        },
        60);
    EXPECT_GT(seen, 0);
    EXPECT_GT(whole, seen * .9) << "of " << seen;
    EXPECT_GT(large, seen * .9) << "of " << seen;
}
