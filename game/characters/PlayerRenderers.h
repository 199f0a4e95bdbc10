#pragma once
#include "engine/render/Renderer.h"
#include "game/ui/shared/PlayerColored.h"

// Selects the renderers that take a player's colour or material: the `specific` ones, or all of an object and its children, or only the
// object's own. Also selects which of their materials change: only the first one, or those at `indexes`.
struct RendererChoice {
    std::vector<Ref<Renderer>> specific;
    bool affectChildren = true, onlyFirst = true;
    std::vector<int> indexes;

    void ForEach(const SceneObject& from, const std::function<void(Renderer& renderer, size_t material)>& change) const;
};

// Gives an object that an ape wears or holds the player's colour.
class PlayerColoredRenderer : public Component, public IPlayerColored {
public:
    void SetPlayer(Ref<PlayerData> player) override;
    void SetColor(Color color);

private:
    Color m_defaultColor; // if the player has no colour
    std::vector<Ref<Renderer>> m_specificComponents;
    bool b_AffectChildren = true;
    bool m_OnlyColorFirstMaterial = true;
    std::vector<int> m_MaterialIndexesToColor; // used if m_OnlyColorFirstMaterial is false
    std::string m_ColorName;                   // shader value such as "_SecondColor"; empty: the main colour
    PlayerColorType m_ColorType = PlayerColorType::AvatarColor;

    CLASS(PlayerColoredRenderer, Component, m_defaultColor, m_specificComponents, b_AffectChildren, m_OnlyColorFirstMaterial,
          m_MaterialIndexesToColor, m_ColorName, m_ColorType)
};

// Gives an ape the fur, skin or hair of a player's colour.
class PlayerMaterialRenderer : public Component, public IPlayerColored {
public:
    void SetPlayer(Ref<PlayerData> player) override;
    void SetAvatarInfo(Ref<AvatarInfo> info);
    void SetMaterial(Ref<Material> material);

private:
    std::vector<Ref<Renderer>> m_specificComponents;
    bool b_AffectChildren = true;
    bool m_OnlyFirstMaterial = true;
    std::vector<int> m_MaterialIndexes; // used if m_OnlyFirstMaterial is false
    AvatarInfo::AvatarMaterialType m_MaterialType = AvatarInfo::AvatarMaterialType::NORMAL;

    CLASS(PlayerMaterialRenderer, Component, m_specificComponents, b_AffectChildren, m_OnlyFirstMaterial, m_MaterialIndexes, m_MaterialType)
};
