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

// What a character does that can be heard.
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
    bool Toggled = false; // the computer has taken over; else a phone has
};

// One player's ape in one level. Whoever plays it, a phone or the computer, it only hears its button. Each control mechanic and each
// minigame makes its own player from it.
class ServerPlayer : public BRFiniteStateMachine, public ISceneContextInjector, public IAILevel {
public:
    enum class EState {
        RESPAWN,
        WIN,
        LOSE,
        RESULT,
        DESPAWN,
        AI_TUTORIAL,              // only idles
        DISCONNECTED_IN_TUTORIAL, // nobody plays it
        HIGHEST                   // minigames' own go on after it
    };

    // Who it is
    int32_t PlayerID = -1; // its place in the order of joining
    Ref<::PlayerData> playerData;
    const std::string& Guid() const;      // "" while it waits to be used again
    Ref<AvatarInfo> avatarInfo;           // its colours
    Ref<BaseAI> AI;                       // none while a phone plays it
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
    virtual Ref<RigidBody> MovableRoot() const; // stands for its place, to cameras and announcements
    virtual bool IsUsingRagdoll() const { return MovableRoot() != cachedRigidbody(); }
    virtual bool BouncesOffOthers() const { return true; } // when they touch

    // Life in the level
    bool Active = false;           // others notice it
    bool SpawnToSamePlace = false; // always where it began
    bool IsAlive() const { return m_IsAlive; }
    void SetIsAlive(bool isAlive); // tells the phones who is left
    void Initialize(int32_t playerID, const std::string& playerGuid, Ref<Canvas> uiPanel, Shared<GubboClientState> clientState);
    virtual void OnPlayerInitialized();
    virtual void OnPlayerSpawned() {} // placed, at the start and after each fall
    virtual void Reset();
    virtual void DeActivate() { Active = false; }
    virtual void ChangeToDefaultState() {} // the game begins
    void ChangeToDisconnetedState() { ChangeState(EState::DISCONNECTED_IN_TUTORIAL); }
    virtual void OnPlayerAIToggled(const PlayerAIToggledEvent& event) {} // of any player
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

    // Frozen, it does not hear its button.
    virtual void HitByFreezeRay();
    virtual void InitiateFreeze();
    virtual void OnFreezeDisabled() {}
    bool IsFrozen() const { return m_Frozen; }

    // Its button. Only while the phone shows it do presses arrive.
    bool PlayerInputEnabled = true;
    bool IsButtonPressed() const { return m_IsButtonPressed; }
    virtual bool IsAskedToPress() const { return m_ActionButtonShown && PlayerInputEnabled; } // its player sees TAP or HOLD until they have
    void ShowActionButton(bool show, const std::string& text = {});
    virtual void OnPlayerButtonDownEvent(uint8_t buttonId) {}
    virtual void OnPlayerButtonUpEvent(float duration, uint8_t buttonId) {}
    void OnPlayerButtonDownEventInternal(uint8_t buttonId);
    void OnPlayerButtonUpEventInternal(float duration, uint8_t buttonId);

    // Points
    bool CanScore() const; // during play, and not when it is blocked
    void SetCanScore(bool canScore) { m_ScoringBlock = !canScore; }
    bool Score(EnumValue scoreType, Ref<SceneObject> sender, int32_t pointsToAdd); // false: nothing counts now
    virtual int32_t GetPointsForScoring(EnumValue scoreType, int32_t points) { return points; }
    virtual void OnPlayerScored(EnumValue scoreType, Ref<SceneObject> sender, int32_t points, bool playEffects);
    int32_t ScoreMultiplier() const { return HasTypeOfItem(ItemType::StickyDoubleScoreType2) ? 3 : 1; }
    int32_t ScoreAddition() const { return HasTypeOfItem(ItemType::StickyScoreAddition) ? 2 : 0; }
    void AddPracticeStars(int32_t addition);
    Delegate<ServerPlayer&> PlayerScoredEvent;

    // What the television says about them, over the character
    virtual FloatingAnnouncementType NegativeScoreAnnouncementType() const;
    virtual void ShowScoreAnnouncement(EnumValue scoreType, const Transform& where, int32_t points, bool bonusPeriod, bool extraMultiplier,
                                       Color color);
    void ShowAnnouncementForScore(FloatingAnnouncementType type, const Transform& where, Color color, int32_t points);
    void Say(const std::string& words, bool loudly = false) const; // a key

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
    virtual void AttachItem(Ref<AttachableItem> item); // called by items, like the next one
    virtual void RemoveItem(Ref<AttachableItem> item);
    void RemoveAllItems();
    virtual void ApplyCurrentItems(bool consume); // those that its record holds

    // What it wears
    void SetProps(std::vector<EAvatarPropId> propIds);
    void AttachAllProps();
    void AttachProp(EAvatarPropId propId);
    void RemoveProp(Ref<AvatarPropContainer> container);
    void RemoveAllProps();
    void SetPropVisibleByType(EAvatarPropType propType, bool visible);

    // How it moves and sounds
    void SetAnimationTrigger(const std::string& name);
    Delegate<const std::string&> AnimationTriggeredEvent;
    void SetAnimationController(Ref<AnimatorController> controller);
    virtual void ShowFeelings(const std::string& animation) { SetAnimationTrigger(animation); } // to those who watch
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
    void PlayNoActionEffect(); // a press that does nothing is heard all the same
    virtual void PlayerHitByGhost(int32_t ghostMode, Vector3 force);

    bool RenderersTurnedOn() const { return m_RenderersTurnedOn; }
    void SetRenderersTurnedOn(bool on);
    virtual void RefreshRenderers(); // after its look has changed

    int32_t AILevelValue() const override { return m_AILevel; }
    void SetAILevelValue(int32_t level) override;
    void RestoreAILevel() override { SetAILevelValue(m_OriginalAILevel); }

    void OnCreate() override;
    void OnDestroy() override;

protected:
    // What its states do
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
    void FollowAnimation();  // its limbs are as stiff as each pose wants them
    void SetSeen(bool seen); // its ape, with the trail
    void EndFreeze();
    void ShowBonesUnder(EAvatarPropId propId, bool show) const;
    void OnStartBonusMode(const OnActivateBonusMode& event);
    bool IsPlaying() const; // the game is on: no introduction, no results

    Ref<AnimatorController> m_AnimationController;
    Ref<Transform> m_VisualParent;
    bool m_CopyRigidbodySettingsToAvatar = false; // this object's body and capsule describe the ape's
    bool m_IgnorePlayerCollisions = false;        // players pass through each other
    int32_t m_AILevel = 0;

    int32_t m_OriginalAILevel = 0;
    bool m_IsAlive = true, m_IsPlayerTeleporting = false;
    bool m_ActionButtonShown = false, m_IsButtonPressed = false;
    bool m_ScoringBlock = false;
    bool m_Frozen = false;
    RoutineHandle m_FreezeRayCoroutine;
    double m_LastScoredTime = 0; // game time
    AudioClipHandle m_Words;     // what it said last …
    int m_SpokeIn = -1;          // … and in which frame
    bool m_InBonusPeriod = false;
    RoutineHandle m_BonusPeriodCoroutine;
    Ref<RididiParticleSystem> m_BonusModePrt; // the trail
    std::vector<Ref<AttachableItem>> m_CurrentItems;
    std::vector<Ref<AvatarPropContainer>> m_CurrentProps;
    std::vector<Ref<Renderer>> m_Renderers;
    bool m_RenderersTurnedOn = true;

    CLASS(ServerPlayer, BRFiniteStateMachine, m_AnimationController, m_VisualParent, m_CopyRigidbodySettingsToAvatar,
          m_IgnorePlayerCollisions, SpawnToSamePlace, m_AILevel)
};
