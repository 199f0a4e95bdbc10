#include "BoardRules.h"

REGISTER(BoardRules)

Ref<Sprite> BoardRules::GetTextureForGame(const std::string& name) const
{
    for (const BoardTileIcon& icon : BoardTileIcons)
        if (LowerCase(icon.Name) == LowerCase(name))
            return icon.Texture;
    return nullptr;
}

template<class Entry, class Key>
static const Entry* FindBy(const std::vector<Entry>& entries, Key Entry::* key, Key wanted)
{
    const auto found = std::find_if(entries.begin(), entries.end(), [=](const Entry& entry) { return entry.*key == wanted; });
    return found == entries.end() ? nullptr : &*found;
}

const BoardRules::TheDieResultFX* BoardRules::GetFxForTheDieFace(ETheDieFaces face) const
{
    return FindBy(TheDieResultFXs, &TheDieResultFX::Face, face);
}

const BoardRules::AnnouncementSetup* BoardRules::GetAnnouncementSetupByType(EAnnouncementType type) const
{
    return FindBy(Announcements, &AnnouncementSetup::Type, type);
}
