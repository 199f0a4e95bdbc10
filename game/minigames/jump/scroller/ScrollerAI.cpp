#include "ScrollerAI.h"
#include "RunJumpCollectibleItem.h"
#include "ScrollerPlayer.h"

REGISTER(ScrollerAI)

void ScrollerAI::Look()
{
    constexpr float sight = 6; // metres
    m_Bananas.clear();
    for (const Ref<RunJumpCollectibleItem>& banana : FindAll<RunJumpCollectibleItem>())
        if (const Vector3 place = banana->transform().Position(); glm::distance(place, Runner().MovableRoot()->Position()) < sight)
            m_Bananas.push_back(place);
}

float ScrollerAI::Worth(const Prediction& prediction) const
{
    constexpr float belly = .8f, atHand = .9f; // metres
    constexpr float greed = .6f;               // metres of height that a banana is worth to it
    const auto isMet = [&](Vector3 banana) {
        return std::ranges::any_of(prediction,
                                   [&](const Moment& moment) { return glm::distance(moment.feet + Up * belly, banana) < atHand; });
    };
    return InLevel::Worth(prediction) + greed * static_cast<float>(std::ranges::count_if(m_Bananas, isMet));
}

// Swimmers press without hesitation, because a single stroke leads nowhere.
float ScrollerAI::Reluctance() const { return Player.As<ScrollerPlayer>()->Swims() ? -1 : InLevel::Reluctance(); }
