#include "LastKick.h"
#include "game/audio/AudioHelper.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/fx/ParticleHelper.h"

REGISTER(LastKick)

Ref<ServerPlayer> LastKick::ByTeam(EPlayerTeam team) const
{
    const auto found = m_LastOfTeam.find(team);
    return found == m_LastOfTeam.end() ? nullptr : found->second;
}

void LastKick::Forget()
{
    m_LastOfTeam.clear();
    if (m_Rim)
        m_Rim->SetPlayer(nullptr);
}

void LastKick::OnContactStart(const Contact& contact)
{
    if (const Ref<ServerPlayer> player = contact.object->InParents<ServerPlayer>())
        Touch(*player, contact);
}

void LastKick::Touch(ServerPlayer& player)
{
    m_LastOfTeam[player.Team] = &player;
    const Color color = player.avatarInfo->AvatarColor();
    if (m_Rim)
        m_Rim->SetColor(color);
    m_Ribbon->startColor = color.WithAlpha(.9f);
    m_Ribbon->endColor = color.WithAlpha(0);
}

void LastKick::Touch(ServerPlayer& player, const Contact& at)
{
    Touch(player);
    constexpr float hard = 3, again = .3f; // hard: metres per second; again: seconds
    if (Time::game < m_QuietUntil || glm::length(at.relativeVelocity) < hard)
        return;
    m_QuietUntil = Time::game + again;
    Celebrate(player, at.points[0].position);
}

void LastKick::Celebrate(ServerPlayer& player, Vector3 at)
{
    constexpr float behindApes = .9f; // metres
    const Vector3 toCamera = ParticleHelper::ToCamera(at);
    const ParticleHelper::PlayConfig stars{.Name = "Ball kicked", .Position = at - toCamera * behindApes, .NormalVector = toCamera};
    if (const auto kick = ParticleHelper::PlayParticleSystem(stars))
        kick->SetPlayerColor(player);
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_BALL_HIT);
    player.Puppet->Squash(.2f);
}
