#include "AssetFolder.h"
#include "Files.h"
#include "Resources.h"

namespace engine {
static const AssetFolder<TextFile> texts("texts", ".txt", [](const std::string& path, TextFile& made) {
    made.text = Files::Read(path).value_or("");
    if (made.text.starts_with("\xEF\xBB\xBF")) // a byte order mark would break the first line of tables and subtitles
        made.text.erase(0, 3);
});

std::optional<Bundle> Bundle::Open(std::string_view path)
{
    if (Files::List(path, "").empty())
        return {};
    Bundle bundle;
    bundle.m_Path = path;
    return bundle;
}

std::vector<std::string> Bundle::Names() const
{
    std::set<std::string> names;
    for (const std::string& file : Files::List(m_Path, "")) {
        const std::string_view name = std::string_view(file).substr(m_Path.size() + 1);
        names.emplace(name.ends_with(".txt") ? name : name.substr(0, name.rfind('.')));
    }
    return {names.begin(), names.end()};
}
}
