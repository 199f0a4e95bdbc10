#include "MaterialParser.h"
#include "engine/data/AssetFolder.h"
#include "engine/data/Track.h"

namespace engine {
void ParseMaterial(std::string_view text, Material& material, const std::function<void(std::string)>& wrong)
{
    static constexpr std::pair<std::string_view, std::string_view> values[] = {
        {"gloss", "_Gloss"}, {"fuzz", "_Fuzz"}, {"glow", "_Glow"}, {"fur", "_FurLength"}};
    static constexpr std::pair<std::string_view, std::string_view> patterns[] = {
        {"planks", "PLANKS"}, {"bricks", "BRICKS"}, {"stripes", "STRIPES"}, {"dots", "DOTS"}, {"tiles", "TILES"}, {"rings", "RINGS"},
        {"grain", "GRAIN"},   {"water", "WATER"},   {"fade", "FADE"},       {"beam", "BEAM"}, {"rays", "RAYS"},   {"lane", "LANE"}};

    const std::vector<std::string_view> words = SplitWords(text);
    Ref<Shader> shader = Shader::Load("model");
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
    if (i < words.size() && words[i] == "shader") {
        const std::string name(i + 1 < words.size() ? words[i + 1] : "");
        if (const Ref<Shader> own = Shader::Load(name))
            material.shader = shader = own;
        else
            wrong("there is no shader '" + name + "'");
        i += 2;
    }
    for (; i < words.size(); i += 2) {
        const std::string_view word = words[i];
        if (word == "wobbly" || word == "shader") {
            wrong("'" + std::string(word) + "' must directly follow the colours");
            return;
        }
        const std::optional<float> value = i + 1 < words.size() ? ParseNumber(words[i + 1]) : std::nullopt;
        if (!value) {
            wrong("'" + std::string(word) + "' must be followed by a number");
            return;
        }
        const auto known = std::find_if(std::begin(values), std::end(values), [&](const auto& entry) { return entry.first == word; });
        const auto pattern = std::find_if(std::begin(patterns), std::end(patterns), [&](const auto& entry) { return entry.first == word; });
        if (known != std::end(values))
            material.Set(known->second, *value);
        else if (word == "felt") {
            material.shader = shader->With("FELT");
            material.Set("_Felt", *value);
        } else if (pattern != std::end(patterns)) {
            material.shader = shader->With("PATTERN " + std::string(pattern->second));
            material.Set("_Size", *value);
            if (word == "beam" || word == "rays" || word == "lane")
                material.Set("_AlwaysTransparent", 1.f); // transparent whatever its colour
        } else
            wrong("unknown material property '" + std::string(word) + "'");
    }
}

namespace {
// A file defines many materials, one per line.
void ReadMaterials(const Yaml& file, std::string_view)
{
    for (const auto [name, value] : file)
        ParseMaterial(value.Text(), AddAsset<Material>(value, name), [&](std::string wrong) { value.Error(wrong); });
}
const AssetFolder<Material> materials("materials", ReadMaterials);
}
}
