#include "GameActions.h"
#include "game/foundation/RandomSpan.h"
#include "game/framework/computer/BaseAI.h"
#include "game/session/ScoringManager.h"

REGISTER(PlayAudioOnGameStart)
REGISTER(PlayAudioAction)
REGISTER(PlayNewGubboParticleSystemAction)
REGISTER(ScorePointAction)
REGISTER(ScoreStarAction)
REGISTER(FreezePlayerAction)
REGISTER(AILevelAction)
REGISTER(RaiseVqEventAction)
REGISTER(RaiseVqEventFromList, Raise)
REGISTER(RandomTimeTrigger)

// The object that an action affects: the triggering object or, without one, the action's own object.
static Ref<SceneObject> AffectedObject(const BaseAction& action, const Ref<SceneObject>& triggeringObject)
{
    return triggeringObject.Id() == 0 ? Ref<SceneObject>(action.object) : triggeringObject;
}

// Sounds and effects

void PlayAudioAction::OnCreate()
{
    BaseAction::OnCreate();
    if (!m_ShouldOnlyPlayInGameplay)
        return;
    BREvents::AddListener(this, &PlayAudioAction::OnEnterResult);
    BREvents::AddListener(this, &PlayAudioAction::OnRoundResults);
}

void PlayAudioAction::OnDestroy()
{
    if (m_StopAudioOnDestroy || m_Loop) // otherwise a loop would never stop
        Stop();
    BaseAction::OnDestroy();
}

void PlayAudioAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    BaseAction::PerformAction(triggeringObject);
    if (m_HasEnteredResultScreen || m_SoundId == AudioList::Sounds::NONE)
        return;
    if (m_Loop)
        Stop(); // otherwise the old loop could never be stopped
    PlayConfig config{.SoundID = std::string(AudioList::Get(m_SoundId)), .Delay = m_Delay, .In3D = m_PlayIn3D, .Loop = m_Loop};
    if (m_PlayIn3D) {
        config.Position = m_PlayPoint ? m_PlayPoint : Ref<Transform>(transform());
        config.MinDistance = m_MinDistance;
        config.MaxDistance = m_MaxDistance;
    }
    m_AudioHandle = AudioHelper::PlayAudio(config);
}

void PlayAudioAction::Revert(Ref<SceneObject> triggeringObject)
{
    BaseAction::Revert(triggeringObject);
    Stop();
}

void PlayAudioAction::EndWithGameplay()
{
    if (!m_AudioHandle)
        return;
    m_HasEnteredResultScreen = true;
    Stop();
}

void PlayNewGubboParticleSystemAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    InstantiateGameObjectAction::PerformAction(triggeringObject);
    const Ref<SceneObject> place = New<SceneObject>("Place", transform());
    UpdateTransform(place->transform(), triggeringObject ? triggeringObject->transform() : transform());
    const auto effect = ParticleHelper::PlayParticleSystem(m_ParticleSystem, place->transform().Position(), place->transform().Forward(),
                                                           -1, false, m_FollowTransform);
    m_ps = effect;
    Destroy(place);
    const Ref<SceneObject> affected = AffectedObject(*this, triggeringObject);
    const Ref<ServerPlayer> player = affected ? affected->Get<ServerPlayer>() : nullptr;
    if (m_PlayerColored && player && effect)
        effect->SetPlayerColor(*player);
}

void PlayNewGubboParticleSystemAction::Revert(Ref<SceneObject> triggeringObject)
{
    InstantiateGameObjectAction::Revert(triggeringObject);
    m_ps.Kill();
}

// Players

static Ref<ServerPlayer> PlayerOf(const BaseAction& action, const Ref<SceneObject>& triggeringObject)
{
    const Ref<SceneObject> affected = AffectedObject(action, triggeringObject);
    return affected ? affected->InParents<ServerPlayer>() : nullptr;
}

void ScorePointAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    BaseAction::PerformAction(triggeringObject);
    const Ref<ServerPlayer> player = PlayerOf(*this, triggeringObject);
    if (!player)
        return;
    m_LastPlayer = player->Guid();
    BREvents::Raise(OnPlayerGainedPointsEvent{.PlayerGuid = m_LastPlayer, .Addition = PointsToScore});
}

void ScorePointAction::Revert(Ref<SceneObject> triggeringObject)
{
    BaseAction::Revert(triggeringObject);
    if (!m_LastPlayer.empty())
        BREvents::Raise(OnPlayerGainedPointsEvent{.PlayerGuid = m_LastPlayer, .Addition = -PointsToScore});
}

void ScoreStarAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    BaseAction::PerformAction(triggeringObject);
    const Ref<ServerPlayer> player = PlayerOf(*this, triggeringObject);
    if (!player || std::exchange(m_AreGiven, true))
        return;
    player->AddPracticeStars(m_StarsToScore);
}

void FreezePlayerAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    if (const Ref<ServerPlayer> player = PlayerOf(*this, triggeringObject))
        player->HitByFreezeRay();
}

void AILevelAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    const Ref<SceneObject> affected = AffectedObject(*this, triggeringObject);
    if (!affected)
        return;
    Ref<IAILevel> level = affected->InParents<IAILevel>();
    if (!level)
        level = affected->InChildren<IAILevel>();
    if (!level)
        return;
    level->SetAILevelValue(m_AILevel);
    if (const Ref<BaseAI> computer = affected->Get<BaseAI>(); computer && m_SetAlsoLowerLevelInteraction)
        computer->CanSeeLowerAILevel = m_CanInteractWithLowerLevels;
}

void AILevelAction::Revert(Ref<SceneObject> triggeringObject)
{
    BaseAction::Revert(triggeringObject);
    const Ref<SceneObject> affected = AffectedObject(*this, triggeringObject);
    if (const Ref<IAILevel> level = affected ? affected->Get<IAILevel>() : nullptr)
        level->RestoreAILevel();
}

// Events

static void RaiseNow(const Ref<VqEventWrapper>& event)
{
    if (!event)
        return;
    event->Init();
    event->Raise();
}

void RaiseVqEventAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    BaseAction::PerformAction(triggeringObject);
    RaiseNow(EventToRaise);
}

void RaiseVqEventAction::Revert(Ref<SceneObject> triggeringObject)
{
    BaseAction::Revert(triggeringObject);
    RaiseNow(RevertEventToRaise);
}

void RaiseVqEventFromList::Raise(int index)
{
    if (index >= 0 && index < static_cast<int>(EventList.size()))
        RaiseNow(EventList[index]);
}

void RandomTimeTrigger::OnCreate()
{
    BRGameObject::OnCreate();
    m_NextTriggerTime = RandomValue(m_RandomTimeSpan);
}

void RandomTimeTrigger::OnFrame()
{
    m_TimePassed += Time::delta;
    if (m_NextTriggerTime >= m_TimePassed)
        return;
    actionToTrigger();
    m_NextTriggerTime = m_TimePassed + RandomValue(m_RandomTimeSpan);
}
