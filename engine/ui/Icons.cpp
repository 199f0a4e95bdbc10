#include "Icons.h"
#include "engine/data/AssetFolder.h"

namespace engine {
// The game's own names for icons, used in texts and for themes.
static constexpr std::pair<std::string_view, std::string_view> gameNames[] = {
    {"jungle", "pine-tree"}, {"haunted", "ghost"}, {"pirate", "anchor"}, {"wizard", "auto-fix"}, {"alien", "rocket"}};

Ref<Icon> Icons::Find(std::string_view name)
{
    static std::map<std::string, Ref<Icon>, std::less<>> icons;
    if (const auto found = icons.find(name); found != icons.end())
        return found->second;
    std::string sign(name);
    for (const auto& [ours, theirs] : gameNames)
        if (ours == name)
            sign = theirs;
    Face* face = Face::Find("materialdesignicons-webfont.ttf");
    const uint32_t number = face ? face->GlyphIndex(sign) : 0;
    Ref<Icon>& icon = icons[std::string(name)];
    if (number) {
        icon = New<Icon>();
        icon->name = "icon:" + std::string(name);
        icon->isFromFile = true;
        icon->face = face;
        icon->number = number;
    }
    return icon;
}

static const AssetFolder<Sprite> icons("icon:", [](std::string_view name) -> Sprite* {
    return name.starts_with("icon:") ? Icons::Find(name.substr(5)).Get() : nullptr;
});
}
