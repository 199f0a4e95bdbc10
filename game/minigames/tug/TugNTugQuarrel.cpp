#include "TugNTugQuarrel.h"
#include "game/foundation/Extensions.h"
#include "game/fx/ParticleHelper.h"
#include "game/ui/host/GenericPlayerSpeechBubble.h"
#include "TugNTugCoopObject.h"
#include "TugNTugFlying.h"
#include "TugNTugPlayer.h"

REGISTER(TugNTugQuarrel)

void TugNTugQuarrel::OnCreate()
{
    Inject(tugNTugSceneContext, *object);
    BREvents::AddListener(this, &TugNTugQuarrel::OnDisputed);
}

void TugNTugQuarrel::OnFirstFrame()
{
    if (!m_Bubble)
        return;
    for (Shouter& shouter : m_Shouters)
        shouter.bubble = Instantiate(m_Bubble, tugNTugSceneContext->transform())->Get<GenericPlayerSpeechBubble>();
}

void TugNTugQuarrel::OnDisputed(const TugNTugCoopDisputedStart& event)
{
    if (event.Team != object->InChildren<TugNTugCoopObject>(true)->Team || IsBallNear())
        return;
    Clash();
    if (!m_Bubble || Time::game < m_PeaceUntil)
        return;
    constexpr float listens = 2; // seconds in which the other team does not shout, because shouts on both sides would say nothing
    for (const Ref<TugNTugQuarrel>& other : FindAll<TugNTugQuarrel>())
        other->m_PeaceUntil = std::max(other->m_PeaceUntil, Time::game + listens);
    m_PeaceUntil = Time::game + m_Rest;
    StartRoutine(QuarrelCR());
}

void TugNTugQuarrel::Clash() const
{
    if (m_Creak != AudioList::Sounds::NONE)
        AudioHelper::PlayAudio(m_Creak);
    if (m_CloudPlace)
        ParticleHelper::PlayParticleSystem(m_Cloud, m_CloudPlace->Position(), Up, -1, false, m_CloudPlace);
}

// True if a ball is about to be hit, or just was. Then both players pull at the same time on purpose.
bool TugNTugQuarrel::IsBallNear() const
{
    constexpr float near = 4.3f, soon = .35f; // `near`: metres; `soon`: seconds for which a shield stays strong after both have pulled
    const auto isNear = [&](const Ref<TugNTugFlying>& flying) {
        const float reach = std::max(near, soon * glm::length(flying->OldVelocity()));
        return glm::distance(flying->transform().Position(), transform().Position()) < reach;
    };
    return std::ranges::any_of(FindAll<TugNTugFlying>(), isNear);
}

Routine TugNTugQuarrel::QuarrelCR()
{
    constexpr float answersAfter = .3f; // seconds
    const auto shared = object->InChildren<TugNTugCoopObject>();
    m_Shouters[0].player = shared->HandleLeft()->Player();
    m_Shouters[1].player = shared->HandleRight()->Player();
    if (Random::cosmetic.Range(0, 2))
        std::swap(m_Shouters[0], m_Shouters[1]);
    for (Shouter& shouter : m_Shouters) {
        co_await NextFrame(); // so that this face replaces the one for pulling
        if (shouter.player && !shouter.player->ShowsFeelings())
            Shout(shouter);
        co_await Seconds(answersAfter);
    }
}

void TugNTugQuarrel::Shout(Shouter& shouter)
{
    constexpr float lasts = 1.1f;                                    // seconds
    static const std::vector<std::string> words{"!!!", "?!", "!?!"}; // the same in every language
    shouter.bubble->ShowMessage(RandomOf(words, Random::cosmetic), lasts);
    shouter.player->SetAnimationTrigger("Quarrel");
    shouter.player->PlayRididIpecificAudio(AudioList::Sounds::CHS_DUMMY_COLLISION);
}

// Keeps the bubbles beside the players' heads, towards the field. Above a head, a bubble would hide the partner's face.
void TugNTugQuarrel::OnFrame()
{
    if (Time::game >= m_PeaceUntil) // the last bubbles have disappeared by then
        return;
    constexpr float above = .5f, inwards = 1.3f; // metres
    const Vector3 beside = Up * above - transform().Forward() * inwards;
    const bool isBallNear = IsBallNear();
    for (const Shouter& shouter : m_Shouters)
        if (shouter.player) {
            const auto head = shouter.player->Puppet->GetBoneTransform(AvatarSkeletonInfo::SkeletonBones::HEAD);
            const float side = glm::dot(shouter.player->transform().Position() - transform().Position(), transform().Right());
            const Vector3 outwards = transform().Right() * std::copysign(m_Apart, side);
            shouter.bubble->transform().SetPosition(head->transform().Position() + beside + outwards);
            if (isBallNear || shouter.player->ShowsFeelings()) // a ball that comes near ends the quarrel, and so does a goal
                shouter.bubble->HideMessage();
        }
}
