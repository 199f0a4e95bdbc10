#include "TarvoxenSettings.h"
#include "engine/data/Resources.h"
#include "game/foundation/RididiEnvironment.h"

REGISTER(FlowConfig)
REGISTER(ThemeAssetSettings)
REGISTER(TarvoxenSettings)

Ref<TarvoxenSettings> TarvoxenSettings::Instance()
{
    if (!m_Instance)
        m_Instance = Copy(Resources::Load<TarvoxenSettings>("Rules/Tarvoxen"));
    return m_Instance;
}

Ref<DebugConfig> TarvoxenSettings::DebugConfig()
{
    return RididiEnvironment::IsDevelopment() ? Instance()->DevelopmentDebugConfig : Instance()->ProductionDebugConfig;
}

const ThemeAssetsDefinition* ThemeAssetSettings::Find(ETheme theme) const
{
    const auto found = std::find_if(m_ThemeAssets.begin(), m_ThemeAssets.end(), [&](auto& row) { return row.Theme == theme; });
    return found == m_ThemeAssets.end() ? nullptr : &*found;
}

Ref<Sprite> ThemeAssetSettings::GetBackgroundIconForTheme(ETheme theme) const
{
    const ThemeAssetsDefinition* row = Find(theme);
    return row ? row->Background : nullptr;
}

Ref<Sprite> ThemeAssetSettings::GetDecalIconForTheme(ETheme theme) const
{
    const ThemeAssetsDefinition* row = Find(theme);
    return row ? row->Decal : nullptr;
}

std::vector<AudioList::Sounds> ThemeAssetSettings::GetMusicTracksForTheme(ETheme theme) const
{
    const ThemeAssetsDefinition* row = Find(theme);
    return row ? row->MusicTracks : std::vector<AudioList::Sounds>();
}
