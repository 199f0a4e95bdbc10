#pragma once
#include "game/characters/RubberArm.h"
#include "game/foundation/SpringValue.h"
#include "game/framework/contacts/BouncePlayerOnCollision.h"
#include "game/level/items/PickupObjectBase.h"
#include "game/minigames/launch/HoopDetector.h"
#include "LongPlayer.h"

// Objects along the track, and the cannons that shoot the apes.

// A drum: throws apes that land on it back into the air.
class LongBongoExtraForce : public InLevel<BouncePlayerOnCollision, ILongSceneContextInjector> {
public:
    void OnContactStart(const Contact& contact) override;
    void OnAfterFrame() override;

protected:
    void OnInit() override;
    void GiveForce(Vector3 forceVector, ServerPlayer& player, Vector3 hitPoint) override;
    float DownFactor() const override { return longSceneContext->SpecificRules()->BongoDownFactor; }

private:
    Ref<Transform> m_Picture; // the visible drum, drawn farther back; null: drawn at its real position

    CLASS(LongBongoExtraForce, BouncePlayerOnCollision, m_Picture)
};

// A hoop: gives a push to apes and objects that fly through it.
class LongHoopBooster : public InLevel<HoopDetector, ILongSceneContextInjector> {
protected:
    void OnPassedHoop(SceneObject& passedObject) override;

private:
    Ref<Transform> m_Ring; // wobbles when something flies through; may be null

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

// An object that is only visible while an ape may still reach it. Once all apes have passed, it would only hide them.
class LongUpcoming : public InLevel<BRGameObject, ILongSceneContextInjector> {
public:
    void OnFirstFrame() override { m_Size = transform().LocalScale(); }
    void OnFrame() override;

private:
    Vector3 m_Size{1};
    float m_Shown = 1; // 0 … 1

    CLASS(LongUpcoming, BRGameObject)
};

// An object that a flight can hide or break. It is restored for the next flight.
class LongResettableItem : public BRGameObject {
public:
    void OnCreate() override { BREvents::AddListener(this, &LongResettableItem::ResetItem); }

private:
    void ResetItem(const ResetItemsEvent&) { object->SetActive(true); }

    CLASS(LongResettableItem, BRGameObject)
};

// An object that keeps its position until something hits it.
class LongPushableObject : public BRGameObject {
public:
    void OnCreate() override { cachedRigidbody()->Sleep(); }

    CLASS(LongPushableObject, BRGameObject)
};

// A player's cannon. It rotates with the aim, and the ape in it leans with the barrel. The barrel is squeezed while the power meter fills,
// and leaps when it fires.
class LongCannon : public BRGameObject {
public:
    static constexpr int order = CharactersAreInPlace; // after the player has aimed and the ragdoll has posed the ape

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

// A dachshund that watches from behind the track. Its nose is always beside the flying apes and its tail stays in place, so its body
// stretches. It looks over the heads of apes that lie on the ground, and looks from one side at apes on podiums.
class LongDachshund : public InLevel<BRGameObject, ILongSceneContextInjector> {
public:
    void OnFirstFrame() override;
    void OnAfterFrame() override;

private:
    float Meeting() const, Wanted(), WantedInGreeting() const;
    void Fade(), Grow(), Stretch(), Trot();

    Ref<Transform> m_Front, m_Jumper;
    std::vector<Ref<Transform>> m_Legs;
    Ref<Transform> m_Sights;        // its children are objects that must not cover the face of a dachshund
    float m_FromNose = 4.2f;        // metres from its nose to its collar
    float m_Apart = 2;              // metres from the meeting point to each nose; a hoop fits between the noses
    float m_Faded = .15f;           // 0 to 1: blends its colour with that of the haze
    float m_HeightAtNormalSize = 9; // metres in view at which it has its normal size
    float m_Largest = 1.7f;         // its largest scale
    Vector2 m_Meetings{-13, 24};    // range of the meeting point in metres: from beside the cannons to before the cushion

    float m_Meeting = 0;          // x position where the noses meet now
    SpringValue m_Place{140, 21}; // x position of its collar
    float m_FirstPlace = 0;       // x position of its collar when play begins
    SpringValue m_Size{50, 14, 1};

    CLASS(LongDachshund, BRGameObject, m_Front, m_Jumper, m_Legs, m_Sights, m_FromNose, m_Apart, m_Faded, m_HeightAtNormalSize, m_Largest,
          m_Meetings)
};
