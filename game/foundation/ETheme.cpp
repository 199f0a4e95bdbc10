#include "ETheme.h"
#include "game/loc/BriLoc.h"

// Members' names are plain ASCII, whatever the player's language.
static std::string InCase(std::string text, int (*change)(int))
{
    std::transform(text.begin(), text.end(), text.begin(), change);
    return text;
}

std::string EThemeExtensions::GetSuffix(ETheme theme)
{
    return theme == ETheme::UNIVERSAL ? "" : "_" + InCase(GetAudioPrefix(theme), std::tolower);
}

std::string EThemeExtensions::GetAudioPrefix(ETheme theme) { return std::string(EnumName(theme)); }

bool EThemeExtensions::IsGameTheme(ETheme theme) { return theme >= ETheme::JUNGLE && theme <= ETheme::WIZARD; }

std::string EThemeExtensions::GetLocalizedName(ETheme theme) { return BriLocalized("GEN_" + InCase(GetAudioPrefix(theme), std::toupper)); }

std::string EThemeExtensions::ReplaceDummyToTheme(ETheme theme, std::string dummyId)
{
    static constexpr std::string_view dummy = "Dummy";
    std::string name = InCase(GetAudioPrefix(theme), std::tolower);
    if (name.empty())
        return dummyId;
    name[0] = std::toupper(name[0]);
    for (size_t at = 0; (at = dummyId.find(dummy, at)) != dummyId.npos; at += name.size())
        dummyId.replace(at, dummy.size(), name);
    return dummyId;
}
