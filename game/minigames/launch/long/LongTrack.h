#pragma once
#include "game/characters/RubberArm.h"
#include "game/foundation/SpringValue.h"
#include "game/framework/contacts/BouncePlayerOnCollision.h"
#include "game/level/items/PickupObjectBase.h"
#include "game/minigames/launch/HoopDetector.h"
#include "LongPlayer.h"

// What stands along the track, and what the apes are shot from.

// A drum: throws whoever comes down on it back into the air.
class LongBongoExtraForce : public InLevel<BouncePlayerOnCollision, ILongSceneContextInjector> {
public:
    void OnContactStart(const Contact& contact) override;
    void OnAfterFrame() override;

protected:
    void OnInit() override;
    void GiveForce(Vector3 forceVector, ServerPlayer& player, Vector3 hitPoint) override;
    float DownFactor() const override { return longSceneContext->SpecificRules()->BongoDownFactor; }

private:
    Ref<Transform> m_Picture; // stands farther back; none: it is seen where it is

    CLASS(LongBongoExtraForce, BouncePlayerOnCollision, m_Picture)
};

// A hoop: whoever flies through it flies on with a fresh push.
class LongHoopBooster : public InLevel<HoopDetector, ILongSceneContextInjector> {
protected:
    void OnPassedHoop(SceneObject& passedObject) override;

private:
    Ref<Transform> m_Ring; // is seen to swing; none: nothing does

    CLASS(LongHoopBooster, HoopDetector, m_Ring)
};

// A banana.
class LongCollectibleItem : public InLevel<PickupObjectBase, ILongSceneContextInjector> {
public:
    bool CanPickup(ServerPlayer& player) override { return player.CanScore(); }
    void OnPickup(ServerPlayer& player) override;

    void OnCreate() override;

private:
    void RespawnCollectibles(const ResetItemsEvent&) { Respawn(); }

    LongPlayer::EScoreType m_ScoreType = LongPlayer::EScoreType::BANANA;

    CLASS(LongCollectibleItem, PickupObjectBase, m_ScoreType)
};

// Is seen as long as somebody may still come to it: what is behind everybody only covers them.
class LongUpcoming : public InLevel<BRGameObject, ILongSceneContextInjector> {
public:
    void OnFirstFrame() override { m_Size = transform().LocalScale(); }
    void OnFrame() override;

private:
    Vector3 m_Size{1};
    float m_Shown = 1; // 0 … 1

    CLASS(LongUpcoming, BRGameObject)
};

// Whatever a flight has hidden or broken: it is back for the next one.
class LongResettableItem : public BRGameObject {
public:
    void OnCreate() override { BREvents::AddListener(this, &LongResettableItem::ResetItem); }

private:
    void ResetItem(const ResetItemsEvent&) { object->SetActive(true); }

    CLASS(LongResettableItem, BRGameObject)
};

// Lies or hangs where it was put until something hits it.
class LongPushableObject : public BRGameObject {
public:
    void OnCreate() override { cachedRigidbody()->Sleep(); }

    CLASS(LongPushableObject, BRGameObject)
};

// A player's cannon: it turns with the aim, and the ape in it leans along. It is squeezed while the meter fills, and leaps when it fires.
class LongCannon : public BRGameObject {
public:
    static constexpr int order = CharactersAreInPlace; // its player has aimed by then, and the ragdoll has shown the ape

    void OnCreate() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnAfterFrame() override;

private:
    void Aim();
    void LeanApe() const, RaiseHead() const;
    void HoldRim(RubberArm& arm, float side) const;
    void OnShoot(ServerPlayer& player);

    Ref<Transform> m_Barrel;
    Ref<SceneObject> m_Smoke;

    Ref<LongPlayer> m_Player;
    RubberArm m_Left, m_Right;
    Quaternion m_Aim{1, 0, 0, 0};

    CLASS(LongCannon, BRGameObject, m_Barrel, m_Smoke)
};

// Looks on from behind the track: its nose is always beside those who fly and its tail stays where it is, so it is as long as that needs.
// It looks over the heads of those who lie on the ground, and from one side at those who stand on podiums.
class LongDachshund : public InLevel<BRGameObject, ILongSceneContextInjector> {
public:
    void OnFirstFrame() override;
    void OnAfterFrame() override;

private:
    float Meeting() const, Wanted(), WantedInGreeting() const;
    void Fade(), Grow(), Stretch(), Trot();

    Ref<Transform> m_Front, m_Jumper;
    std::vector<Ref<Transform>> m_Legs;
    Ref<Transform> m_Sights;     // its children cover no face
    float m_FromNose = 4.2f;     // metres to its collar
    float m_Apart = 2;           // metres from where the noses meet to each: a hoop has room there
    float m_Faded = .15f;        // 1: it has the colour of the air
    float m_AsMade = 9;          // metres in the picture where it has its own size …
    float m_Largest = 1.7f;      // … times that
    Vector2 m_Meetings{-13, 24}; // metres: from beside the cannons to before the cushion

    float m_Meeting = 0;          // where they meet now
    SpringValue m_Place{140, 21}; // of its collar
    float m_FirstPlace = 0;       // … when play begins
    SpringValue m_Size{50, 14, 1};

    CLASS(LongDachshund, BRGameObject, m_Front, m_Jumper, m_Legs, m_Sights, m_FromNose, m_Apart, m_Faded, m_AsMade, m_Largest, m_Meetings)
};
