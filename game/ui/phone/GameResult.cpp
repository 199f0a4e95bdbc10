#include "GameResult.h"

REGISTER(GameResult)

void GameResult::SetPlace(int place)
{
    static constexpr std::array names{"GEN_FIRST", "GEN_SECOND", "GEN_THIRD", "GEN_FOURTH"};
    const bool isKnown = place >= 1 && place <= static_cast<int>(names.size());
    m_Medal->object->SetActive(isKnown);
    if (!isKnown)
        return;
    m_Medal->color = m_MedalColors.at(place - 1);
    m_PlaceText->SetText(names[place - 1]);
}

void GameResult::SetStars(int count)
{
    for (size_t i = 0; i < m_Stars.size(); ++i)
        m_Stars[i]->SetActive(static_cast<int>(i) < count);
}
