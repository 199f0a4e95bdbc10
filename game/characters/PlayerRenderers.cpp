#include "PlayerRenderers.h"
#include "game/foundation/D.h"

REGISTER(PlayerColoredRenderer)
REGISTER(PlayerMaterialRenderer)

void RendererChoice::ForEach(const SceneObject& from, const std::function<void(Renderer&, size_t)>& change) const
{
    std::vector<Ref<Renderer>> renderers = specific;
    if (specific.empty())
        renderers = affectChildren ? from.AllInChildren<Renderer>(true) : from.GetAll<Renderer>();
    for (const Ref<Renderer>& renderer : renderers) {
        if (!renderer)
            continue; // one of the specific renderers was destroyed
        if (onlyFirst) {
            change(*renderer, 0);
            continue;
        }
        for (int index : indexes)
            if (index >= 0 && index < static_cast<int>(renderer->MaterialCount()))
                change(*renderer, index);
            else
                D::CoreError("Not valid idx!");
    }
}

void PlayerColoredRenderer::SetPlayer(Ref<PlayerData> player) { SetColor(ColorOf(player, m_ColorType).value_or(m_defaultColor)); }

void PlayerColoredRenderer::SetColor(Color color)
{
    RendererChoice{m_specificComponents, b_AffectChildren, m_OnlyColorFirstMaterial, m_MaterialIndexesToColor}.ForEach(
        *object, [&](Renderer& renderer, size_t index) {
            if (const Ref<Material> material = index == 0 ? renderer.material() : renderer.materials().at(index))
                m_ColorName.empty() ? void(material->color = color) : material->Set(m_ColorName, color);
        });
}

void PlayerMaterialRenderer::SetPlayer(Ref<PlayerData> player)
{
    if (player)
        SetAvatarInfo(player->Avatar());
}

void PlayerMaterialRenderer::SetAvatarInfo(Ref<AvatarInfo> info)
{
    if (info)
        SetMaterial(info->GetAvatarMaterial(m_MaterialType));
}

void PlayerMaterialRenderer::SetMaterial(Ref<Material> material)
{
    RendererChoice{m_specificComponents, b_AffectChildren, m_OnlyFirstMaterial, m_MaterialIndexes}.ForEach(
        *object, [&](Renderer& renderer, size_t index) {
            std::vector<Ref<Material>> materials;
            for (size_t i = 0; i < renderer.MaterialCount(); ++i)
                materials.push_back(i == index ? material : renderer.MaterialToDraw(i));
            renderer.SetMaterials(std::move(materials));
        });
}
