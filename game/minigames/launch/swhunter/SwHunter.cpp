#include "SwHunter.h"
#include "engine/data/Resources.h"
#include "game/audio/AudioHelper.h"
#include "game/board/BoardGameManager.h"
#include "game/fx/ParticleHelper.h"
#include "game/session/FlowManager.h"

REGISTER(SwHunterRules)
REGISTER(SwHunterServerSceneContext)
REGISTER(SwHunterGameState)
REGISTER(SwHunterPlayer)
REGISTER(SwHunterAI)
REGISTER(SwHunterCameraController)

// The game

Routine SwHunterGameState::OnEnterIntroToGameCR(FSMState* from)
{
    const SwHunterRules& rules = *swHunterSceneContext->SwHunterRules();
    m_PlayerManager->ForEach([&](ServerPlayer& player) { player.playerData->SetPointsCount(rules.InitialPoints); });
    for (int i = 0; i < rules.BeehiveCount; ++i)
        SpawnAndAttachBeehive();
    co_await InLevel::OnEnterIntroToGameCR(from);
}

// Chooses the leader among the players without a beehive, because the leader has something to lose.
Ref<ServerPlayer> SwHunterGameState::ChooseHolder() const
{
    if (FlowManager::Instance()->IsInBoardGameMode())
        for (const std::string& guid : BoardGameManager::Instance()->GetPlayersOrderOnBoard(true))
            if (const Ref<ServerPlayer> player = m_PlayerManager->GetPlayerFromGuid(guid); player && !player->HasAnyItem())
                return player;
    std::vector<Ref<ServerPlayer>> free = m_PlayerManager->Players();
    std::erase_if(free, [](const Ref<ServerPlayer>& player) { return player->HasAnyItem(); });
    int32_t most = 0;
    for (const Ref<ServerPlayer>& player : free)
        most = std::max(most, player->playerData->StarsCount());
    std::erase_if(free, [&](const Ref<ServerPlayer>& player) { return player->playerData->StarsCount() < most; });
    return free.empty() ? nullptr : free[Random::game.Range(0, static_cast<int>(free.size()))];
}

void SwHunterGameState::SpawnAndAttachBeehive()
{
    const Ref<ServerPlayer> holder = ChooseHolder();
    if (!holder)
        return;
    m_ObjectiveItem = Instantiate(m_BeehivePrefab, swHunterSceneContext->transform())->Get<AttachableItem>();
    m_ObjectiveItem->SetType(AttachableItem::AttachableType::NonPlayerCollider);
    m_ObjectiveItem->AttachToPlayer(holder, true);
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_BEEHIVE_INTRO);
}

Routine SwHunterGameState::OnEnterGameplayStateCR(FSMState* from)
{
    co_await InLevel::OnEnterGameplayStateCR(from);
    m_PlayerManager->ForEach<SwHunterPlayer>([](SwHunterPlayer& player) { player.StartGameplay(); });
}

void SwHunterGameState::OnUpdateGameplayState()
{
    const float forPoint = swHunterSceneContext->SwHunterRules()->timeForScoring;
    m_ScoringTimer += Time::delta;
    if (m_ScoringTimer <= forPoint)
        return;
    m_ScoringTimer -= forPoint;
    m_PlayerManager->ForEach([](ServerPlayer& player) {
        if (!player.HasTypeOfItem(ItemType::StickyScorePerTime))
            return;
        if (player.Score(SwingPlayer::EScoreType::BANANA, player.MovableRoot()->object, -1))
            AudioHelper::PlayAudio(Sounds::SWHUNTER_STING);
    });
}

Routine SwHunterGameState::OnEnterResultGameCR(FSMState* from)
{
    m_PlayerManager->SetClientSpecificGameParamAll(GubboClientState::NONE);
    co_await InLevel::OnEnterResultGameCR(from);
}

// Players

void SwHunterPlayer::Reset()
{
    ServerPlayer::Reset();
    SetCanScore(true);
}

// `PlayerTrigger` detects beehives, because it is upright and enabled in each state. The limbs fly about, and collide with nobody before
// "GO".
void SwHunterPlayer::OnPlayerInitialized()
{
    InLevel::OnPlayerInitialized();
    PlayerTrigger->object->layer = Layer("NoPlayerCollision");
}

bool SwHunterPlayer::CanAttachItem(const AttachableItem& item) const
{
    if (!InLevel::CanAttachItem(item) || HasAnyItem() || !CanScore())
        return false;
    if (item.IsAttached())
        Say("GEN_HYPE_YOUREIT");
    return true;
}

std::vector<Vector3> SwHunterPlayer::Goals() const
{
    if (!HasAnyItem())
        return {};
    std::vector<Vector3> others;
    swHunterSceneContext->PlayerManager()->ForEach([&](const ServerPlayer& other) {
        if (!other.HasAnyItem()) // nobody can hold two
            others.push_back(other.MovableRoot()->Position());
    });
    return others;
}

void SwHunterPlayer::SetPhoneParameter(uint8_t parameter) const
{
    swHunterSceneContext->PlayerManager()->SetClientSpecificGameParam(Guid(), parameter);
}

void SwHunterPlayer::AttachItem(Ref<AttachableItem> item)
{
    InLevel::AttachItem(item);
    if (IsInBonusPeriod())
        DisableBonusPeriod();
    RefreshRenderers();
    m_Jaws = item->object->InChildren<Animator>(true);
    SetPhoneParameter(GubboClientState::GOTBEEHIVE);
    SetAnimationTrigger("GotBeehive");
    if (CanScore()) // false when the beehives are handed out at the start
        Scream();
}

void SwHunterPlayer::Scream()
{
    PlayEffect(EPlayerEffect::BUSTED);
    if (AudioHelper::CanPlay(AudioList::Sounds::SWHUNTER_HYPE_BOB_YOUREIT)) // otherwise, a line that nobody hears would use up its turn
        AudioHelper::PlayAudio(AudioList::Sounds::SWHUNTER_HYPE_BOB_YOUREIT);
    swHunterSceneContext->SpecificCameraController()->ShakeSmall();
}

void SwHunterPlayer::RemoveItem(Ref<AttachableItem> item)
{
    InLevel::RemoveItem(item);
    m_Jaws = {};
    ResetAnimationTrigger("GotBeehive");
    SetAnimationTrigger("LostBeehive");
    SetPhoneParameter(GubboClientState::NONE);
}

// The holder loses points all the time, so the number and a bite are enough.
void SwHunterPlayer::OnPlayerScored(EnumValue, Ref<SceneObject>, int32_t, bool)
{
    if (m_Jaws)
        m_Jaws->SetTrigger("Bites");
}

// AI players

bool SwHunterAI::ExtraInterestCondition()
{
    return !Player->HasAnyItem() && Random::game.Value() < chanceToReleaseWhenNotInDirectionOfBeehive;
}

bool SwHunterAI::ExtraAvoidCondition()
{
    const auto isAhead = [this](const Ref<ServerPlayer>& other) {
        const Vector3 way = other->MovableRoot()->Position() - Player->MovableRoot()->Position();
        return other->HasAnyItem() && Angle(m_LatestMoveDirection, way) < minAvoidAngle;
    };
    return !Player->HasAnyItem() && std::ranges::any_of(swHunterSceneContext->PlayerManager()->Players(), isAhead);
}

// The camera

Routine SwHunterCameraController::AnimateIntroCamera()
{
    const SwHunterRules& rules = *swHunterSceneContext->SwHunterRules();
    const Ref<AttachableItem> beehive = swHunterSceneContext->SpecificGameState()->ObjectiveItem();
    const Ref<BaseCameraModule> view = NextOrCurrentModule();
    if (!beehive || !view)
        co_return;
    const Vector3 far = rules.IntroCameraZoomOutPos, near = beehive->transform().Position() + rules.IntroCameraZoomedInOffset;
    const Quaternion farTurn = Euler(rules.IntroCameraZoomOutRotEuler), nearTurn = view->GetRotation();
    const auto show = [&](Vector3 nearness, float turned) {
        view->SetPosAndRot(far + (near - far) * nearness, glm::slerp(farTurn, nearTurn, turned));
    };

    if (rules.IntroCameraZoomIn) {
        for (float passed = 0; passed < rules.IntroCameraZoomInDuration; passed += Time::delta) {
            const float part = passed / rules.IntroCameraZoomInDuration;
            show({rules.IntroCameraZoomInXAxis.Evaluate(part), rules.IntroCameraZoomInYAxis.Evaluate(part),
                  rules.IntroCameraZoomInZAxis.Evaluate(part)},
                 rules.IntroCameraZoomInRotInterpolationCurve.Evaluate(part));
            co_await NextFrame();
        }
        for (float passed = 0; passed < rules.IntroCameraZoomOutDuration; passed += Time::delta) {
            const float part = passed / rules.IntroCameraZoomOutDuration;
            show(Vector3(1) - Vector3(rules.IntroCameraZoomOutXAxis.Evaluate(part), rules.IntroCameraZoomOutYAxis.Evaluate(part),
                                      rules.IntroCameraZoomOutZAxis.Evaluate(part)),
                 1 - rules.IntroCameraZoomOutRotInterpolationCurve.Evaluate(part));
            co_await NextFrame();
        }
        D::GameLog("AnimateIntroCamera finished");
        BREvents::Raise(StartCameraAnimFinished());
    } else {
        show(Vector3(1), 1);
        co_await Seconds(rules.IntroCameraZoomedInDuration);
    }
    show(Vector3(0), 0);
}
