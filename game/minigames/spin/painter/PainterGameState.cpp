#include "PainterGameState.h"
#include "engine/animation/Tween.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/foundation/Extensions.h"
#include "game/framework/computer/BaseAI.h"
#include "game/level/triggers/GameActions.h"
#include "PainterBucket.h"
#include "PainterPlayer.h"

REGISTER(PainterGameState)

void PainterGameState::OnCreate()
{
    InLevel::OnCreate();
    for (const Ref<SceneObject>& wall : m_Walls)
        wall->SetActive(false);
}

// Beginning: everybody sits in a bucket and jumps out of it

Routine PainterGameState::OnEnterIntroToGameCR(FSMState* fromState)
{
    co_await GameStateBase::OnEnterIntroToGameCR(fromState);
    m_PainterBuckets = PainterSceneContext->object->AllInChildren<PainterBucket>();
    std::vector<Color> colors;
    for (const Ref<ServerPlayer>& player : m_PlayerManager->Players())
        colors.push_back(player->avatarInfo->PaintColor());
    for (const Ref<PaintReceiver>& ground : m_PaintingGrounds)
        ground->object->Get<PaintingSystem::paintCoverage>()->m_Color = colors;
    SeatPlayers();
    co_await Seconds(m_BucketTurnDelay);
    co_await LetPlayersOutCR();
    co_await CheckForRididiGroundedAndSetDizzy();
    TurnPlayersToMiddle();
}

void PainterGameState::SeatPlayers()
{
    for (const Ref<ServerPlayer>& player : m_PlayerManager->Players()) {
        const Vector3 place = player->transform().Position();
        const auto nearest = std::ranges::min_element(
            m_IntroBuckets, {}, [&](const Ref<IntroBucket>& bucket) { return glm::distance(bucket->transform().Position(), place); });
        if (nearest == m_IntroBuckets.end())
            return;
        m_PlayerBuckets[*nearest] = player;
        (*nearest)->SetOwner(player->playerData);
    }
}

Routine PainterGameState::LetPlayersOutCR()
{
    std::vector<Ref<IntroBucket>> buckets = m_IntroBuckets;
    Shuffle(buckets);
    for (const Ref<IntroBucket>& bucket : buckets) {
        co_await Seconds(Random::game.Range(.1f, .3f));
        bucket->LetOut();
        if (const auto seat = m_PlayerBuckets.find(bucket); seat != m_PlayerBuckets.end()) {
            seat->second->SetAnimationTrigger("Jumping");
            seat->second->SetPropVisibleByType(EAvatarPropType::HEAD, true);
        }
    }
    co_await Seconds(1.2f);
}

Routine PainterGameState::CheckForRididiGroundedAndSetDizzy()
{
    std::vector<Ref<ServerPlayer>> inTheAir = m_PlayerManager->Players();
    while (!inTheAir.empty()) {
        std::erase_if(inTheAir, [](const Ref<ServerPlayer>& player) {
            const bool lands = player->Puppet->HasLandingGroundHeight();
            if (lands)
                player->SetAnimationTrigger("Landing");
            return lands;
        });
        co_await NextFrame();
    }
}

// Turns each ape to shortly before the direction of the bucket in the middle. When play begins, it spins on from there, so it faces the
// bucket when its player is ready to press, whatever corner it starts in.
void PainterGameState::TurnPlayersToMiddle()
{
    constexpr float before = 80, takes = .4f; // degrees, seconds
    const Vector3 middle = PainterSceneContext->transform().Position();
    for (const Ref<ServerPlayer>& player : m_PlayerManager->Players()) {
        const Vector3 place = player->transform().Position();
        TurnTowards(player->transform(), place + Euler(0, -before, 0) * (middle - place), takes);
    }
}

Routine PainterGameState::IntroSequenceCR()
{
    co_await GameStateBase::IntroSequenceCR();
    co_await NextFrame();
    const std::vector<std::string>& withoutHat = PainterSceneContext->PainterRules()->IntroAnimsTurnOffHeadGear;
    for (const Ref<ServerPlayer>& player : m_PlayerManager->Players())
        if (std::ranges::find(withoutHat, player->GetCurrentAnimatorStateInfo(0).clip) != withoutHat.end())
            player->SetPropVisibleByType(EAvatarPropType::HEAD, false);
}

Routine PainterGameState::SwitchPlayerToDizzy(Ref<PainterPlayer> player, float delay)
{
    co_await Seconds(delay);
    player->ChangeState(PainterPlayer::EPainterPlayerState::DIZZY);
}

// Play

Routine PainterGameState::OnEnterGameplayStateCR(FSMState* fromState)
{
    co_await GameStateBase::OnEnterGameplayStateCR(fromState);
    m_Duration = m_GameTimeLeft;
    for (const Ref<SceneObject>& wall : m_Walls)
        wall->SetActive(true);
    m_PlayerManager->ForEach<PainterPlayer>([this](PainterPlayer& player) {
        player.StartPainting(true);
        player.ShowArrowIndicator(true, true);
        player.InitPointsUpdate();
        player.BucketPickedUp.Add(this, &PainterGameState::OnPainterBucketPickedUp);
    });
}

void PainterGameState::OnUpdateGameplayState()
{
    constexpr int framesBetweenCounts = 5;
    if (Time::frame % framesBetweenCounts == 0)
        ComputeCoverage();
    ShowLeader();
    ShineForLeader();
    EmptyBuckets(1 - m_GameTimeLeft / m_Duration);
}

void PainterGameState::EmptyBuckets(float progress)
{
    const PainterRules& rules = *PainterSceneContext->PainterRules();
    std::erase(m_PainterBuckets, nullptr); // the level may have destroyed some
    for (const Ref<PainterBucket>& bucket : m_PainterBuckets) {
        bucket->SetPaintSplashAmountRateOverDistance(Lerp(rules.PaintAmountOnStart, rules.PaintAmountOnTheEnd, progress));
        bucket->SetFullness(Lerp(1.f, rules.PaintBucketSizeAtTheEnd, progress));
    }
}

// After the first pickup, AI players no longer consider the upper floor only.
void PainterGameState::OnPainterBucketPickedUp(PainterPlayer&)
{
    if (secondFloor)
        for (const Ref<AILevelAction>& action : secondFloor->GetAll<AILevelAction>())
            action->SetAlsoLowerLevelInteraction(true);
    m_PlayerManager->ForEach<PainterPlayer>([this](PainterPlayer& player) {
        player.BucketPickedUp.Remove(this, &PainterGameState::OnPainterBucketPickedUp);
        if (player.AI)
            player.AI->CanSeeLowerAILevel = true;
    });
}

// Points

void PainterGameState::ComputeCoverage()
{
    PaintCoverage coverage{}, points{};
    for (const Ref<PaintReceiver>& ground : m_PaintingGrounds) {
        const auto counted = ground->object->Get<PaintingSystem::paintCoverage>()->ComputeCoverage();
        for (size_t i = 0; i < coverage.size(); ++i)
            coverage[i] += counted.pixels[i];
    }
    const int32_t pixelsForPoint = std::max(1, PainterSceneContext->PainterRules()->PixelsForPoint);
    for (size_t i = 0; i < points.size(); ++i)
        points[i] = coverage[i] / pixelsForPoint;
    RaisePointsChanged(points);
    if (std::exchange(m_LastPaintCoverage, coverage) != coverage || coverage == PaintCoverage{})
        BREvents::Raise(PaintCoverageChangedEvent{{}, coverage});
}

void PainterGameState::RaisePointsChanged(const PaintCoverage& points)
{
    const PaintCoverage before = std::exchange(m_LastCoveragePoints, points);
    if (points == before)
        return;
    const std::vector<Ref<ServerPlayer>>& players = m_PlayerManager->Players();
    for (size_t i = 0; i < std::min(players.size(), points.size()); ++i)
        if (points[i] != before[i])
            BREvents::Raise(OnPlayerPointsChangedEvent{{}, players[i]->Guid(), points[i]});
}

// Compares the displayed scores, because the counted paint is a little ahead of them.
void PainterGameState::ShowLeader()
{
    const auto score = [](const Ref<ServerPlayer>& player) { return player->playerData->PointsCount(); };
    const std::vector<Ref<ServerPlayer>>& players = m_PlayerManager->Players();
    int32_t most = 1; // a player without points cannot lead
    for (const Ref<ServerPlayer>& player : players)
        most = std::max(most, score(player));
    const bool isAlone = std::ranges::count(players, most, score) == 1;
    m_Leader = nullptr;
    m_PlayerManager->ForEach<PainterPlayer>([&](PainterPlayer& player) {
        player.ShowLeads(isAlone && player.playerData->PointsCount() == most);
        if (player.Leads())
            m_Leader = player;
    });
}

// Brightens the leader's paint, so that everybody sees whose colour to paint over.
void PainterGameState::ShineForLeader()
{
    constexpr float fades = .25f; // seconds
    const bool isRight = m_ShinesFor == m_Leader;
    m_Shine = Clamp01(m_Shine + Time::delta / (isRight ? fades : -fades));
    if (!isRight && m_Shine == 0)
        m_ShinesFor = m_Leader;
    const Color color = m_ShinesFor ? m_ShinesFor->avatarInfo->PaintColor().WithAlpha(m_Shine) : Color(0, 0, 0, 0);
    for (const Ref<PaintReceiver>& ground : m_PaintingGrounds)
        ground->ShowBrightly(color);
}

// Only paint that is on the floor at this moment counts, not paint that still drips onto it.
void PainterGameState::OnGameTimerFinished()
{
    for (const Ref<PaintReceiver>& ground : m_PaintingGrounds)
        ground->SetEnabled(false);
    for (int i = 0; i <= PaintingSystem::paintCoverage::Delay; ++i)
        ComputeCoverage();
    m_PlayerManager->ForEach<PainterPlayer>([](PainterPlayer& player) { player.FinalizePoints(); });
    ShowLeader();
    m_PlayerManager->ForEach<PainterPlayer>([](PainterPlayer& player) {
        player.StartPainting(false);
        player.ChangeState(RotateMovePlayer::ERotatePlayerState::IDLE);
        player.ShowFeelings(player.Leads() ? "Score" : "Scratch");
    });
    GameStateBase::OnGameTimerFinished(); // from now on nobody scores
}
