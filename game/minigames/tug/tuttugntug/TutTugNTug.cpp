#include "TutTugNTug.h"
#include "game/foundation/Extensions.h"
#include "game/fx/ParticleHelper.h"
#include "game/level/spawns/SpawnManager.h"
#include "game/minigames/tug/TugNTugPlayer.h"
#include "game/minigames/tug/TugNTugWeight.h"

REGISTER(TutTugNTugRules)
REGISTER(TutTugNTugServerSceneContext)
REGISTER(TutTugNTugGameState)
REGISTER(TutTugNTugBanana)
REGISTER(TutTugNTugPlayerManager)

// The course

Routine TutTugNTugGameState::OnEnterIntroToGameCR(FSMState* fromState)
{
    BREvents::Raise(GameplayEndIntroToRoundEvent{.ToState = CurrentState()});
    co_await TutorialGameStateBase::OnEnterIntroToGameCR(fromState);
}

void TutTugNTugGameState::StartTutorial()
{
    TutorialGameStateBase::StartTutorial();
    m_PlayerManager->ForEach([](ServerPlayer& player) { player.ShowActionButton(true, "CLIENT_CONTROLS_SHIELD"); });
    StartRoutine(RollBananasCR());
}

Routine TutTugNTugGameState::RollBananasCR()
{
    const Ref<TutTugNTugRules> rules = tutTugNTugSceneContext->TutTugNTugRules();
    for (int i = 0; i < rules->BananaCount; ++i) {
        int turn = i;
        for (const Ref<TugNTugCoopObject>& shield : tutTugNTugSceneContext->TugNTugCoopObjects())
            Instantiate(m_Banana, sceneContext->transform())
                ->Get<TutTugNTugBanana>()
                ->RollTo(shield, turn++ % 2 == 0 ? rules->BananaEnd : -rules->BananaEnd);
        co_await Seconds(rules->BananaInterval);
    }
}

// A banana

void TutTugNTugBanana::RollTo(Ref<TugNTugCoopObject> shield, float end)
{
    m_Shield = shield;
    m_Goal = shield->Body()->Position() - shield->Body()->transform().Forward() * .6f; // in front of the shield
    m_Goal.x = end;
    PlaceOnWay(0); // it is visible before its first OnFrame
}

void TutTugNTugBanana::OnFrame()
{
    const float time = tutTugNTugSceneContext->TutTugNTugRules()->BananaTime;
    const bool isRolling = m_Age < time;
    m_Age += Time::delta;
    if (!isRolling)
        return;
    PlaceOnWay(m_Age / time);
    if (m_Age >= time)
        Arrive();
}

void TutTugNTugBanana::PlaceOnWay(float way)
{
    constexpr float radius = .3f; // metres
    const Vector3 start(m_Goal.x, m_Goal.y, 0);
    transform().SetPosition(Lerp(start, m_Goal, way) + Up * .5f);
    transform().SetRotation(LookRotation(m_Goal - start));
    transform().Child(0)->SetLocalRotation(Euler(glm::distance(start, m_Goal) * way / radius * 180 / Pi, 0, 0));
}

void TutTugNTugBanana::Arrive()
{
    constexpr float reach = 1.5f; // metres from a shield's middle
    const bool isCaught = std::abs(m_Shield->Body()->Position().x - m_Goal.x) < reach;
    using enum ParticleList::ParticleSystems;
    ParticleHelper::PlayParticleSystem(isCaught ? PRT_BALLSCORE : PRT_IMP_WHITEPUFF_LARGE, transform().Position(), Up);
    if (isCaught) {
        m_Shield->PlayGubboHitBallAudio();
        m_Shield->object->InChildren<TugNTugRecoil>()->Hit(transform().Position(), 4);
        AudioHelper::PlayAudio(AudioList::Sounds::CHS_GUBBO_PICKUP);
    }
    for (const Ref<Transform>& part : GetChildren(transform()))
        part->object->SetActive(false);
}

void TutTugNTugBanana::OnPhysicsStep()
{
    constexpr float back = .7f, pull = 7; // seconds; share of the remaining way per second
    const float since = m_Age - tutTugNTugSceneContext->TutTugNTugRules()->BananaTime;
    if (since < 0)
        return;
    RigidBody& body = *m_Shield->Body();
    body.SetVelocity({-body.Position().x * pull, 0, 0});
    if (since > back)
        Destroy(object);
}

// Players

void TutTugNTugPlayerManager::OnPlayersCreated()
{
    const auto isComputer = [](const Ref<ServerPlayer>& player) { return player->playerData->IsAI; };
    if (std::ranges::count_if(Players(), isComputer) != 2)
        return ServerTeamPlayerManager::OnPlayersCreated();
    ServerPlayerManager::OnPlayersCreated();
    const bool areFirst = Random::game.Range(0.f, 1.f) > .5f;
    for (bool computers : {true, false})
        for (const Ref<ServerPlayer>& player : Players())
            if (isComputer(player) == computers)
                SetPlayerTeam(player, computers == areFirst ? EPlayerTeam::One : EPlayerTeam::Two);
    BREvents::Raise(DistributedTeamEvent{.Players = Players()});
}

void TutTugNTugPlayerManager::FetchPlaces()
{
    m_PreFetchedSpawnPoints.clear();
    for (const Ref<ServerPlayer>& player : Players())
        if (const Ref<Transform> point = PlayerSpawnManager->GetNextSpawnPoint(player->Team == EPlayerTeam::One ? 0 : 1))
            m_PreFetchedSpawnPoints[player->Team].push_back({point->Position(), point->Rotation()});
}

// People get the first spawn points of their team, AI players the last ones.
void TutTugNTugPlayerManager::SpawnPlayerToPosition(const std::string& guid)
{
    const Ref<ServerPlayer> player = GetPlayerFromGuid(guid);
    if (!m_PreFetchedSpawnPoints.contains(player->Team))
        FetchPlaces();
    std::vector<FetchedPlace>& places = m_PreFetchedSpawnPoints[player->Team];
    if (places.empty())
        return D::CoreError("No free spawn point for " + player->object->name + ": the level needs one for each player of a team");
    const FetchedPlace place = player->playerData->IsAI ? PopLast(places) : PopFirst(places);
    if (places.empty())
        m_PreFetchedSpawnPoints.erase(player->Team);
    Place(*player, place.position, place.rotation);
}
