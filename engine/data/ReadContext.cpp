#include "ReadContext.h"
#include "Files.h"
#include "Resources.h"

namespace engine {
namespace {
// References to templates are resolved once the outermost file is read, because templates may refer to each other in circles.
struct UnresolvedReference {
    Ref<Object> holder;
    const Type* type;
    Yaml place;
};
std::unordered_map<const void*, UnresolvedReference> unresolvedReferences;
std::vector<const void*> unresolvedOrder; // so that templates are read in the same order in every run
std::vector<std::unique_ptr<YamlFile>> keptFiles;
std::vector<Ref<Asset>> loadedAssets;

void ResolveLater(void* reference, UnresolvedReference open)
{
    if (unresolvedReferences.insert_or_assign(reference, std::move(open)).second)
        unresolvedOrder.push_back(reference);
}

// Calls `visit` for every reference inside a value.
template<class F>
void EachReference(const Type& type, void* value, F&& visit)
{
    switch (type.kind) {
    case Type::Kind::Reference:
        visit(value);
        break;
    case Type::Kind::Record:
        for (const Field& field : type.fields())
            EachReference(*field.type, field.AddressIn(value), visit);
        break;
    case Type::Kind::List:
        for (size_t i = 0; i < type.count(value); ++i)
            EachReference(*type.element, type.at(value, i), visit);
        break;
    case Type::Kind::Shared:
        if (void* record = type.at(value, 0))
            EachReference(*type.element, record, visit);
        break;
    default:
        break;
    }
}

bool IsAssetClass(const std::type_info& target)
{
    const Class* type = Class::Find(target);
    return detail::HasFolder(target) || (type && !type->component) || target == typeid(Asset) || target == typeid(Object);
}

// Says why `{ … }` cannot create an object of an abstract class: it must contain only the name of a derived class, with its fields.
[[noreturn]] void ThrowNotInline(const Yaml& from, const std::type_info& target)
{
    const Class* type = Class::Find(target);
    std::vector<std::string_view> names;
    for (const Class* each : Class::All())
        if (each->make && (type ? each->Is(*type) : IsAssetClass(target)))
            names.push_back(each->name);
    for (const auto [key, fields] : from)
        if (!names.empty() && std::find(names.begin(), names.end(), key) == names.end())
            throw Error("there is no " + ClassName(target) + " class '" + std::string(key) + "'" + DidYouMean(key, names));
    throw Error("a " + ClassName(target) + " cannot be defined here: write the name of an existing one");
}

// Creates the asset when a file has `{ … }` in place of an asset's name.
Object* CreateInline(const Yaml& from, const std::type_info& target)
{
    if (Object* made = detail::ReadInlineAsset(target, from))
        return made;
    const Class* type = Class::Find(target);
    if (from.Count() == 1) { // the key names a derived class: `{ PongRules: { … } }`
        const auto [key, fields] = *from.begin();
        const Class* named = Class::Find(key);
        if (named && named->make && (!type || (named->Is(*type) && !type->FindField(key)))) {
            Object* made = named->New().Get();
            made->origin = fields.Where();
            ReadFields(fields, *named, *made);
            return made;
        }
    }
    if (!type || !type->make)
        ThrowNotInline(from, target);
    Object* made = type->New().Get();
    made->origin = from.Where();
    ReadFields(from, *type, *made);
    return made;
}

// Points the reference to the component that fits, or to the object itself. Returns false if neither fits.
bool PointTo(SceneObject& found, std::string_view label, const Type& type, void* reference)
{
    const bool fitsAny = label.empty() && type.target() == typeid(Component);
    if (fitsAny && found.Components().size() > 2) // 2: its Transform and the component that is meant
        throw Error("'" + found.name + "' has several components: give one a label and write /" + found.name + ".label");
    for (Component* component : found.Components().subspan(fitsAny))
        if ((label.empty() || (component->label && component->label == label)) && type.set(reference, component))
            return true;
    return label.empty() && type.set(reference, &found);
}

void LookUpTemplate(std::string_view name, const Type& type, void* reference)
{
    auto found = static_cast<SceneObject*>(Resources::Load(typeid(SceneObject), name));
    if (!found && Files::isPartial)
        return;
    if (!found)
        throw Error("there is no template '" + std::string(name) + "'" + detail::DidYouMeanAsset(name, typeid(SceneObject)));
    if (!PointTo(*found, "", type, reference))
        throw Error("'" + std::string(name) + "' has no " + ClassName(type.target()));
}

// Finds all objects at a path that begins with the name of `at` itself.
void FollowPath(SceneObject& at, std::string_view path, std::vector<SceneObject*>& found)
{
    const size_t slash = path.find('/');
    if (at.name != path.substr(0, slash))
        return;
    if (slash == path.npos)
        found.push_back(&at);
    else
        for (SceneObject* child : at.Children())
            FollowPath(*child, path.substr(slash + 1), found);
}

}

ReadContext::ReadContext(SceneObject* top) : m_Top(top), m_Outer(s_Current) { s_Current = this; }

ReadContext::~ReadContext()
{
    for (const Lookup& lookup : m_Lookups)
        if (lookup.holder)
            GuardReading(lookup.place, [&] { return lookup.look(), true; });
    s_Current = m_Outer;
    if (!s_Current)
        Finish();
}

bool ReadContext::ReadReference(const Yaml& from, const Type& type, void* reference)
{
    ForgetReferences(type, reference);
    if (from.IsNull()) {
        type.set(reference, nullptr);
        return true;
    }
    const std::type_info& target = type.target();
    if (from.IsMap()) {
        Object* made = CreateInline(from, target);
        if (!type.set(reference, made))
            throw Error("expected a " + ClassName(target) + ", not a " + ClassName(*made));
        if (auto asset = dynamic_cast<Asset*>(made))
            CallOnLoadLater(*asset);
        return true;
    }
    const std::string_view text = from.Text();
    if (text.empty())
        throw Error("expected a " + ClassName(target));

    if (text[0] == '/' || text[0] == '.') {
        CallAtEnd(
            from,
            [reading = s_Current, own = s_Current ? s_Current->object : nullptr, text, &type, reference] {
                reading->LookUp(text, own, type, reference);
            },
            reference);
        return true;
    }
    if (IsAssetClass(target)) {
        Object* asset = Resources::Load(target, text);
        if (!asset && Files::isPartial)
            return type.set(reference, nullptr);
        if (!asset)
            throw Error("there is no " + ClassName(target) + " '" + std::string(text) + "'" + detail::DidYouMeanAsset(text, target));
        if (!type.set(reference, asset))
            throw Error("'" + std::string(text) + "' is a " + ClassName(*asset) + ", not a " + ClassName(target));
        return true;
    }
    if (s_Current && s_Current->holder)
        ResolveLater(reference, {s_Current->holder, &type, from});
    else
        LookUpTemplate(text, type, reference);
    return true;
}

void ReadContext::ForgetReferences(const Type& type, void* value)
{
    if (!unresolvedReferences.empty())
        EachReference(type, value, [](void* reference) { unresolvedReferences.erase(reference); });
    // Earlier lookups would overwrite the new value, or write to elements of a list that have moved.
    if (s_Current && !s_Current->m_Lookups.empty())
        EachReference(type, value, [](void* reference) {
            std::erase_if(s_Current->m_Lookups, [&](const Lookup& lookup) { return lookup.reference == reference; });
        });
}

bool ReadContext::HasUnresolved() { return !unresolvedReferences.empty(); }

void ReadContext::CopyUnresolved(const void* from, void* to, Object& holder)
{
    const auto found = unresolvedReferences.find(from);
    // A null holder was destroyed, and the object at `from` merely uses its memory.
    if (found != unresolvedReferences.end() && found->second.holder)
        ResolveLater(to, {holder, found->second.type, found->second.place});
}

void ReadContext::CallAtEnd(const Yaml& place, std::function<void()> look, const void* reference)
{
    if (!s_Current || !s_Current->m_Top)
        throw Error("'" + std::string(place.Text()) + "' is the name of an object, but this file has no objects");
    s_Current->m_Lookups.push_back({s_Current->holder, place, std::move(look), reference});
}

// True if an object below `top` has this name. That happens easily, because a template is named after its file.
static bool HasBelow(const SceneObject& top, std::string_view name)
{
    bool has = false;
    top.Walk(true, [&](SceneObject& at) { return !(has = &at != &top && at.name == name); });
    return has;
}

SceneObject* ReadContext::Find(std::string_view path, SceneObject* own) const
{
    std::vector<SceneObject*> level{m_Top};
    if (path[0] == '.') {
        if (path == ".")
            return own;
        if (!own || !path.starts_with("./"))
            return nullptr;
        level.assign(own->Children().begin(), own->Children().end());
        path.remove_prefix(1);
    }
    path.remove_prefix(1);
    while (!level.empty()) { // level by level: the object nearest to the top wins
        std::vector<SceneObject*> found, next;
        for (SceneObject* object : level) {
            FollowPath(*object, path, found);
            next.insert(next.end(), object->Children().begin(), object->Children().end());
        }
        if (found.size() > 1)
            throw Error("there are " + std::to_string(found.size()) + " objects '" + std::string(path) +
                        "' at the same depth: write a longer path");
        if (!found.empty() && found[0] == m_Top && HasBelow(*m_Top, path))
            throw Error("'" + std::string(path) + "' is the name of both the template and an object in it: rename one of them");
        if (!found.empty())
            return found[0];
        level = std::move(next);
    }
    return nullptr;
}

SceneObject& ReadContext::Require(std::string_view path, SceneObject* own) const
{
    if (SceneObject* found = Find(path, own))
        return *found;
    std::vector<std::string_view> names;
    m_Top->Walk(true, [&](SceneObject& at) { return names.push_back(at.name), true; });
    path.remove_prefix(path.starts_with("./") ? 2 : 1);
    throw Error("there is no object '" + std::string(path) + "' in this file" + DidYouMean(path, names));
}

void ReadContext::LookUp(std::string_view text, SceneObject* own, const Type& type, void* reference) const
{
    // `/Body.hands` refers to a component by its label. But names may contain dots too.
    const size_t point = text.rfind('.');
    std::string_view label;
    SceneObject* object = Find(text, own);
    if (!object && point != text.npos && point + 1 < text.size() && text[point + 1] != '/') {
        label = text.substr(point + 1);
        object = point == 0 ? own : Find(text.substr(0, point), own);
    }
    if (!object)
        object = &Require(text, own);
    if (!PointTo(*object, label, type, reference))
        throw Error("'" + object->name + "' has no " + ClassName(type.target()) + (label.empty() ? "" : " '" + std::string(label) + "'"));
}

void ReadContext::KeepFile(std::unique_ptr<YamlFile> file) { keptFiles.push_back(std::move(file)); }
void ReadContext::CallOnLoadLater(Asset& asset) { loadedAssets.push_back(asset); }

void ReadContext::Finish()
{
    static bool isFinishing = false;
    if (isFinishing || s_Current)
        return;
    isFinishing = true;
    for (size_t i = 0; i < unresolvedOrder.size(); ++i) { // reading templates may add more
        const auto found = unresolvedReferences.find(unresolvedOrder[i]);
        if (found == unresolvedReferences.end())
            continue;
        const UnresolvedReference open = found->second;
        unresolvedReferences.erase(found);
        if (open.holder)
            GuardReading(open.place,
                         [&] { return LookUpTemplate(open.place.Text(), *open.type, const_cast<void*>(unresolvedOrder[i])), true; });
    }
    unresolvedOrder.clear();
    unresolvedReferences.clear();
    const std::vector<std::unique_ptr<YamlFile>> files = std::move(keptFiles);
    const std::vector<Ref<Asset>> assets = std::move(loadedAssets);
    keptFiles.clear();
    loadedAssets.clear();
    isFinishing = false;
    for (const Ref<Asset>& asset : assets)
        if (asset)
            Guard(asset.Get(), "OnLoad", [&] { asset->OnLoad(); });
}
}
