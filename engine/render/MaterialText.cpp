#include "MaterialText.h"
#include "engine/data/AssetFolder.h"

namespace engine {
void ReadMaterialWords(std::string_view text, Material& material, const std::function<void(std::string)>& wrong)
{
    static constexpr std::pair<std::string_view, std::string_view> values[] = {
        {"gloss", "_Gloss"}, {"fuzz", "_Fuzz"}, {"glow", "_Glow"}, {"fur", "_FurLength"}};
    static constexpr std::pair<std::string_view, std::string_view> patterns[] = {
        {"planks", "PLANKS"}, {"stripes", "STRIPES"}, {"dots", "DOTS"},   {"tiles", "TILES"},
        {"rings", "RINGS"},   {"grain", "GRAIN"},     {"water", "WATER"}, {"fade", "FADE"}};

    std::vector<std::string> words;
    for (size_t at = 0; (at = text.find_first_not_of(' ', at)) != text.npos;) {
        const size_t end = std::min(text.find(' ', at), text.size());
        words.emplace_back(text.substr(at, end - at));
        at = end;
    }
    const auto number = [&](size_t index) -> std::optional<float> {
        char* end = nullptr;
        const float value = index < words.size() ? std::strtof(words[index].c_str(), &end) : 0;
        return end && !*end ? std::optional(value) : std::nullopt;
    };

    Ref<Shader> shader = Shader::Load("toy");
    size_t i = 0;
    std::vector<Color> colors;
    for (; i < words.size() && colors.size() < 2 && words[i].size() >= 6; ++i)
        if (const std::optional<Color> color = Color::Parse(words[i]))
            colors.push_back(*color);
        else
            break;
    if (colors.empty())
        wrong("a material begins with its colour, such as ff8800");
    material.shader = shader;
    material.color = colors.empty() ? Color() : colors[0];
    material.Set("_SecondColor", colors.size() < 2 ? material.color : colors[1]);
    if (i < words.size() && words[i] == "wobbly") {
        material.shader = shader = Shader::Load("Custom/wobbly");
        ++i;
    }
    for (; i < words.size(); i += 2) {
        const std::string& word = words[i];
        const std::optional<float> value = number(i + 1);
        if (!value) {
            wrong("'" + word + "' needs a number behind it");
            return;
        }
        const auto known = std::find_if(std::begin(values), std::end(values), [&](const auto& entry) { return entry.first == word; });
        const auto pattern = std::find_if(std::begin(patterns), std::end(patterns), [&](const auto& entry) { return entry.first == word; });
        if (known != std::end(values))
            material.Set(known->second, *value);
        else if (pattern != std::end(patterns)) {
            material.shader = shader->With("PATTERN " + std::string(pattern->second));
            material.Set("_Size", *value);
        } else
            wrong("a material knows no '" + word + "'");
    }
}

namespace {
// Many a file, one a line.
void ReadMaterials(const Yaml& file, std::string_view)
{
    for (const auto [name, value] : file)
        ReadMaterialWords(value.Words(), AddAsset<Material>(value, name), [&](std::string wrong) { value.Error(wrong); });
}
const AssetFolder<Material> materials("materials", ReadMaterials);
}
}
