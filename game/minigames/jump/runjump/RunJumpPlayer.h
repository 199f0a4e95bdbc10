#pragma once
#include "game/minigames/jump/HoldJumpPlayer.h"
#include "RunJump.h"

// A runner that can take the coconut, carry it on its head and lose it.
class RunJumpPlayer : public InLevel<HoldJumpPlayer, IRunJumpSceneContextInjector> {
public:
    enum class EScoreType { BANANA, MEGABANANA, SCORE_BOX };

    bool IsCarrier() const { return HasTypeOfItem(ItemType::StickyScorePerTime); } // it has the coconut

    void OnPlayerButtonDownEvent(uint8_t buttonId) override;
    void PlayerHitByGhost(int32_t ghostMode, Vector3 force) override;
    void AttachItem(Ref<AttachableItem> item) override;
    void RemoveItem(Ref<AttachableItem> item) override;
    void Reset() override;
    int32_t GetPointsForScoring(EnumValue scoreType, int32_t points) override;
    void OnPlayerScored(EnumValue scoreType, Ref<SceneObject> sender, int32_t points, bool playEffects) override;
    FloatingAnnouncementType NegativeScoreAnnouncementType() const override;

    void OnFrame() override;
    void OnPhysicsStep() override;

protected:
    void CollidedWithPlayer(HoldJumpPlayer& other, bool changeDirection) override;

private:
    void ShowLarge(); // draws the ape larger, or it would look tiny beside the RunJumpButler
    void UpdateScore();
    void GrowRays(); // makes the rays behind its coconut grow until the next point
    void LoseCoconut();
    void MeetLeapers();
    void StealFrom(RunJumpPlayer& carrier);
    void Grieve(); // reacts to the theft of its coconut
    void SetPhoneParameter(uint8_t parameter);

    float m_TimeHoldingScoreItem = 0, m_HeldLastTime = 0;
    float m_ScoringCounter = 0; // seconds since the last point
    Ref<Animator> m_Rays;       // behind its coconut

    CLASS(RunJumpPlayer, HoldJumpPlayer)
};
