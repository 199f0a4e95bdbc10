#pragma once
#include "engine/data/Calls.h"
#include "game/audio/AudioHelper.h"
#include "game/foundation/EventWrappers.h"
#include "game/framework/level/GameplayEvents.h"
#include "game/fx/HeldEffect.h"
#include "PlaceActions.h"

// Actions that affect the match and its players.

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
    void Stop() { m_AudioHandle.StopAndRelease(); } // keeps the handle, which shows that the sound was played

    AudioList::Sounds m_SoundId = AudioList::Sounds::NONE;
    bool m_Loop = false, m_PlayIn3D = false;
    Ref<Transform> m_PlayPoint;                 // null: the action's object
    float m_MinDistance = 0, m_MaxDistance = 0; // metres
    bool m_StopAudioOnDestroy = false;
    // If the sound has been played before the first results, it stops when they are shown, and is never played again.
    bool m_ShouldOnlyPlayInGameplay = false;

    AudioClipHandle m_AudioHandle;
    bool m_HasEnteredResultScreen = false;

    CLASS(PlayAudioAction, BaseAction, m_SoundId, m_Loop, m_PlayIn3D, m_PlayPoint, m_MinDistance, m_MaxDistance, m_StopAudioOnDestroy,
          m_ShouldOnlyPlayInGameplay)
};

// Plays a particle effect. It is placed like the objects of `InstantiateGameObjectAction`.
class PlayNewGubboParticleSystemAction : public InstantiateGameObjectAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void Revert(Ref<SceneObject> triggeringObject) override;

private:
    ParticleList::ParticleSystems m_ParticleSystem = ParticleList::ParticleSystems::NONE;
    Ref<Transform> m_FollowTransform;
    bool m_PlayerColored = false; // in the colour of the player who caused it

    HeldEffect m_ps;

    CLASS(PlayNewGubboParticleSystemAction, InstantiateGameObjectAction, m_ParticleSystem, m_FollowTransform, m_PlayerColored)
};

// Gives points to the player who caused it. `Revert` takes them away from the last player who got them.
class ScorePointAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void Revert(Ref<SceneObject> triggeringObject) override;

private:
    int PointsToScore = 0;

    std::string m_LastPlayer;

    CLASS(ScorePointAction, BaseAction, PointsToScore)
};

// Gives stars to the first player who causes it, and to no other.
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

// Changes the AI level of an AI player or an object, which decides what AI players go for.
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

// Raises an event, such as a camera shake, an object for the camera to track, or slow motion.
class RaiseVqEventAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void Revert(Ref<SceneObject> triggeringObject) override;

private:
    Ref<VqEventWrapper> EventToRaise, RevertEventToRaise;
    CLASS(RaiseVqEventAction, BaseAction, EventToRaise, RevertEventToRaise)
};

// Plays a sound from the start of the game until this component is disabled.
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

// Raises one of several events, for calls that are set up in level files.
class RaiseVqEventFromList : public BRGameObject {
public:
    void Raise(int index); // does nothing if there is no such event

private:
    std::vector<Ref<VqEventWrapper>> EventList;
    CLASS(RaiseVqEventFromList, BRGameObject, EventList)
};

// Runs calls that are set up in level files, at random intervals.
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
