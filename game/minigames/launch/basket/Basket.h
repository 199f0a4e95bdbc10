#pragma once
#include "game/camera/CameraControllers.h"
#include "game/characters/ApeDepthSorter.h"
#include "game/framework/level/Minigame.h"
#include "game/minigames/launch/GolfShootingAI.h"
#include "game/minigames/launch/GolfShootingGameState.h"
#include "game/ui/host/UIServerGeneric.h"

class BasketCameraController;
class BasketGameState;

// Apes dive through a hoop, head first. A nut or a glowing drum on the way makes a basket worth more.
class BasketRules : public GolfShootingRules {
public:
    static constexpr const char* LevelName = "Basket";
    static Ref<BasketRules> Instance() { return RulesOfLevel<BasketRules>(); }

    int32_t ScorePerBasket = 1;
    RandomSpan BongoExtraForce{75, 110}; // newton seconds
    float BongoDownFactor = .75f;        // share of that force for drums and plants that hang upside down
    float GlowingBasketDuration = 5;     // seconds that a drum glows

    CLASS(BasketRules, GolfShootingRules, ScorePerBasket, BongoExtraForce, BongoDownFactor, GlowingBasketDuration)
};

class BasketServerSceneContext
    : public MinigameSceneContext<BasketRules, BasketGameState, GolfShootingPlayerManager, UIServerGameSpecific, BasketCameraController> {
public:
    Ref<::BasketRules> BasketRules() { return SpecificRules(); }

    CLASS(BasketServerSceneContext, SceneContext)
};
struct IBasketSceneContextInjector {
    Ref<BasketServerSceneContext> basketSceneContext;
};

class BasketGameState : public InLevel<GolfShootingGameState, IBasketSceneContextInjector> {
protected:
    Routine OnEnterIntroToGameCR(FSMState* from) override;

    CLASS(BasketGameState, GolfShootingGameState)
};

class BasketPlayer : public InLevel<GolfShootingPlayer, IBasketSceneContextInjector> {
public:
    enum class EScoreType { THE_BASKET };

    void StickHeadFirst(Vector3 feet); // upside down, until it is shot or falls

    void ChangeToDefaultState() override;
    int32_t GetPointsForScoring(EnumValue scoreType, int32_t points) override;
    void OnPlayerScored(EnumValue scoreType, Ref<SceneObject> sender, int32_t points, bool playEffects) override;
    bool CanAttachItem(const AttachableItem& item) const override;
    const Transform& ArrowPlace() const override { return *m_ArrowPlace; }

    void OnFrame() override;

protected:
    void OnShootingPowerExit(FSMState* to) override;
    void OnRespawned() override;

private:
    Ref<Transform> m_ArrowPlace;         // at its belly, because it also aims upside down
    Ref<SceneObject> m_DoublePointsSign; // a sign behind its back, shown while its baskets count twice

    bool m_ScoredAndWaitingToRespawn = false;

    CLASS(BasketPlayer, GolfShootingPlayer, m_ArrowPlace, m_DoublePointsSign)
};

// Moves towards the hoop while an ape hangs in it.
class BasketCameraController : public MinigameCameraBase {
public:
    void WatchHoop(float seconds);

private:
    Ref<BaseCameraModule> m_HoopCamera;

    RoutineHandle m_Watches;

    CLASS(BasketCameraController, MinigameCameraBase, m_HoopCamera)
};

// Does not press in the air: each kick would lift it over the ring.
class BasketAI : public GolfShootingAI {
protected:
    bool ExtraWaitCondition() override { return m_GolfPlayer->IsInState(GolfShootingPlayer::IN_AIR); }

    CLASS(BasketAI, GolfShootingAI)
};

// Trigger in the hoop: an ape scores when its head passes down through it. It then hangs in the net for a moment, so that everybody sees
// it.
class BasketScoreDetector : public InLevel<BRGameObject, IBasketSceneContextInjector> {
public:
    static constexpr int order = ApeDepthSorter::order + 1;

    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;
    void OnAfterFrame() override;

private:
    float HeightOf(const Collider& head) const { return transform().ToLocalPoint(head.transform().Position()).y; }
    Routine HoldCR();
    void LetGo();
    void ShowNet(bool isFull);

    float m_HoldTime = .8f;            // seconds
    Ref<SceneObject> m_Ring;           // with its nets
    Ref<SceneObject> m_Net, m_FullNet; // null: the ape falls straight through
    Ref<SceneObject> m_Burst;          // behind the ape, in its colour

    std::map<std::string, float> m_PlayersEnterPoint; // local height at which a head came in, by player GUID
    Ref<BasketPlayer> m_Held, m_Dived;                // the ape in the net, and the last one there, which may be falling out by now
    RoutineHandle m_Holds;

    CLASS(BasketScoreDetector, BRGameObject, m_HoldTime, m_Ring, m_Net, m_FullNet, m_Burst)
};

// The zone on the floor where apes come down that have missed the hoop. They respawn after a moment.
class BasketRespawnTrigger : public InLevel<BRGameObject, IBasketSceneContextInjector> {
public:
    void OnPhysicsStep() override;

private:
    float m_Delay = .4f; // seconds, so that the fall is seen

    std::map<Ref<ServerPlayer>, float> m_LiesFor; // seconds

    CLASS(BasketRespawnTrigger, BRGameObject, m_Delay)
};
