#include "engine/data/AssetFolder.h"
#include "engine/data/Resources.h"
#include "Material.h"
#include "Surroundings.h"

namespace engine {
namespace {
// Reads the theme's own fields, such as its light, and one or two colours for each material.
void ReadTheme(const Yaml& file, Theme& theme)
{
    for (const auto [key, value] : file) {
        if (const Field* field = Class::Of<Theme>().FindField(key)) {
            value.Read(*field->type, field->AddressIn(&theme));
            continue;
        }
        const std::string_view words = value.Text();
        const size_t space = words.find(' ');
        const std::optional<Color> first = Color::Parse(words.substr(0, space));
        const std::optional<Color> second = space == words.npos ? first : Color::Parse(words.substr(space + 1));
        if (first && second)
            theme.colors[std::string(key)] = {*first, *second};
        else
            value.Error("expected a field of Theme, or a material with one or two colours");
    }
}

const AssetFolder<Theme> themes("themes", ReadTheme);
}
}
