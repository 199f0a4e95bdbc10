#include "ThemeReplacers.h"
#include "engine/data/Resources.h"
#include "game/foundation/Extensions.h"
#include "game/session/TarvoxenSettings.h"

REGISTER(ThemeReplacerMaterial)
REGISTER(ThemeReplacerImage)
REGISTER(ThemeReplacerGameObject, Replace)
REGISTER(GenericThemeIconReplacer, ForceUpdate)

Ref<Material> MaterialByTheme::GetMaterial(ETheme theme) const
{
    const auto row = RowOfTheme(m_ReplaceSetup, theme);
    return row ? row->Value : Ref<Material>();
}

void ThemeReplacerMaterial::Replace(Renderer& renderer, ETheme theme)
{
    const auto row = RowOfTheme(m_ReplaceSetup, theme);
    if (!row)
        return;
    std::vector<Ref<Material>> materials;
    for (size_t i = 0; i < renderer.MaterialCount(); ++i)
        materials.push_back(renderer.MaterialToDraw(i));
    if (m_MaterialIndexesToReplace.empty())
        for (size_t i = 0; i < materials.size(); ++i)
            m_MaterialIndexesToReplace.push_back(static_cast<int>(i));
    for (const int index : m_MaterialIndexesToReplace)
        if (index >= 0 && index < static_cast<int>(materials.size()))
            materials[index] = row->Value;
        else
            D::CoreError("ThemeReplacerMaterial [" + renderer.object->name + "] : Not valid material index!");
    renderer.SetMaterials(std::move(materials));
}

void ThemeReplacerImage::Replace(Image& image, ETheme theme)
{
    if (const auto row = RowOfTheme(m_ReplaceSetup, theme))
        image.picture = row->Value;
}

void ThemeReplacerGameObject::OnCreate()
{
    BRGameObject::OnCreate();
    Inject(sceneContext, *object);
    Replace();
}

void ThemeReplacerGameObject::Replace()
{
    if (m_Replaced)
        return;
    const Shared<MinigameConfig> config = sceneContext ? sceneContext->Config() : Shared<MinigameConfig>();
    if (!config)
        return D::CoreError("Theme replacer : Scene config is not ready!");
    const auto row = RowOfTheme(m_ReplaceSetup, config->Theme);
    const Ref<SceneObject> chosen = row ? RandomOf(row->Prefab) : Ref<SceneObject>();
    if (!chosen || m_ObjectsToReplace.empty())
        return;
    for (const Ref<SceneObject>& placeholder : m_ObjectsToReplace) {
        if (!placeholder)
            continue;
        const Transform& place = placeholder->transform();
        const Ref<SceneObject> made = Instantiate(chosen, place.Parent());
        made->transform().SetLocalPosition(place.LocalPosition());
        made->transform().SetLocalScale(place.LocalScale());
        made->transform().SetLocalRotation(place.LocalRotation());
        m_ReplacedObjects.push_back(made);
        Destroy(placeholder);
    }
    m_Replaced = true;
}

void GenericThemeIconReplacer::OnFirstFrame()
{
    Inject(sceneContext, *object);
    ForceUpdate();
}

void GenericThemeIconReplacer::ForceUpdate()
{
    const Shared<MinigameConfig> config = sceneContext ? sceneContext->Config() : Shared<MinigameConfig>();
    if (!config)
        return;
    const Ref<ThemeAssetSettings> pictures = TarvoxenSettings::ThemeIconSettings();
    if (IconFrame)
        IconFrame->picture = pictures->GetBackgroundIconForTheme(config->Theme);
    if (IconDecal)
        IconDecal->picture = pictures->GetDecalIconForTheme(config->Theme);
}
