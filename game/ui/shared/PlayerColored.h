#pragma once
#include "engine/ui/Label.h"
#include "game/session/PlayerData.h"

// Whatever takes a player's colours. Screens hand a player to all of these below them, and again when colours have changed.
struct IPlayerColored {
    virtual ~IPlayerColored() = default;
    virtual void SetPlayer(Ref<PlayerData> player) = 0;
};

// A thing in a player's colours: all of these parts from there down.
template<class Part = IPlayerColored>
void PaintFor(const Ref<PlayerData>& player, const SceneObject& thing, bool alsoInactive = false)
{
    for (const Ref<Part>& part : thing.AllInChildren<Part>(alsoInactive))
        part->SetPlayer(player);
}

// Which of a player's colours.
enum class PlayerColorType { AvatarColor, UIPrimaryColor, UISecondaryColor, PaintColor };
std::optional<Color> ColorOf(const Ref<PlayerData>& player, PlayerColorType type); // none without a player or its colours

// A player as menus know it: the console's pad is one too, without a record.
struct PlayerInfo {
    std::string Guid;
    ::Color Color;
};

// Gives graphics the colour of a player: certain ones, or all from here down. Each kind of graphic has a class of its own below.
class PlayerColoredBase : public BRGameObject, public IPlayerColored {
public:
    void SetPlayer(Ref<PlayerData> player) override;
    void SetPlayerColor(Color color); // as soon as it is active
    void SetColor(Color color);       // at once

    void OnEnable() override;

protected:
    virtual std::vector<Ref<Graphic>> Graphics() const = 0;
    template<class T>
    std::vector<Ref<Graphic>> Choose(const std::vector<Ref<T>>& specific) const;

    Color m_defaultColor; // of whoever has none
    bool b_AffectChildren = true;
    PlayerColorType m_ColorType = PlayerColorType::AvatarColor; // paint is not for these

private:
    std::optional<Color> m_WaitingColor;

    CLASS(PlayerColoredBase, BRGameObject, m_defaultColor, b_AffectChildren, m_ColorType)
};

class PlayerColoredGraphic : public PlayerColoredBase {
    std::vector<Ref<Graphic>> Graphics() const override;
    std::vector<Ref<Graphic>> m_specificComponents;

    CLASS(PlayerColoredGraphic, PlayerColoredBase, m_specificComponents)
};
class PlayerColoredImage : public PlayerColoredBase {
    std::vector<Ref<Graphic>> Graphics() const override;
    std::vector<Ref<Image>> m_specificComponents;

    CLASS(PlayerColoredImage, PlayerColoredBase, m_specificComponents)
};
class PlayerColoredLabel : public PlayerColoredBase {
    std::vector<Ref<Graphic>> Graphics() const override;
    std::vector<Ref<PlainLabel>> m_specificComponents;

    CLASS(PlayerColoredLabel, PlayerColoredBase, m_specificComponents)
};
class PlayerColoredTextMesh : public PlayerColoredBase {
    std::vector<Ref<Graphic>> Graphics() const override;
    std::vector<Ref<RichLabel>> m_specificComponents;

    CLASS(PlayerColoredTextMesh, PlayerColoredBase, m_specificComponents)
};

// For images that paint colours are for too. Colours them at once, active or not.
class PlayerColoredUISprite : public BRGameObject, public IPlayerColored {
public:
    void SetPlayer(Ref<PlayerData> player) override;
    void SetColor(Color color);

private:
    Color m_defaultColor;
    std::vector<Ref<Image>> m_specificComponents;
    bool b_AffectChildren = true;
    PlayerColorType m_ColorType = PlayerColorType::AvatarColor;

    CLASS(PlayerColoredUISprite, BRGameObject, m_defaultColor, m_specificComponents, b_AffectChildren, m_ColorType)
};

// A picture of its own for each colour of player.
class PlayerDependentImage : public BRGameObject, public IPlayerColored {
public:
    Ref<Sprite> BlueSprite, PurpleSprite, GreenSprite, OrangeSprite, DefaultSprite;

    void SetPlayer(Ref<PlayerData> player) override;

    CLASS(PlayerDependentImage, BRGameObject, BlueSprite, PurpleSprite, GreenSprite, OrangeSprite, DefaultSprite)
};
