// Reads the files of clips and controllers.
#include "Controller.h"
#include "engine/data/ReadContext.h"
#include "engine/data/Resources.h"

namespace engine {
namespace {
// skeleton: ape
// pose wave:          stand  armR 10 115
// clip wave:          stand, wave in .22, stand in .3
// clip popIn:         { scale: [0, 1 in .4 spring], end: EndOfAnimation }
void ReadClips(const Yaml& file, std::string_view)
{
    static std::map<std::string, PoseLibrary> libraries; // by skeleton; later files can use the poses of earlier ones
    static PoseLibrary none;
    PoseLibrary* library = &none;
    if (const Yaml skeleton = file.Find("skeleton")) {
        const auto bones = Resources::Load<Skeleton>(skeleton.Text());
        if (!bones)
            return skeleton.Error("there is no skeleton '" + std::string(skeleton.Text()) + "'");
        library = &libraries.emplace(skeleton.Text(), bones).first->second;
    }

    const auto afterWord = [](std::string_view key, std::string_view word) {
        return key.starts_with(word) ? key.substr(word.size()) : std::string_view();
    };
    for (const auto& [key, value] : file)
        if (const std::string_view name = afterWord(key, "pose "); !name.empty())
            GuardReading(value, [&, name = name, &value = value] { return library->Add(std::string(name), value.Track()), true; });

    for (const auto& [key, value] : file) {
        std::string_view name = afterWord(key, "clip ");
        if (name.empty()) {
            if (key != "skeleton" && !key.starts_with("pose "))
                value.Error("'" + std::string(key) + "' is not expected here: write `clip NAME` or `pose NAME`");
            continue;
        }
        const bool loops = name.ends_with(" loop");
        AnimationClip& clip = AddAsset<AnimationClip>(value, name.substr(0, name.size() - (loops ? 5 : 0)));
        clip.loops = loops;
        if (!value.IsMap())
            GuardReading(value, [&, &value = value] { return clip.Read(*library, "pose", value.Track()), true; });
        else
            for (const auto& [part, text] : value)
                GuardReading(text, [&, part = part, &text = text] { return clip.Read(*library, part, text.Track()), true; });
        GuardReading(value, [&] { return clip.Finish(), true; });
    }
}
const AssetFolder<AnimationClip> clips("clips", ReadClips);

class ControllerReader {
public:
    explicit ControllerReader(AnimatorController& made) : m_Made(made) {}

    void Read(const Yaml& file)
    {
        bool isChange = false;
        for (const auto& [key, value] : file)
            if (key == "from") {
                const auto base = Resources::Load<AnimatorController>(value.Text());
                if (!base)
                    return value.Error("there is no controller '" + std::string(value.Text()) + "'");
                m_Made.CopyFrom(*base);
                isChange = true;
            } else if (key == "blend")
                value.Read(m_Blend);
            else
                GuardReading(value, [&, key = key, &value = value] { return ReadLayer(key, value, isChange), true; });
        GuardReading(file, [&] { return m_Made.Finish(), true; });
    }

private:
    // After `from`, a plain name changes an existing entry and `+` adds one. So a misspelt name never creates a new state.
    template<class T>
    T* FindEntry(std::vector<T>& among, std::string_view& name, bool isChange)
    {
        const bool adds = isChange && name.starts_with('+');
        name.remove_prefix(adds);
        const auto found = std::find_if(among.begin(), among.end(), [&](const T& one) { return one.name == name; });
        if (found != among.end() && (adds || !isChange))
            throw Error("'" + std::string(name) + "' exists already");
        if (found == among.end() && isChange && !adds)
            throw Error("there is no '" + std::string(name) + "' to change: write +" + std::string(name) + " to add it");
        return found == among.end() ? nullptr : &*found;
    }

    void ReadLayer(std::string_view name, const Yaml& states, bool isChange)
    {
        AnimatorController::Layer* layer = FindEntry(m_Made.layers, name, isChange);
        isChange = layer;
        if (!layer) {
            layer = &m_Made.layers.emplace_back();
            layer->name = name;
        }
        for (const auto& [key, value] : states)
            GuardReading(value, [&, key = key, &value = value] {
                if (key == "every")
                    ReadBehaviours(value, layer->every);
                else
                    ReadState(*layer, key, value, isChange);
                return true;
            });
    }

    void ReadState(AnimatorController::Layer& layer, std::string_view name, const Yaml& value, bool isChange)
    {
        FindEntry(layer.states, name, isChange);
        if (!value.IsMap()) {
            m_Made.ReadState(layer, name, value.Text(), m_Blend);
            return;
        }
        const Yaml line = value.Find("play");
        ReadBehaviours(value, m_Made.ReadState(layer, name, line ? line.Text() : std::string_view(), m_Blend).behaviours);
    }

    void ReadBehaviours(const Yaml& from, std::vector<Ref<StateBehaviour>>& behaviours)
    {
        for (const auto& [key, value] : from) {
            if (key == "play")
                continue;
            const Class* type = Class::Find(key);
            if (!type || !type->Is(Class::Of<StateBehaviour>())) {
                value.Error("there is no state behaviour '" + std::string(key) + "'");
                continue;
            }
            const Ref<StateBehaviour> behaviour = type->New().As<StateBehaviour>();
            behaviour->isFromFile = true;
            behaviour->origin = value.Where();
            ReadFields(value, *type, *behaviour);
            behaviours.push_back(behaviour);
        }
    }

    AnimatorController& m_Made;
    float m_Blend = 0;
};
const AssetFolder<AnimatorController> controllers("controllers",
                                                  [](const Yaml& file, AnimatorController& made) { ControllerReader(made).Read(file); });
}
}
