#pragma once
#include "Basket.h"
#include "game/level/hazards/Bouncers.h"
#include "game/level/items/ItemReleaser.h"

// What makes a basket worth more, or leads to one.

// A bunch of nuts: one for each who flies by. The last one taken is the first to grow again, and the next to be taken.
class BasketObjectsReleaser : public ItemReleaser {
public:
    BasketObjectsReleaser() { m_ItemType = ItemType::StickyScoreAddition; }
    void OnFrame() override;

protected:
    bool MayTake(const ServerPlayer& player) const override // not after a basket either, until it is back
    {
        return player.CanScore() && !player.HasTypeOfItem(ItemType::StickyScoreAddition);
    }
    void RespawnNextObject() override;
    bool CountsOn() const override { return !m_HidenObjectsStack.empty(); }

private:
    Ref<SceneObject> m_Sign; // says what one is worth, as long as there is any; may be none

    CLASS(BasketObjectsReleaser, ItemReleaser, m_Sign)
};

// The board's pupils: they follow whoever flies.
class BasketBoardEyes : public InLevel<BRGameObject, IBasketSceneContextInjector> {
public:
    void OnFrame() override;

private:
    Vector3 WhatItSees() const;

    float m_Reach = .1f; // metres that they can turn aside

    CLASS(BasketBoardEyes, BRGameObject, m_Reach)
};

// A drum: throws apes up, and for a while their baskets count twice.
class BasketBouncingBongo : public InLevel<GlowingBouncingBongo, IBasketSceneContextInjector> {
protected:
    void OnInit() override;
    void GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint) override;
    float DownFactor() const override { return basketSceneContext->BasketRules()->BongoDownFactor; }
    float GetGlowingDuration() const override { return basketSceneContext->BasketRules()->GlowingBasketDuration; }

    CLASS(BasketBouncingBongo, GlowingBouncingBongo)
};

// A plant that only throws them.
class BasketBouncingPlant : public InLevel<GenericFartPlant, IBasketSceneContextInjector> {
protected:
    void GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint) override;
    float DownFactor() const override { return basketSceneContext->BasketRules()->BongoDownFactor; }

    CLASS(BasketBouncingPlant, GenericFartPlant)
};
