#pragma once
#include "game/fx/PaintingSystem.h"
#include "game/minigames/spin/RotateMovePlayer.h"
#include "Painter.h"

class PainterBucket;
class PainterPickupHoldSteal;

// Paints the floor below it in its colour. It has points for the paint that others have not painted over.
class PainterPlayer : public InLevel<RotateMovePlayer, IPainterSceneContextInjector> {
public:
    enum class EPainterPlayerState { DIZZY = static_cast<int>(ERotatePlayerState::HIGHEST) + 1 }; // it throws its bucket away

    bool HasBucket() const { return m_Bucket != nullptr; }
    bool IsHoldingItem() const override { return HasBucket(); }
    const PaintBrush& Brush() const { return *m_Painter; }
    void StartPainting(bool start) { m_Painter->SetEnabled(start); }
    void HitByBaloon();
    void ShowLeads(bool leads); // shows or hides its crown
    bool Leads() const { return m_Crown->IsActive(); }

    void InitPointsUpdate() { m_PointUpdateCoroutine = StartRoutine(PointUpdateCoroutine()); }
    void FinalizePoints(); // scores the paint that is on the floor now, and stops the updates

    Delegate<PainterPlayer&> BucketPickedUp;

    void OnCreate() override;
    void TeleportTo(Vector3 position, const TeleportParams& params) override;
    void OnPlayerScored(EnumValue scoreType, Ref<SceneObject> sender, int32_t points, bool playEffects) override;
    void ShowScoreAnnouncement(EnumValue, const Transform&, int32_t, bool, bool, Color) override {} // none, because it scores all the time

protected:
    void OnPlayerInitialized() override;
    void OnResultEnter(FSMState* from) override;
    void TriggerRotateAnimation() override { SetAnimatorTriggerWithReset("Spinning"); }
    void MoveOnEnter(FSMState* from) override;

private:
    void OnBucketPickedUp(Ref<SceneObject> bucket);
    void OnObjectGettingProgress(Ref<SceneObject> bucket, float progress);
    void OnBucketStolen(Ref<SceneObject> bucket);
    void SetBucket(Ref<PainterBucket> bucket);
    void MakeTrailWide(bool wide);
    Routine TurnOffBucketEmissionForAFrame();

    void OnPlayerPointsChangedHandler(const OnPlayerPointsChangedEvent& event);
    Routine PointUpdateCoroutine();
    void CheckForPointGain();

    Routine DizzyOnEnter(FSMState* from);
    void ThrowBucket();

    Ref<SceneObject> m_Crown;      // is attached to its head
    Ref<SceneObject> m_DizzyStars; // above it while it is dizzy

    Ref<PaintingSystem::Painter> m_Painter;
    Ref<PainterPickupHoldSteal> m_PickupHoldSteal;
    Ref<PainterBucket> m_Bucket;
    int32_t m_CurrentPoints = 0, m_UpdatedPoints = 0; // scored so far; for its paint on the floor now
    RoutineHandle m_PointUpdateCoroutine;

    CLASS(PainterPlayer, RotateMovePlayer, m_Crown, m_DizzyStars)
};
