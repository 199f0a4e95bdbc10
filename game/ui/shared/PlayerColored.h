#pragma once
#include "engine/ui/Label.h"
#include "game/session/PlayerData.h"

// Anything that can show a player's colours. Screens pass the player to all such components below them, and again when colours change.
struct IPlayerColored {
    virtual ~IPlayerColored() = default;
    virtual void SetPlayer(Ref<PlayerData> player) = 0;
};

// Applies a player's colours to all components of type Part on `thing` and its children.
template<class Part = IPlayerColored>
void ApplyPlayerColors(const Ref<PlayerData>& player, const SceneObject& thing, bool alsoInactive = false)
{
    for (const Ref<Part>& part : thing.AllInChildren<Part>(alsoInactive))
        part->SetPlayer(player);
}

// Which of a player's colours.
enum class PlayerColorType { AvatarColor, UIPrimaryColor, UISecondaryColor, PaintColor };
std::optional<Color> ColorOf(const Ref<PlayerData>& player, PlayerColorType type); // nullopt if the player or its avatar is null

// A player, as seen by menus. The console's gamepad counts as one too, although it has no PlayerData.
struct PlayerInfo {
    std::string Guid;
    ::Color Color;
};

// Applies a player's colour to graphics: to the listed ones, or to all on this object and its children. The subclasses below each handle
// one type of graphic.
class PlayerColoredBase : public BRGameObject, public IPlayerColored {
public:
    void SetPlayer(Ref<PlayerData> player) override;
    void SetPlayerColor(Color color); // applied as soon as the object is active
    void SetColor(Color color);       // applied at once

    void OnEnable() override;

protected:
    virtual std::vector<Ref<Graphic>> Graphics() const = 0;
    template<class T>
    std::vector<Ref<Graphic>> Choose(const std::vector<Ref<T>>& specific) const;

    Color m_defaultColor; // for players without a colour
    bool b_AffectChildren = true;
    PlayerColorType m_ColorType = PlayerColorType::AvatarColor; // PaintColor is not supported here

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

// Colours images. Unlike the classes above, it supports PaintColor and applies colours even while inactive.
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

// Shows a different sprite for each player colour.
class PlayerDependentImage : public BRGameObject, public IPlayerColored {
public:
    Ref<Sprite> BlueSprite, PurpleSprite, GreenSprite, OrangeSprite, DefaultSprite;

    void SetPlayer(Ref<PlayerData> player) override;

    CLASS(PlayerDependentImage, BRGameObject, BlueSprite, PurpleSprite, GreenSprite, OrangeSprite, DefaultSprite)
};
