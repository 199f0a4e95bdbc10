#pragma once
#include "engine/data/Calls.h"
#include "game/audio/AudioHelper.h"
#include "game/foundation/EventWrappers.h"
#include "game/framework/level/GameplayEvents.h"
#include "game/fx/HeldEffect.h"
#include "PlaceActions.h"

// What a level does to the match and to who plays it.

class PlayAudioAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void Revert(Ref<SceneObject> triggeringObject) override;
    void OnCreate() override;
    void OnDestroy() override;

private:
    void OnEnterResult(const GameplayEnterResultEvent&) { EndWithGameplay(); }
    void OnRoundResults(const OnRoundResultsStartedEvent&) { EndWithGameplay(); }
    void EndWithGameplay();
    void Stop() { m_AudioHandle.StopAndRelease(); } // the handle stays: it tells that it has been heard

    AudioList::Sounds m_SoundId = AudioList::Sounds::NONE;
    bool m_Loop = false, m_PlayIn3D = false;
    Ref<Transform> m_PlayPoint;                 // none: its object
    float m_MinDistance = 0, m_MaxDistance = 0; // metres
    bool m_StopAudioOnDestroy = false;
    bool m_ShouldOnlyPlayInGameplay = false; // what has been heard by the first results is heard no more

    AudioClipHandle m_AudioHandle;
    bool m_HasEnteredResultScreen = false;

    CLASS(PlayAudioAction, BaseAction, m_SoundId, m_Loop, m_PlayIn3D, m_PlayPoint, m_MinDistance, m_MaxDistance, m_StopAudioOnDestroy,
          m_ShouldOnlyPlayInGameplay)
};

// An effect, placed like things that appear.
class PlayNewGubboParticleSystemAction : public InstantiateGameObjectAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void Revert(Ref<SceneObject> triggeringObject) override;

private:
    ParticleList::ParticleSystems m_ParticleSystem = ParticleList::ParticleSystems::NONE;
    Ref<Transform> m_FollowTransform;
    bool m_PlayerColored = false; // like the player who caused it

    HeldEffect m_ps;

    CLASS(PlayNewGubboParticleSystemAction, InstantiateGameObjectAction, m_ParticleSystem, m_FollowTransform, m_PlayerColored)
};

// Points for the player who caused it. Taken back, the last one loses them.
class ScorePointAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void Revert(Ref<SceneObject> triggeringObject) override;

private:
    int PointsToScore = 0;

    std::string m_LastPlayer;

    CLASS(ScorePointAction, BaseAction, PointsToScore)
};

// Stars for the first player who comes.
class ScoreStarAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;

private:
    int m_StarsToScore = 1;

    bool m_AreGiven = false;

    CLASS(ScoreStarAction, BaseAction, m_StarsToScore)
};

class FreezePlayerAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;

    CLASS(FreezePlayerAction, BaseAction)
};

// Changes what computer players go for.
class AILevelAction : public BaseAction {
public:
    void SetAlsoLowerLevelInteraction(bool set) { m_SetAlsoLowerLevelInteraction = set; }

    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void Revert(Ref<SceneObject> triggeringObject) override;

private:
    int m_AILevel = 0;
    bool m_SetAlsoLowerLevelInteraction = false, m_CanInteractWithLowerLevels = false;

    CLASS(AILevelAction, BaseAction, m_AILevel, m_SetAlsoLowerLevelInteraction, m_CanInteractWithLowerLevels)
};

// Raises an event: a shake of the camera, something to look at.
class RaiseVqEventAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void Revert(Ref<SceneObject> triggeringObject) override;

private:
    Ref<VqEventWrapper> EventToRaise, RevertEventToRaise;
    CLASS(RaiseVqEventAction, BaseAction, EventToRaise, RevertEventToRaise)
};

// A sound that begins with the level, and ends when this is switched off.
class PlayAudioOnGameStart : public BRGameObject {
public:
    void OnCreate() override { BREvents::AddListener(this, &PlayAudioOnGameStart::OnGameStart); }
    void OnDisable() override { m_audioSource = AudioClipHandle::ReleaseHandle(m_audioSource); }

private:
    void OnGameStart(const SceneLoader::StartGameEvent&) { m_audioSource = AudioHelper::PlayAudio(HelperPlayConfig{.sound = m_SoundId}); }

    AudioList::Sounds m_SoundId = AudioList::Sounds::NONE;

    AudioClipHandle m_audioSource;

    CLASS(PlayAudioOnGameStart, BRGameObject, m_SoundId)
};

// For calls in files: raises one of several events.
class RaiseVqEventFromList : public BRGameObject {
public:
    void Raise(int index); // nothing, when there is none

private:
    std::vector<Ref<VqEventWrapper>> EventList;
    CLASS(RaiseVqEventFromList, BRGameObject, EventList)
};

// Calls something now and then.
class RandomTimeTrigger : public BRGameObject {
public:
    void OnCreate() override;
    void OnFrame() override;

private:
    Vector2 m_RandomTimeSpan{0}; // seconds
    CallList actionToTrigger;

    double m_TimePassed = 0, m_NextTriggerTime = 0;

    CLASS(RandomTimeTrigger, BRGameObject, m_RandomTimeSpan, actionToTrigger)
};
