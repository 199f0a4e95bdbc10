#pragma once
#include "game/camera/CameraControllers.h"
#include "game/framework/level/Minigame.h"
#include "game/minigames/launch/GolfShootingGameState.h"
#include "game/ui/host/UIServerGeneric.h"

// Apes are shot at vases that hang in the air. The golden vase is worth most. Beehives cost points.
class SkeetRules : public GolfShootingRules {
public:
    static constexpr const char* LevelName = "Skeet";
    static Ref<SkeetRules> Instance() { return RulesOfLevel<SkeetRules>(); }

    CLASS(SkeetRules, GolfShootingRules)
};

class SkeetServerSceneContext
    : public MinigameSceneContext<SkeetRules, GolfShootingGameState, GolfShootingPlayerManager, UIServerGameSpecific, MinigameCameraBase> {
    CLASS(SkeetServerSceneContext, SceneContext)
};

class SkeetPlayer : public GolfShootingPlayer {
public:
    enum class EScoreType { TARGET };

    void OnPlayerInitialized() override;
    void OnPlayerScored(EnumValue scoreType, Ref<SceneObject> sender, int32_t points, bool playEffects) override;
    FloatingAnnouncementType NegativeScoreAnnouncementType() const override { return FloatingAnnouncementType::NegativeOuchScore; }

    void OnFrame() override;

protected:
    void OnShootingPowerExit(FSMState* to) override;

private:
    void FaceScreenCenter();
    void OnBumped(const Contact& contact);

    CLASS(SkeetPlayer, GolfShootingPlayer)
};

// A target: it breaks at the first touch of a pelvis or head, and that player scores.
class SkeetScoreTrigger : public BRGameObject {
public:
    void OnEnable() override;
    void OnTriggerEnter(Collider& other) override;

private:
    void Break(const ServerPlayer& player);

    int32_t m_Points = 1;
    Ref<SceneObject> m_ObjectToDestroy; // null: this object
    Ref<SceneObject> m_Pieces;          // fragments that fly apart for a moment; may be null
    AudioList::Sounds m_Sound = AudioList::Sounds::GEN_VASE_BREAK;

    bool m_AlreadyScored = false;

    CLASS(SkeetScoreTrigger, BRGameObject, m_Points, m_ObjectToDestroy, m_Pieces, m_Sound)
};
