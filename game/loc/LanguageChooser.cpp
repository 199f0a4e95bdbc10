#include "LanguageChooser.h"
#include "BriLoc.h"

REGISTER(LanguageChooser, ChooseNext)

void LanguageChooser::ChooseNext()
{
    BriLoc& localization = BriLoc::Instance();
    const std::vector<std::string>& languages = localization.Data().LangCodes();
    const auto current = std::find(languages.begin(), languages.end(), localization.CurrentLangCode());
    const size_t next = current == languages.end() ? 0 : current - languages.begin() + 1;
    localization.SetCurrentLangCode(languages.at(next % languages.size()));
}
