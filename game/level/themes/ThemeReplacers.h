#pragma once
#include "engine/render/Renderer.h"
#include "engine/ui/Graphic.h"
#include "game/framework/level/SceneContext.h"

// Replace materials, images and objects with the variant for the current theme, which is the world in which the level is played. If a list
// has no entry for the theme, nothing is replaced. If it has several, the first one is used. For assets that exist in every world you need
// no replacer: `world/Wall` is the current world's `Wall`.
struct ReplaceMaterialByTheme {
    ETheme Theme = ETheme::UNIVERSAL;
    Ref<Material> Value;
    RECORD(Theme, Value)
};
struct ReplaceSpriteByTheme {
    ETheme Theme = ETheme::UNIVERSAL;
    Ref<Sprite> Value;
    RECORD(Theme, Value)
};
struct ReplaceObjectByTheme {
    ETheme Theme = ETheme::UNIVERSAL;
    std::vector<Ref<SceneObject>> Prefab; // one is chosen at random
    RECORD(Theme, Prefab)
};

template<class Row>
const Row* RowOfTheme(const std::vector<Row>& rows, ETheme theme)
{
    const auto found = std::ranges::find(rows, theme, &Row::Theme);
    return found == rows.end() ? nullptr : &*found;
}

// Lets code look up the material for a theme.
struct MaterialByTheme {
    std::vector<ReplaceMaterialByTheme> m_ReplaceSetup;

    Ref<Material> GetMaterial(ETheme theme) const;
    RECORD(m_ReplaceSetup)
};

// Changes components of type `T` before the level's first frame: the listed ones. If none are listed: all on its object and its
// descendants, or only the one on its object if `m_AffectChildren` is false.
template<class T>
class ThemeReplacerBase : public BRGameObject, public ISceneContextInjector {
public:
    void OnFirstFrame() override
    {
        Inject(sceneContext, *object);
        Replace();
    }

    void Replace()
    {
        const Shared<MinigameConfig> config = sceneContext ? sceneContext->Config() : Shared<MinigameConfig>();
        if (!config)
            return;
        for (const Ref<T>& component : Chosen())
            if (component)
                Replace(*component, config->Theme);
    }

protected:
    virtual void Replace(T& component, ETheme theme) = 0;

    std::vector<Ref<T>> m_SpecificComponents;
    bool m_AffectChildren = true;

private:
    std::vector<Ref<T>> Chosen() const
    {
        if (!m_SpecificComponents.empty())
            return m_SpecificComponents;
        return m_AffectChildren ? object->template AllInChildren<T>(true) : std::vector{object->template Get<T>()};
    }
};

class ThemeReplacerMaterial : public ThemeReplacerBase<Renderer> {
protected:
    void Replace(Renderer& renderer, ETheme theme) override;

private:
    std::vector<int> m_MaterialIndexesToReplace; // empty: all materials of the first renderer
    std::vector<ReplaceMaterialByTheme> m_ReplaceSetup;

    CLASS(ThemeReplacerMaterial, BRGameObject, m_SpecificComponents, m_AffectChildren, m_MaterialIndexesToReplace, m_ReplaceSetup)
};

class ThemeReplacerImage : public ThemeReplacerBase<Image> {
protected:
    void Replace(Image& image, ETheme theme) override;

private:
    std::vector<ReplaceSpriteByTheme> m_ReplaceSetup;

    CLASS(ThemeReplacerImage, BRGameObject, m_SpecificComponents, m_AffectChildren, m_ReplaceSetup)
};

// Replaces placeholder objects with instances of the theme's template, once.
class ThemeReplacerGameObject : public BRGameObject, public ISceneContextInjector {
public:
    void Replace(); // does nothing once it has succeeded

    void OnCreate() override;

private:
    std::vector<Ref<SceneObject>> m_ObjectsToReplace;
    std::vector<ReplaceObjectByTheme> m_ReplaceSetup;

    std::vector<Ref<SceneObject>> m_ReplacedObjects;
    bool m_Replaced = false;

    CLASS(ThemeReplacerGameObject, BRGameObject, m_ObjectsToReplace, m_ReplaceSetup)
};

// Shows the current theme's icon.
class GenericThemeIconReplacer : public BRGameObject, public ISceneContextInjector {
public:
    Ref<Image> IconFrame, IconDecal;

    void ForceUpdate();

    void OnFirstFrame() override;

    CLASS(GenericThemeIconReplacer, BRGameObject, IconFrame, IconDecal)
};
