#include "BasketObjects.h"

REGISTER(BasketObjectsReleaser)
REGISTER(BasketBoardEyes)
REGISTER(BasketBouncingBongo)
REGISTER(BasketBouncingPlant)

void BasketObjectsReleaser::OnFrame()
{
    ItemReleaser::OnFrame();
    if (m_Sign)
        m_Sign->SetActive(!m_VisibleObjectsStack.empty());
}

void BasketObjectsReleaser::RespawnNextObject()
{
    m_VisibleObjectsStack.insert(m_VisibleObjectsStack.begin(), m_HidenObjectsStack.back());
    m_HidenObjectsStack.pop_back();
    m_VisibleObjectsStack.front()->SetActive(true);
}

// Position of the nearest flying ape, or of the ledge if that is nearer.
Vector3 BasketBoardEyes::WhatItSees() const
{
    Vector3 seen{-20, 0, 0};
    const Vector3 here = transform().Position();
    for (const Ref<ServerPlayer>& player : basketSceneContext->PlayerManager()->Players())
        if (const Vector3 place = player->MovableRoot()->Position();
            player->IsInState(GolfShootingPlayer::IN_AIR) && glm::distance(place, here) < glm::distance(seen, here))
            seen = place;
    return seen;
}

void BasketBoardEyes::OnFrame()
{
    constexpr float quick = .6f; // metres per second
    Vector3 way = WhatItSees() - transform().Position();
    way.z = 0;
    const Vector3 aside = transform().Parent()->ToLocalVector(Normalize(way) * m_Reach);
    transform().SetLocalPosition(MoveTowards(transform().LocalPosition(), {aside.x, aside.y, 0}, quick * Time::delta));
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

void BasketBouncingPlant::GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint)
{
    D::GameLogFormat("GiveForce ({0:F1}, {1:F1}, {2:F1})", force.x, force.y, force.z);
    InLevel::GiveForce(force, player, hitPoint);
}
