#pragma once
#include "engine/ui/Graphic.h"
#include "game/loc/Localizers.h"

// How it went for the player: a medal with the place, and the stars of the game.
class GameResult : public Component {
public:
    void SetPlace(int place); // 1 to 4; 0: there is none
    void SetStars(int count); // until this has been shown

    void OnDisable() override { SetStars(0); }

private:
    Ref<Image> m_Medal;
    std::vector<Color> m_MedalColors; // the first place first
    Ref<BriLocTextLocalizer> m_PlaceText;
    std::vector<Ref<SceneObject>> m_Stars;

    CLASS(GameResult, Component, m_Medal, m_MedalColors, m_PlaceText, m_Stars)
};
