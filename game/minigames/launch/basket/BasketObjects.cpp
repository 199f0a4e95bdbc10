#include "BasketObjects.h"

REGISTER(BasketObjectsReleaser)
REGISTER(BasketBouncingBongo)
REGISTER(BasketBouncingPlant)

static float FactorOf(const Transform& skin, BasketServerSceneContext& level)
{
    return skin.Up().y > 0 ? 1 : level.BasketRules()->BongoDownFactor;
}

void BasketBouncingBongo::OnInit()
{
    InLevel::OnInit();
    const RandomSpan& force = basketSceneContext->BasketRules()->BongoExtraForce;
    m_ExtraForceSpan = {force.Min, force.Max};
}

void BasketBouncingBongo::GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint)
{
    GlowingBouncingBongo::GiveForce(force, player, hitPoint);
    StartRoutine(player.Puppet->GiveImpulsToMuslesByGroupCR(RagdollMuscleGroup::Spine, Directed(force), true, "Flying"));
}

float BasketBouncingBongo::GetPositionForceFactor() const { return FactorOf(transform(), *basketSceneContext); }
float BasketBouncingPlant::GetPositionForceFactor() const { return FactorOf(transform(), *basketSceneContext); }
