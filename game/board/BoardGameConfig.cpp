#include "BoardGameConfig.h"

REGISTER(BoardGameConfig)

std::string BoardTile::ToString() const
{
    return Format("{{Mechanic = {0}, Theme = {1}, game = {2}}}", EnumValue(Mechanic).Name(), EnumValue(Theme).Name(), GameToPlay);
}

BoardGameConfig::TheDieConfig BoardGameConfig::GetTheDieConfigForTheme(ETheme theme) const
{
    const auto found = std::find_if(Dice.begin(), Dice.end(), [=](const TheDieConfig& die) { return die.Theme == theme; });
    if (found != Dice.end())
        return *found;
    return {.Faces = {ONE_STAR, TWO_STARS, THREE_STARS, FOUR_STARS, OPPONENTS_MINUS_ONE, LEADER_MINUS_THREE}};
}
