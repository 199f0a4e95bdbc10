// A phone's data is saved in its browser, separately for each address of a television.
#include "engine/data/Files.h"
#include "engine/platform/Installation.h"
#include "engine/platform/Preferences.h"
#include "Page.h"

namespace engine {
bool Preferences::Has(std::string_view name)
{
    const bool isThere = Page_recall(name.data(), name.size());
    Page::TakeAnswer();
    return isThere;
}
std::string Preferences::Get(std::string_view name) { return Page_recall(name.data(), name.size()) ? Page::TakeAnswer() : ""; }
static bool isAllSaved = true;
void Preferences::Set(std::string_view name, std::string text)
{
    isAllSaved &= Page_remember(name.data(), name.size(), text.data(), text.size());
}
bool Preferences::Save() { return std::exchange(isAllSaved, true); }

// Nothing is secret on a page without a certificate.
std::string Secrets::Get(std::string_view) { return ""; }
bool Secrets::Set(std::string_view, std::string_view text) { return text.empty(); }

// Each browser has exactly one installation. The files for its folder are stored together with the packed content.
int Installation::OpenNext(const std::string&, const std::string&, const std::map<std::string, std::string>& files)
{
    for (const auto& [file, text] : files)
        PackedFiles::Add(file, text);
    return 1;
}
const std::string& Installation::Folder()
{
    static const std::string none;
    return none;
}
int Installation::Number() { return 1; }
}
