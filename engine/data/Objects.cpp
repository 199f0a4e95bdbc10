#include "Reading.h"
#include "Resources.h"
#include "Track.h"

namespace engine {
namespace {
using WordReader = void (*)(SceneObject& object, const Yaml& value);

std::map<std::string_view, WordReader>& Words()
{
    static std::map<std::string_view, WordReader> words;
    return words;
}

const ObjectWord at("at", [](SceneObject& object, const Yaml& value) {
    Vector3 place = object.transform().LocalPosition();
    if (value.Read(place))
        object.transform().SetLocalPosition(place);
});
const ObjectWord turn("turn", [](SceneObject& object, const Yaml& value) {
    Quaternion rotation = object.transform().LocalRotation();
    if (value.Read(rotation))
        object.transform().SetLocalRotation(rotation);
});
const ObjectWord scale("scale", [](SceneObject& object, const Yaml& value) {
    Vector3 size = object.transform().LocalScale();
    if (const std::optional<float> everywhere = ParseNumber(value.Words()))
        size = Vector3(*everywhere);
    else if (!value.Read(size))
        return;
    object.transform().SetLocalScale(size);
});
const ObjectWord tag("tag", [](SceneObject& object, const Yaml& value) { value.Read(object.tag); });
const ObjectWord layer("layer", [](SceneObject& object, const Yaml& value) { object.layer = Layer(value.Words()); });
const ObjectWord active("active", [](SceneObject& object, const Yaml& value) {
    bool isActive = true;
    if (value.Read(isActive))
        object.SetActive(isActive);
});

bool IsRemoval(const Yaml& value) { return value.Words() == "none"; }

// Until the end of the block, sets the object that "." refers to, and the holder of all references that are read.
class Inside {
public:
    Inside(SceneObject* object, Object* holder)
    {
        if (Reading* reading = Reading::Current()) {
            m_Object = std::exchange(reading->object, object ? object : reading->object);
            m_Holder = std::exchange(reading->holder, holder);
        }
    }
    ~Inside()
    {
        if (Reading* reading = Reading::Current()) {
            reading->object = m_Object;
            reading->holder = m_Holder;
        }
    }

private:
    SceneObject* m_Object = nullptr;
    Object* m_Holder = nullptr;
};

void ReadChild(std::string_view path, const Yaml& value, SceneObject& parent, bool isAdded, bool isChange)
{
    SceneObject* below = &parent; // a path such as `/Coop/Left` leads to a deeper child
    const std::string whole = "./" + std::string(path);
    for (size_t slash; (slash = path.find('/')) != path.npos; path.remove_prefix(slash + 1)) {
        const Ref<Transform> next = below->transform().Find(path.substr(0, slash));
        if (!next)
            break;
        below = next->object;
    }
    const Ref<Transform> child = below->transform().Find(path);
    SceneObject* found = child ? child->object : nullptr;
    if (!found && (isChange || IsRemoval(value)) && !isAdded) // `bone` may have moved it, for instance a hat to the head's bone
        found = Reading::Current()->Find(whole, &parent);

    if (found && IsRemoval(value))
        delete found;
    else if (found && !isAdded)
        ReadObject(value, *found, true);
    else if (IsRemoval(value) || (isChange && !isAdded) || path.find('/') != path.npos) {
        std::vector<std::string_view> names;
        for (const SceneObject* each : below->Children())
            names.push_back(each->name);
        value.Error("'" + below->name + "' has no child '" + std::string(path) + "'" + DidYouMean(path, names) +
                    (IsRemoval(value) ? "" : " (to add one, write +/" + std::string(path) + ")"));
    } else {
        SceneObject& made = SceneObject::MakeDormant(std::string(path), below);
        made.origin = value.Where();
        ReadObject(value, made, false);
    }
}

void ReadComponent(std::string_view key, const Yaml& value, SceneObject& object, bool isAdded, bool isChange)
{
    const size_t point = key.find('.');
    const std::string_view name = key.substr(0, point), label = point == key.npos ? std::string_view() : key.substr(point + 1);
    const Class* type = Class::Find(name);
    if (!type || !type->component || !type->component->make) {
        std::vector<std::string_view> names;
        for (const auto& [word, reader] : Words())
            names.push_back(word);
        for (const Class* each : Class::All())
            if (each->component && each->component->make)
                names.push_back(each->name);
        value.Error("there is no component or keyword '" + std::string(name) + "'" + DidYouMean(name, names));
        return;
    }
    Component* component = nullptr;
    for (Component* each : object.Components())
        if (!component && &each->type == type->component && (each->label ? each->label : std::string_view()) == label)
            component = each;

    if (!isAdded && !component && (isChange || IsRemoval(value))) {
        value.Error("'" + object.name + "' has no " + std::string(key) +
                    (IsRemoval(value) ? "" : " (to add one, write +" + std::string(key) + ")"));
        return;
    }
    if (IsRemoval(value)) {
        object.RemoveDormant(*component);
        return;
    }
    if (isAdded || !component) {
        component = &object.Add(*type->component);
        component->origin = value.Where();
        if (!label.empty())
            component->label = KeepName(label);
    }
    ReadFields(value, *type, *component);
}
}

ObjectWord::ObjectWord(std::string_view word, void (*read)(SceneObject& object, const Yaml& value))
{
    if (!Words().emplace(word, read).second)
        throw Error("the keyword '" + std::string(word) + "' is defined twice");
}

// Handles `from: Rules/Swinging`: copies the fields of those settings as a start.
static void BeginWith(const Yaml& name, const Class& type, Object& settings)
{
    const Object* others = Resources::Load(typeid(Asset), name.Words());
    if (others && type.Is(Class::Of(*others)))
        CopyFields(*others, settings);
    else
        name.Error("there are no settings '" + std::string(name.Words()) + "' with which " + std::string(type.name) + " can start");
}

void ReadFields(const Yaml& from, const Class& type, Object& object)
{
    if (!from.IsMap()) {
        if (!from.IsNone())
            from.Error("expected the fields of " + std::string(type.name) + ", in { }");
        return;
    }
    const Inside inside(nullptr, &object);
    for (auto [key, value] : from) {
        if (const Field* field = type.FindField(key))
            value.Read(*field->type, field->In(&object));
        else if (key == "enabled" && type.component) {
            bool isEnabled = true;
            if (value.Read(isEnabled))
                static_cast<Component&>(object).SetEnabled(isEnabled);
        } else if (key == "from" && !type.component)
            BeginWith(value, type, object);
        else {
            bool isKnown = true;
            if (type.readKey)
                GuardReading(value, [&, key = key, value = value] { return isKnown = type.readKey(object, key, value); });
            if (!type.readKey || !isKnown)
                value.Error(std::string(type.name) + " has no field '" + std::string(key) + "'" + DidYouMean(key, type.fields));
        }
    }
}

void ReadObject(const Yaml& from, SceneObject& object, bool isChange)
{
    if (!from.IsMap()) {
        if (!from.IsNone())
            from.Error("expected the components, children and keywords of '" + object.name + "', in { }");
        return;
    }
    if (const Yaml name = from.Find("from")) {
        const auto original = static_cast<SceneObject*>(Resources::Load(typeid(SceneObject), name.Words()));
        if (isChange)
            name.Error("'" + object.name + "' already exists: only a new object can start from a template");
        else if (original && detail::IsBeingRead(*original))
            name.Error("'" + std::string(name.Words()) + "' starts from itself");
        else if (original)
            CopyInto(object, *original);
        else
            name.Error("there is no template '" + std::string(name.Words()) + "'" +
                       detail::DidYouMeanAsset(name.Words(), typeid(SceneObject)));
        isChange = true;
    }
    const Inside inside(&object, &object);
    for (auto [key, value] : from) {
        if (key == "from")
            continue;
        const bool isAdded = key.starts_with('+');
        if (isAdded)
            key.remove_prefix(1);
        const auto word = Words().find(key);
        GuardReading(value, [&, key = key, value = value] {
            if (key.starts_with('/'))
                ReadChild(key.substr(1), value, object, isAdded, isChange);
            else if (word != Words().end())
                word->second(object, value);
            else
                ReadComponent(key, value, object, isAdded, isChange);
            return true;
        });
    }
}

void ReadRoots(const Yaml& from, SceneObject& scene, bool isChange)
{
    for (auto [key, value] : from) {
        const bool isAdded = key.starts_with("+");
        const std::string_view path = key.substr(isAdded);
        if (path.starts_with('/'))
            GuardReading(value, [&, value = value] { return ReadChild(path.substr(1), value, scene, isAdded, isChange), true; });
        else if (key != "from")
            value.Error("a scene contains only objects, and their names begin with /");
    }
}
}
