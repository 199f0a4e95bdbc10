#include "ReadContext.h"
#include "Resources.h"
#include "Track.h"

namespace engine {
namespace {
using KeywordReader = void (*)(SceneObject& object, const Yaml& value);

std::map<std::string_view, KeywordReader>& Keywords()
{
    static std::map<std::string_view, KeywordReader> keywords;
    return keywords;
}

const ObjectKeyword at("at", [](SceneObject& object, const Yaml& value) {
    Vector3 place = object.transform().LocalPosition();
    if (value.Read(place))
        object.transform().SetLocalPosition(place);
});
const ObjectKeyword turn("turn", [](SceneObject& object, const Yaml& value) {
    Quaternion rotation = object.transform().LocalRotation();
    if (value.Read(rotation))
        object.transform().SetLocalRotation(rotation);
});
const ObjectKeyword scale("scale", [](SceneObject& object, const Yaml& value) {
    Vector3 size = object.transform().LocalScale();
    if (const std::optional<float> everywhere = ParseNumber(value.Text()))
        size = Vector3(*everywhere);
    else if (!value.Read(size))
        return;
    object.transform().SetLocalScale(size);
});
const ObjectKeyword tag("tag", [](SceneObject& object, const Yaml& value) { value.Read(object.tag); });
const ObjectKeyword layer("layer", [](SceneObject& object, const Yaml& value) { object.layer = Layer(value.Text()); });
const ObjectKeyword active("active", [](SceneObject& object, const Yaml& value) {
    bool isActive = true;
    if (value.Read(isActive))
        object.SetActive(isActive);
});

bool IsRemoval(const Yaml& value) { return value.Text() == "none"; }

// Until the end of the block, sets the object that "." refers to, and the holder of all references that are read.
class ReadScope {
public:
    ReadScope(SceneObject* object, Object* holder)
    {
        if (ReadContext* reading = ReadContext::Current()) {
            m_Object = std::exchange(reading->object, object ? object : reading->object);
            m_Holder = std::exchange(reading->holder, holder);
        }
    }
    ~ReadScope()
    {
        if (ReadContext* reading = ReadContext::Current()) {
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
    // Search deeper in the tree: `bone` may have moved the child, for instance a hat to the head's bone.
    if (!found && (isChange || IsRemoval(value)) && !isAdded)
        found = ReadContext::Current()->Find(whole, &parent);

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
        for (const auto& [word, reader] : Keywords())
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
            component->label = InternString(label);
    }
    ReadFields(value, *type, *component);
}
}

ObjectKeyword::ObjectKeyword(std::string_view word, void (*read)(SceneObject& object, const Yaml& value))
{
    if (!Keywords().emplace(word, read).second)
        throw Error("the keyword '" + std::string(word) + "' is defined twice");
}

// Handles `from: Rules/Swinging`: copies the fields of those settings as a start.
static void StartFrom(const Yaml& name, const Class& type, Object& settings)
{
    const Object* others = Resources::Load(typeid(Asset), name.Text());
    if (others && type.Is(Class::Of(*others)))
        CopyFields(*others, settings);
    else
        name.Error("there are no settings '" + std::string(name.Text()) + "' with which " + std::string(type.name) + " can start");
}

void ReadFields(const Yaml& from, const Class& type, Object& object)
{
    if (!from.IsMap()) {
        if (!from.IsNull())
            from.Error("expected the fields of " + std::string(type.name) + ", in { }");
        return;
    }
    const ReadScope scope(nullptr, &object);
    for (auto [key, value] : from) {
        if (const Field* field = type.FindField(key))
            value.Read(*field->type, field->AddressIn(&object));
        else if (key == "enabled" && type.component) {
            bool isEnabled = true;
            if (value.Read(isEnabled))
                static_cast<Component&>(object).SetEnabled(isEnabled);
        } else if (key == "from" && !type.component)
            StartFrom(value, type, object);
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
        if (!from.IsNull())
            from.Error("expected the components, children and keywords of '" + object.name + "', in { }");
        return;
    }
    if (const Yaml name = from.Find("from")) {
        const auto original = static_cast<SceneObject*>(Resources::Load(typeid(SceneObject), name.Text()));
        if (isChange)
            name.Error("'" + object.name + "' already exists: only a new object can start from a template");
        else if (original && detail::IsBeingRead(*original))
            name.Error("'" + std::string(name.Text()) + "' starts from itself");
        else if (original)
            CopyInto(object, *original);
        else
            name.Error("there is no template '" + std::string(name.Text()) + "'" +
                       detail::DidYouMeanAsset(name.Text(), typeid(SceneObject)));
        isChange = true;
    }
    const ReadScope scope(&object, &object);
    for (auto [key, value] : from) {
        if (key == "from")
            continue;
        const bool isAdded = key.starts_with('+');
        if (isAdded)
            key.remove_prefix(1);
        const auto word = Keywords().find(key);
        GuardReading(value, [&, key = key, value = value] {
            if (key.starts_with('/'))
                ReadChild(key.substr(1), value, object, isAdded, isChange);
            else if (word != Keywords().end())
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
