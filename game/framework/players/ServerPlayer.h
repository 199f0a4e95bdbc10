#pragma once
#include "engine/animation/Animator.h"
#include "engine/physics/Colliders.h"
#include "engine/render/Renderer.h"
#include "engine/ui/Canvas.h"
#include "game/audio/AudioClipPlayer.h"
#include "game/audio/AudioList.h"
#include "game/foundation/BRFiniteStateMachine.h"
#include "game/framework/computer/AILevel.h"
#include "game/framework/level/SceneContext.h"
#include "game/session/PlayerData.h"

class AttachableItem;
class AvatarItemsAttacher;
class AvatarPropContainer;
class BaseAI;
class BasePuppetBehaviour;
class PlayerAvatarView;
class PlayerAvatarWidget;
class RididiParticleSystem;
struct OnActivateBonusMode;
struct TeleportParams;

enum class FloatingAnnouncementType;

// Character actions that have a sound.
enum class EPlayerEffect : int32_t {
    JUMP,
    COLLIDE_WITH_OTHER_PLAYER,
    COLLECT_ITEM,
    CELEBRATE_WIN,
    SCORE,
    LAND,
    BUSTED,
    BREAKING,
    COLLIDE_WITH_WALL,
    AIR_JUMP
};

struct PlayerAIToggledEvent : BRBaseEvent {
    std::string Guid;
    bool Toggled = false; // true: the phone is gone, and usually an AI takes over; false: the phone is back
};

// One player's ape in one level. It is controlled only by button events, whether they come from a phone or from an AI. Each control
// mechanic and each minigame derives its own player class.
class ServerPlayer : public BRFiniteStateMachine, public ISceneContextInjector, public IAILevel {
public:
    enum class EState {
        RESPAWN,
        WIN,
        LOSE,
        RESULT,
        DESPAWN,
        AI_TUTORIAL,              // only idles
        DISCONNECTED_IN_TUTORIAL, // no phone, and no AI replaces it
        HIGHEST                   // minigames' own states follow
    };

    // Who it is
    int32_t PlayerID = -1; // index in the order of joining; new players reuse free ones
    Ref<::PlayerData> playerData;
    const std::string& Guid() const;      // "" while this object is recycled and has no player
    Ref<AvatarInfo> avatarInfo;           // its colours
    Ref<BaseAI> AI;                       // null while a phone controls the ape
    Shared<GubboClientState> ClientState; // what its phone shows
    EPlayerTeam Team = EPlayerTeam::One;
    bool IsMainTeamPlayer = false; // the first of its team

    // Its body
    Ref<PlayerAvatarView> AvatarView;
    Ref<BasePuppetBehaviour> Puppet;
    Ref<PlayerAvatarWidget> AvatarWidget; // on the television; hidden until a game shows it
    Ref<AvatarItemsAttacher> AvatarAttacher;
    Ref<CapsuleCollider> PlayerTrigger;
    Ref<Transform> VisualsCenter; // the spine
    Ref<Transform> VisualsRoot() const { return m_VisualParent; }
    virtual Ref<RigidBody> MovableRoot() const; // its position counts as the player's, for cameras and announcements
    virtual bool IsUsingRagdoll() const { return MovableRoot() != cachedRigidbody(); }
    virtual bool BouncesOffOthers() const { return true; } // when they touch

    // Life in the level
    bool Active = false;           // false: proximity checks ignore it
    bool SpawnToSamePlace = false; // true: always respawns at its first spawn point
    bool IsAlive() const { return m_IsAlive; }
    void SetIsAlive(bool isAlive); // also tells the phones who is still in play
    void Initialize(int32_t playerID, const std::string& playerGuid, Ref<Canvas> uiPanel, Shared<GubboClientState> clientState);
    virtual void OnPlayerInitialized();
    virtual void OnPlayerSpawned() {} // called after each placement: at the start and when it respawns
    virtual void Reset();
    virtual void DeActivate() { Active = false; }
    virtual void ChangeToDefaultState() {} // called when the game begins
    void ChangeToDisconnetedState() { ChangeState(EState::DISCONNECTED_IN_TUTORIAL); }
    virtual void OnPlayerAIToggled(const PlayerAIToggledEvent& event) {} // receives the events of all players
    bool IsInTutorial() const;

    virtual void Respawn() { ChangeState(EState::RESPAWN); }
    virtual void OnPlayerRespawnedAndVisible() {}
    virtual void PlayRespawnEffect();
    virtual void PlayDespawnEffect();

    virtual bool CanTeleport() const { return true; }
    virtual void TeleportTo(Vector3 position, const TeleportParams& params);
    virtual void OnTeleported();
    bool IsTeleporting() const { return m_IsPlayerTeleporting; }
    Delegate<ServerPlayer&> PlayerTeleportedEvent;

    // While frozen, the ape ignores its button.
    virtual void HitByFreezeRay();
    virtual void InitiateFreeze();
    virtual void OnFreezeDisabled() {}
    bool IsFrozen() const { return m_Frozen; }

    // The button. Presses arrive only while the phone shows it.
    bool PlayerInputEnabled = true;
    bool IsButtonPressed() const { return m_IsButtonPressed; }
    // During gameplay, TAP or HOLD is shown above the ape while this is true, until the player has done it once.
    virtual bool IsAskedToPress() const { return m_ActionButtonShown && PlayerInputEnabled; }
    void ShowActionButton(bool show, const std::string& text = {});
    virtual void OnPlayerButtonDownEvent(uint8_t buttonId) {}
    virtual void OnPlayerButtonUpEvent(float duration, uint8_t buttonId) {}
    void OnPlayerButtonDownEventInternal(uint8_t buttonId);
    void OnPlayerButtonUpEventInternal(float duration, uint8_t buttonId);

    // Points
    bool CanScore() const; // only during gameplay, and unless blocked by SetCanScore
    void SetCanScore(bool canScore) { m_ScoringBlock = !canScore; }
    bool Score(EnumValue scoreType, Ref<SceneObject> sender, int32_t pointsToAdd); // false: cannot score now
    virtual int32_t GetPointsForScoring(EnumValue scoreType, int32_t points) { return points; }
    virtual void OnPlayerScored(EnumValue scoreType, Ref<SceneObject> sender, int32_t points, bool playEffects);
    int32_t ScoreMultiplier() const { return HasTypeOfItem(ItemType::StickyDoubleScoreType2) ? 3 : 1; }
    int32_t ScoreAddition() const { return HasTypeOfItem(ItemType::StickyScoreAddition) ? 2 : 0; }
    void AddPracticeStars(int32_t addition);
    Delegate<ServerPlayer&> PlayerScoredEvent;

    // Words and points that the television shows above the ape
    virtual FloatingAnnouncementType NegativeScoreAnnouncementType() const;
    virtual void ShowScoreAnnouncement(EnumValue scoreType, const Transform& where, int32_t points, bool bonusPeriod, bool extraMultiplier,
                                       Color color);
    void ShowAnnouncementForScore(FloatingAnnouncementType type, const Transform& where, Color color, int32_t points);
    void Say(const std::string& words, bool loudly = false) const; // a text key

    // Bonus time: points count twice
    bool IsInBonusPeriod() const { return m_InBonusPeriod; }
    void DisableBonusPeriod();
    void ShowBonusModeParticle(bool show);

    // What it carries
    const std::vector<Ref<AttachableItem>>& CurrentItems() const { return m_CurrentItems; }
    bool HasAnyItem() const { return !m_CurrentItems.empty(); }
    bool HasTypeOfItem(ItemType itemType) const;
    virtual bool IsHoldingItem() const;
    virtual bool CanHang() const;
    virtual bool CanAttachItem(const AttachableItem& item) const { return true; }
    virtual void AttachItem(Ref<AttachableItem> item); // called by the item, like RemoveItem
    virtual void RemoveItem(Ref<AttachableItem> item);
    void RemoveAllItems();
    virtual void ApplyCurrentItems(bool consume); // attaches the items in `playerData`; consume: removes them there

    // What it wears
    void SetProps(std::vector<EAvatarPropId> propIds);
    void AttachAllProps();
    void AttachProp(EAvatarPropId propId);
    void RemoveProp(Ref<AvatarPropContainer> container);
    void RemoveAllProps();
    void SetPropVisibleByType(EAvatarPropType propType, bool visible);

    // Animation and sound
    void SetAnimationTrigger(const std::string& name);
    Delegate<const std::string&> AnimationTriggeredEvent;
    void SetAnimationController(Ref<AnimatorController> controller);
    virtual void ShowFeelings(const std::string& animation) { SetAnimationTrigger(animation); } // a reaction, shown to the audience
    void ResetAnimationTrigger(const std::string& name);
    void SetAnimationParameter(const std::string& name, int value);
    void SetAnimationParameter(const std::string& name, float value);
    void SetAnimationParameter(const std::string& name, bool value);
    StateInfo GetCurrentAnimatorStateInfo(int layerIndex) const;
    bool AnimatorGoingToState(int layerIndex, std::string_view name) const { return GetCurrentAnimatorStateInfo(layerIndex).Is(name); }
    virtual void ResetAllAnimationTriggers() {}
    virtual void ShowAssignedIntro() { ShowIntro(PlayerID + 1); }
    virtual void ShowIntro(int introId);
    void PlayRididIpecificAudio(AudioList::Sounds sound); // in this ape's own voice
    void PlayEffect(EPlayerEffect effect);
    void PlayNoActionEffect(); // sound for a press that has no other effect
    virtual void PlayerHitByGhost(int32_t ghostMode, Vector3 force);

    bool RenderersTurnedOn() const { return m_RenderersTurnedOn; }
    void SetRenderersTurnedOn(bool on);
    virtual void RefreshRenderers(); // call after adding or removing renderers

    int32_t AILevelValue() const override { return m_AILevel; }
    void SetAILevelValue(int32_t level) override;
    void RestoreAILevel() override { SetAILevelValue(m_OriginalAILevel); }

    void OnCreate() override;
    void OnDestroy() override;

protected:
    // State handlers
    virtual Routine OnRespawnEnterCR(FSMState* from);
    virtual void OnResultEnter(FSMState* from);
    virtual void OnResultUpdate() {}
    virtual Routine OnWinEnterCR(FSMState* from);
    virtual Routine OnLoseEnterCR(FSMState* from);
    virtual void OnDespawnEnter(FSMState* from);
    virtual void OnAITutorialEnter(FSMState* from);
    virtual void OnDisconnectedInTutorialEnter(FSMState* from);

    Ref<SceneObject> m_PlayerFrostInstance; // while it is frozen

private:
    void MakeAvatar();
    void MakeAvatarWidget(Ref<Canvas> uiPanel);
    Color AnnouncementColor() const;
    void CopyBodyToAvatar() const;
    void FollowAnimation();        // lets animation states set the ragdoll's stiffness
    void SetVisible(bool visible); // shows or hides the ape and its bonus trail
    void EndFreeze();
    void ShowBonesUnder(EAvatarPropId propId, bool show) const;
    void OnStartBonusMode(const OnActivateBonusMode& event);
    bool IsPlaying() const; // false during the introduction and the results

    Ref<AnimatorController> m_AnimationController;
    Ref<Transform> m_VisualParent;
    bool m_CopyRigidbodySettingsToAvatar = false; // copies this object's rigid body and capsule settings to the ape
    bool m_IgnorePlayerCollisions = false;        // players pass through each other
    int32_t m_AILevel = 0;

    int32_t m_OriginalAILevel = 0;
    bool m_IsAlive = true, m_IsPlayerTeleporting = false;
    bool m_ActionButtonShown = false, m_IsButtonPressed = false;
    bool m_ScoringBlock = false;
    bool m_Frozen = false;
    RoutineHandle m_FreezeRayCoroutine;
    double m_LastScoredTime = 0; // game time
    AudioClipHandle m_Words;     // the last voice clip
    int m_SpokeIn = -1;          // frame in which m_Words started
    bool m_InBonusPeriod = false;
    RoutineHandle m_BonusPeriodCoroutine;
    Ref<RididiParticleSystem> m_BonusModePrt; // bonus trail
    std::vector<Ref<AttachableItem>> m_CurrentItems;
    std::vector<Ref<AvatarPropContainer>> m_CurrentProps;
    std::vector<Ref<Renderer>> m_Renderers;
    bool m_RenderersTurnedOn = true;

    CLASS(ServerPlayer, BRFiniteStateMachine, m_AnimationController, m_VisualParent, m_CopyRigidbodySettingsToAvatar,
          m_IgnorePlayerCollisions, SpawnToSamePlace, m_AILevel)
};
