#include "PlayerProximityCheck.h"
#include "ServerPlayerManager.h"

REGISTER(PlayerProximityCheck)
REGISTER(PlayerBaseComponent)

void PlayerProximityCheck::OnCreate() { Inject(sceneContext, *object); }

static float Distance(const ServerPlayer& one, const ServerPlayer& other)
{
    return glm::distance(one.MovableRoot()->Position(), other.MovableRoot()->Position());
}

std::vector<Ref<ServerPlayer>> PlayerProximityCheck::GetAllPlayersWithinRangeUnsorted(int playerID, float range) const
{
    const Ref<ServerPlayerManager> manager = sceneContext->PlayerManager();
    const Ref<ServerPlayer> center = manager->GetPlayerFromIndex(playerID);
    std::vector<Ref<ServerPlayer>> near;
    if (center)
        for (const Ref<ServerPlayer>& player : manager->Players())
            if (player != center && player->Active && Distance(*player, *center) < range)
                near.push_back(player);
    return near;
}

void PlayerProximityCheck::CheckClosestPlayerWithinRangeForID(int playerID, float range)
{
    const std::vector<Ref<ServerPlayer>> near = GetAllPlayersWithinRangeUnsorted(playerID, range);
    Ref<ServerPlayer> closest;
    if (!near.empty()) {
        const ServerPlayer& center = *sceneContext->PlayerManager()->GetPlayerFromIndex(playerID);
        closest = *std::min_element(near.begin(), near.end(), [&](const Ref<ServerPlayer>& a, const Ref<ServerPlayer>& b) {
            return Distance(*a, center) < Distance(*b, center);
        });
    }
    if (closest == m_CurrentClosestPlayer || (!closest && !m_CurrentClosestPlayer))
        return;
    m_CurrentClosestPlayer = closest;
    BREvents::Raise(ClosestPlayerUpdate{.IDCompared = playerID, .closestPlayer = closest});
}

void PlayerBaseComponent::OnCreate()
{
    Inject(sceneContext, *object);
    m_ServerPlayer = object->Get<ServerPlayer>();
}

void PlayerBaseComponent::OnFirstFrame()
{
    if (m_ServerPlayer)
        m_AvatarView = m_ServerPlayer->AvatarView;
}

void PlayerBaseComponent::SetActive(bool active)
{
    if (active == b_Active)
        return;
    b_Active = active;
    OnSetActive();
}
