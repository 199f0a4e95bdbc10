#include "TugNTugParts.h"
#include "game/characters/PlayerRenderers.h"
#include "TugNTugCoopObject.h"
#include "TugNTugPlayer.h"

REGISTER(TugNTugArrow)
REGISTER(TugNTugSpring)
REGISTER(TugNTugGrounded)
REGISTER(TugNTugHolderColor)

// Limits the arrow's distance from the middle of the court. Only x matters, because shared objects slide along x.
void TugNTugArrow::OnFrame()
{
    transform().SetLocalPosition(m_Place);
    const Vector3 place = transform().Position();
    transform().SetPosition({std::clamp(place.x, -m_Widest, m_Widest), place.y, place.z});
}

void TugNTugArrow::SetColor(Color playerColor, float deltaAlpha)
{
    m_Active = playerColor;
    m_Inactive = playerColor.WithAlpha(playerColor.a - deltaAlpha);
    if (!m_Animator)
        m_Animator = object->Get<Animator>();
    Paint();
}

void TugNTugArrow::SetState(bool pulls)
{
    m_State = pulls;
    Paint();
    if (m_Animator)
        m_Animator->SetTrigger(pulls ? "Active" : "Inactive");
}

void TugNTugArrow::Paint() const
{
    if (m_Exclamation) // before the loop, which skips inactive objects
        m_Exclamation->SetActive(m_State);
    for (const auto& part : object->AllInChildren<PlayerColoredRenderer>())
        part->SetColor(m_State ? m_Active : m_Inactive);
}

void TugNTugSpring::OnPhysicsStep()
{
    if (m_Middle)
        object->Get<RigidBody>()->AddForce((*m_Middle - transform().Position()) * m_Strength, ForceMode::Acceleration);
}

void TugNTugGrounded::OnContactStart(const Contact& contact)
{
    if (tugNTugSceneContext->TugNTugRules()->GroundLayer.Has(contact.object->layer))
        m_Touching.emplace_back(contact.own, contact.collider);
}

void TugNTugGrounded::OnContactEnd(const Contact& contact) { std::erase(m_Touching, std::pair(contact.own, contact.collider)); }

// Ground that breaks away raises no contact end event, and neither does a player who lets go. So first forget colliders that are gone.
bool TugNTugGrounded::IsGrounded()
{
    const auto isGone = [](const Ref<Collider>& one) { return !one || !one->IsActiveAndEnabled(); };
    std::erase_if(m_Touching, [&](const auto& pair) { return isGone(pair.first) || isGone(pair.second); });
    return !m_Touching.empty();
}

void TugNTugHolderColor::OnBothPlayers(const TugNTugCoopBothPlayersInitialized& event)
{
    Ref<TugNTugCoopObject> shared = object->InParents<TugNTugCoopObject>();
    if (!shared && event.Team == m_Team) {
        const auto& all = object->InParents<TugNTugServerSceneContext>()->TugNTugCoopObjects();
        shared = *std::find_if(all.begin(), all.end(), [&](const auto& one) { return one->Team == event.Team; });
    }
    if (!shared || shared->Team != event.Team)
        return;
    const auto player = (m_IsRight ? shared->HandleRight() : shared->HandleLeft())->Player();
    ApplyPlayerColors(player->playerData, *object);
}
