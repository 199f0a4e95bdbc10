#pragma once
#include "Basket.h"
#include "game/level/hazards/Bouncers.h"
#include "game/level/items/ItemReleaser.h"

// Objects that make a basket worth more, or help to score one.

// A bunch of nuts: each player that flies past takes one. The nut taken last is the first to grow back, and the next to be taken.
class BasketObjectsReleaser : public ItemReleaser {
public:
    BasketObjectsReleaser() { m_ItemType = ItemType::StickyScoreAddition; }
    void OnFrame() override;

protected:
    bool MayTake(const ServerPlayer& player) const override // no nuts between a basket and the respawn
    {
        return player.CanScore() && !player.HasTypeOfItem(ItemType::StickyScoreAddition);
    }
    void RespawnNextObject() override;
    bool RestartsTimer() const override { return !m_HidenObjectsStack.empty(); }

private:
    Ref<SceneObject> m_Sign; // shows what a nut is worth while there are any; may be null

    CLASS(BasketObjectsReleaser, ItemReleaser, m_Sign)
};

// The pupils in the eyes of the hoop's board. They follow the nearest ape in flight.
class BasketBoardEyes : public InLevel<BRGameObject, IBasketSceneContextInjector> {
public:
    void OnFrame() override;

private:
    Vector3 WhatItSees() const;

    float m_Reach = .1f; // metres that they can move from the centre

    CLASS(BasketBoardEyes, BRGameObject, m_Reach)
};

// A drum that throws apes up. For a while, their baskets count twice.
class BasketBouncingBongo : public InLevel<GlowingBouncingBongo, IBasketSceneContextInjector> {
protected:
    void OnInit() override;
    void GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint) override;
    float DownFactor() const override { return basketSceneContext->BasketRules()->BongoDownFactor; }
    float GetGlowingDuration() const override { return basketSceneContext->BasketRules()->GlowingBasketDuration; }

    CLASS(BasketBouncingBongo, GlowingBouncingBongo)
};

// A plant that throws apes up, without making their baskets count twice.
class BasketBouncingPlant : public InLevel<GenericFartPlant, IBasketSceneContextInjector> {
protected:
    void GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint) override;
    float DownFactor() const override { return basketSceneContext->BasketRules()->BongoDownFactor; }

    CLASS(BasketBouncingPlant, GenericFartPlant)
};
