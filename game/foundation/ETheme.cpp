#include "ETheme.h"
#include "game/loc/BriLoc.h"

std::string EThemeExtensions::GetSuffix(ETheme theme) { return theme == ETheme::UNIVERSAL ? "" : "_" + LowerCase(GetAudioPrefix(theme)); }

std::string EThemeExtensions::GetAudioPrefix(ETheme theme) { return std::string(EnumName(theme)); }

bool EThemeExtensions::IsGameTheme(ETheme theme) { return std::ranges::find(gameThemes, theme) != gameThemes.end(); }

std::string EThemeExtensions::GetLocalizedName(ETheme theme) { return BriLocalized("GEN_" + GetAudioPrefix(theme)); }

std::string EThemeExtensions::ReplaceDummyToTheme(ETheme theme, std::string dummyId)
{
    std::string name = LowerCase(GetAudioPrefix(theme));
    if (name.empty())
        return dummyId;
    name[0] = std::toupper(name[0]);
    return ReplaceAll(std::move(dummyId), "Dummy", name);
}
