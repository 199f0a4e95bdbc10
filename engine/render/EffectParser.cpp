#include "engine/data/AssetFolder.h"
#include "engine/data/Track.h"
#include "ParticleSystem.h"

namespace engine {
namespace {
// Parses `star 9 speed 2.5 life .6 size .1 to 0 color ffcb3d gravity 1 and puff 5 …`:
// the shape, the number of particles in a burst or per second, and their properties.
class EffectParser {
public:
    EffectParser(const Yaml& line, SceneObject& effect) : m_Line(line), m_Parent(&effect), m_Words(SplitWords(line.Text())) {}

    // The first system is the main one. The others become its children.
    void Read()
    {
        do {
            SceneObject& object = SceneObject::MakeDormant(m_At ? "And" : "Main", m_Parent);
            if (!m_At)
                m_Parent = &object;
            ReadSystem(*object.Add<ParticleSystem>());
        } while (Take("and"));
        if (m_At < m_Words.size())
            m_Line.Error("unknown effect option '" + std::string(m_Words[m_At]) + "'");
    }

private:
    bool Take(std::string_view word)
    {
        if (m_At >= m_Words.size() || m_Words[m_At] != word)
            return false;
        ++m_At;
        return true;
    }

    float Number()
    {
        const std::string_view word = m_At < m_Words.size() ? m_Words[m_At] : std::string_view();
        m_IsRate = word.ends_with("/s");
        const std::optional<float> value = ParseNumber(word.substr(0, word.size() - (m_IsRate ? 2 : 0)));
        if (!value) {
            m_Line.Error("a number is missing" + (word.empty() ? "" : " before '" + std::string(word) + "'"));
            return 0;
        }
        ++m_At;
        return *value;
    }

    void ReadSystem(ParticleSystem& system)
    {
        const std::string_view shape = m_At < m_Words.size() ? m_Words[m_At++] : std::string_view();
        if (const auto known = ParseEnum<ParticleSystem::Shape>(shape, true))
            system.shape = *known;
        else
            m_Line.Error("unknown particle shape '" + std::string(shape) + "'");
        const float count = Number();
        if (m_IsRate) {
            system.rateOverTime = count;
            system.loop = true;
        } else {
            system.burst = static_cast<int>(count);
            system.duration = .1f;
        }
        while (ReadOption(system))
            ;
    }

    bool ReadOption(ParticleSystem& system)
    {
        const std::pair<std::string_view, float*> numbers[] = {
            {"ring", &system.ring},          {"cone", &system.cone},        {"speed", &system.startSpeed},
            {"life", &system.startLifetime}, {"gravity", &system.gravity},  {"drag", &system.drag},
            {"glow", &system.glow},          {"after", &system.startDelay}, {"metre", &system.rateOverDistance}};
        for (const auto& [word, value] : numbers)
            if (Take(word)) {
                *value = Number();
                return true;
            }
        if (Take("for")) { // seconds, after which it emits no more particles
            system.duration = Number();
            system.loop = false;
        } else if (Take("box")) {
            system.box.x = Number();
            system.box.y = Number();
            system.box.z = Number();
        } else if (Take("size")) {
            system.startSize = Number();
            if (Take("to"))
                system.endSize = Number();
        } else if (Take("hits"))
            system.hits = true;
        else if (Take("color"))
            ReadColors(system);
        else
            return false;
        return true;
    }

    void ReadColors(ParticleSystem& system)
    {
        system.takesPlayerColor = Take("player");
        while (m_At < m_Words.size())
            if (const std::optional<Color> color = m_Words[m_At].size() >= 6 ? Color::Parse(m_Words[m_At]) : std::nullopt) {
                system.startColors.push_back(*color);
                ++m_At;
            } else
                break;
        if (system.startColors.empty() && !system.takesPlayerColor)
            m_Line.Error("'color' needs 'player' or colours, such as ff8800");
    }

    const Yaml& m_Line;
    SceneObject* m_Parent;
    std::vector<std::string_view> m_Words;
    size_t m_At = 0;
    bool m_IsRate = false;
};

// Each line defines a whole template.
void ReadEffects(const Yaml& file, std::string_view)
{
    for (const auto [name, line] : file)
        EffectParser(line, AddAsset<SceneObject>(line, name)).Read();
}
const AssetFolder<SceneObject> effects("effects", ReadEffects);
}
}
