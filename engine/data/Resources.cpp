#include "Resources.h"
#include "Files.h"
#include "ReadContext.h"

namespace engine {
namespace {
std::deque<detail::Folder>& Folders()
{
    static std::deque<detail::Folder> folders;
    return folders;
}
constexpr std::string_view settingsFolder = "settings";

using Cache = std::map<std::string, Ref<Object>, std::less<>>; // by path, "settings/Rules/Pong"
auto& cache = *new Cache;                                      // never freed, like the objects in it
auto& templatesByWorld = *new std::map<std::string, Cache>;    // read again for each world, as templates contain names like `world/Wall`
std::set<const Object*> beingRead;
std::map<std::string, int64_t> settingsTimes; // the change time of each settings file that was read

// The folders of the class itself or, if it has none, of its nearest base class.
std::vector<detail::Folder*> FoldersOf(const std::type_info& type)
{
    std::vector<detail::Folder*> found;
    for (detail::Folder& folder : Folders())
        if (*folder.type == type)
            found.push_back(&folder);
    const Class* registered = Class::Find(type);
    return found.empty() && registered && registered->base ? FoldersOf(*registered->base->info) : found;
}

// A template is named after its file, an asset after its whole path.
void SetName(Object& made, std::string_view name)
{
    if (auto asset = dynamic_cast<Asset*>(&made))
        asset->name = name;
    else if (auto object = dynamic_cast<SceneObject*>(&made))
        object->name = name.substr(name.rfind('/') + 1);
}

// Marks a completely loaded object as shared: all callers get the same one, and Destroy refuses it.
void Share(Object& made)
{
    made.isFromFile = true;
    if (auto top = dynamic_cast<SceneObject*>(&made))
        top->Walk(true, [](SceneObject& object) {
            object.isFromFile = true;
            for (Component* component : object.Components())
                component->isFromFile = true;
            return true;
        });
    else if (auto asset = dynamic_cast<Asset*>(&made))
        Guard(asset, "OnLoad", [&] { asset->OnLoad(); });
}

Yaml Open(std::string_view path)
{
    const std::optional<std::string> text = Files::Read(path);
    if (!text)
        return {};
    auto file = std::make_unique<YamlFile>(*text, "content/" + std::string(path));
    const Yaml root = file->Root();
    ReadContext::KeepFile(std::move(file));
    return root;
}

struct BeingRead {
    const Object* object;
    explicit BeingRead(const Object& object) : object(&object) { beingRead.insert(&object); }
    ~BeingRead() { beingRead.erase(object); }
};

void ReadWith(const std::function<void(const Yaml&, Object&)>& read, const Yaml& from, Object& made)
{
    ReadContext reading(dynamic_cast<SceneObject*>(&made));
    reading.holder = &made;
    GuardReading(from, [&] { return read(from, made), true; });
}

// `PongRules: { Controls: TAP, … }`
Object* LoadSettings(const std::string& path, std::string_view name)
{
    const std::string file = path + ".yaml";
    const ReadContext reading(nullptr);
    const Yaml root = Open(file);
    if (!root)
        return nullptr;
    settingsTimes[file] = Files::ChangeTime(file);
    const std::string_view className = root.Count() ? (*root.begin()).key : std::string_view();
    const Class* type = Class::Find(className);
    if (!type && Files::isPartial)
        return nullptr;
    if (!type || !type->make || root.Count() != 1) {
        std::vector<std::string_view> names;
        for (const Class* each : Class::All())
            if (each->make)
                names.push_back(each->name);
        root.Error(
            "a settings file must begin with its class" +
            (type ? " and contain nothing else" : "; there is no class '" + std::string(className) + "'" + DidYouMean(className, names)));
        return nullptr;
    }
    Object* made = type->New().Get();
    const Yaml fields = (*root.begin()).value;
    made->origin = fields.Where();
    made->isFromFile = true;
    SetName(*made, name);
    cache[path] = made; // before reading its fields, because settings may refer to each other in circles
    ReadFields(fields, *type, *made);
    if (auto asset = dynamic_cast<Asset*>(made))
        ReadContext::CallOnLoadLater(*asset);
    return made;
}

Object* LoadFrom(detail::Folder& folder, std::string_view place, std::string_view name)
{
    const std::string path = std::string(place) + "/" + std::string(name);
    Cache& own = folder.type && *folder.type == typeid(SceneObject) && !folder.readAll ? templatesByWorld[Resources::world] : cache;
    for (const Cache* from : {&cache, &own})
        if (const auto cached = from->find(path); cached != from->end() && cached->second)
            return cached->second.Get();

    Object* made = nullptr;
    if (folder.find) {
        made = folder.find(name);
        if (!made)
            return nullptr;
        cache[path] = made;
    } else if (folder.readAll) {
        if (folder.isRead)
            return nullptr;
        folder.isRead = true;
        const ReadContext reading(nullptr);
        for (const std::string& file : Files::List(folder.name, folder.extension))
            if (const Yaml root = Open(file)) {
                const std::string_view inFolder = std::string_view(file).substr(folder.name.size() + 1);
                GuardReading(root, [&] { return folder.readAll(root, inFolder.substr(0, inFolder.rfind('.'))), true; });
            }
        for (const auto& [each, asset] : std::map(cache)) // a copy, because OnLoad may load more assets
            if (asset && each.starts_with(folder.name) && each[folder.name.size()] == '/')
                Share(*asset);
        return LoadFrom(folder, place, name);
    } else {
        const std::string file = path + std::string(folder.extension), found = Files::Find(file);
        if (found.empty())
            return nullptr;
        const ReadContext reading(nullptr);
        made = folder.make();
        SetName(*made, name);
        own[path] = made;
        const BeingRead mark(*made);
        if (folder.readRaw)
            Guard(made, "reading", [&] { folder.readRaw(file, *made); });
        else if (const Yaml root = Open(file)) {
            made->origin = root.Where();
            ReadWith(folder.readOne, root, *made);
        }
    }
    Share(*made);
    return made;
}

const AssetFolder<SceneObject> templates("templates", [](const Yaml& file, SceneObject& made) { ReadObject(file, made, false); });
}

void detail::ReadFieldsOf(const Yaml& from, Object& made) { ReadFields(from, Class::Of(made), made); }
void detail::AddFolder(Folder folder) { Folders().push_back(std::move(folder)); }

Object& detail::AddToFolder(const std::type_info& type, std::string_view name, Object* made, const Yaml& place)
{
    const std::vector<Folder*> folders = FoldersOf(type);
    const auto many = std::find_if(folders.begin(), folders.end(), [](const Folder* folder) { return folder->readAll && folder->isRead; });
    if (many == folders.end())
        throw Error("AddAsset may only be called by the reader of an AssetFolder");
    Ref<Object>& entry = cache[std::string((*many)->name) + "/" + std::string(name)];
    if (entry)
        place.Error("the name '" + std::string(name) + "' is used twice");
    entry = made;
    made->origin = place.Where();
    made->isFromFile = true;
    SetName(*made, name);
    return *made;
}

bool detail::HasFolder(const std::type_info& type) { return type != typeid(SceneObject) && !FoldersOf(type).empty(); }
bool detail::IsBeingRead(const Object& asset) { return beingRead.contains(&asset); }

Object* detail::ReadInlineAsset(const std::type_info& type, const Yaml& from)
{
    for (Folder* folder : FoldersOf(type))
        if (folder->readOne) {
            Object* made = folder->make();
            made->origin = from.Where();
            GuardReading(from, [&] { return folder->readOne(from, *made), true; });
            return made;
        }
    return nullptr;
}

std::string detail::DidYouMeanAsset(std::string_view wrong, const std::type_info& type)
{
    const std::vector<std::string> names = Resources::Names(type, "");
    return DidYouMean(wrong, std::vector<std::string_view>(names.begin(), names.end()));
}

Object* Resources::Load(const std::type_info& type, std::string_view name)
{
    if (name.empty())
        return nullptr;
    constexpr std::string_view anyWorld = "world/";
    if (name.starts_with(anyWorld))
        return Load(type, world + "/" + std::string(name.substr(anyWorld.size())));
    const std::vector<detail::Folder*> folders = FoldersOf(type);
    for (detail::Folder* folder : folders)
        if (Object* found = LoadFrom(*folder, folder->name, name))
            return found;
    if (!folders.empty())
        return nullptr;
    const std::string path = std::string(settingsFolder) + "/" + std::string(name);
    const auto cached = cache.find(path);
    return cached != cache.end() && cached->second ? cached->second.Get() : LoadSettings(path, name);
}

Object* Resources::LoadFromFolder(std::string_view place, const std::type_info& type, std::string_view name)
{
    for (detail::Folder* folder : FoldersOf(type))
        if (!folder->readAll && !folder->find)
            if (Object* found = LoadFrom(*folder, place, name.substr(0, name.size() - (name.ends_with(".txt") ? 4 : 0))))
                return found;
    return nullptr;
}

void Resources::Add(std::string_view name, Ref<Object> made)
{
    const Object& object = *made;
    const std::vector<detail::Folder*> folders = FoldersOf(typeid(object));
    SetName(*made, name);
    cache[std::string(folders.empty() ? settingsFolder : folders[0]->name) + "/" + std::string(name)] = made;
}

std::vector<std::string> Resources::Names(const std::type_info& type, std::string_view inside)
{
    std::set<std::string> names;
    const auto add = [&](std::string_view path, std::string_view folder) {
        path.remove_prefix(folder.size() + 1);
        if (inside.empty() || (path.starts_with(inside) && path.size() > inside.size() && path[inside.size()] == '/'))
            names.emplace(path);
    };
    const auto addAll = [&](std::string_view folder, std::string_view extension) {
        for (const std::string& file : Files::List(folder, extension))
            add(std::string_view(file).substr(0, file.size() - extension.size()), folder);
    };
    const std::vector<detail::Folder*> folders = FoldersOf(type);
    std::vector<std::string_view> places;
    for (detail::Folder* folder : folders) {
        places.push_back(folder->name);
        if (folder->readAll)
            LoadFrom(*folder, folder->name, ""); // reads them all
        else if (!folder->find)
            addAll(folder->name, folder->extension);
    }
    if (folders.empty()) {
        places.push_back(settingsFolder);
        addAll(settingsFolder, ".yaml");
    }
    for (const auto& [path, made] : cache)
        for (std::string_view place : places)
            if (made && path.starts_with(place) && path[place.size()] == '/')
                add(path, place);
    return {names.begin(), names.end()};
}

void Resources::LoadEverything()
{
    std::set<const std::type_info*> types{&typeid(Asset)};
    for (const detail::Folder& folder : Folders())
        types.insert(folder.type);
    for (const std::type_info* type : types)
        for (const std::string& name : Names(*type, ""))
            Load(*type, name);
}

// Reads the file into the existing object.
static void ReadSettingsAgain(const std::string& file, Object& settings)
{
    const ReadContext reading(nullptr);
    const Yaml root = Open(file);
    const Class& type = Class::Of(settings);
    const Yaml fields = root.Find(type.name);
    if (!fields)
        return root.Error("settings cannot change their class while the game runs: restart it");
    const Ref<Object> earlier = type.New(); // gets the old values; never destroyed, as callers may still use elements of its lists
    for (const Field& field : type.fields)
        field.type->swap(field.AddressIn(&settings), field.AddressIn(earlier.Get())); // resets what the file no longer sets
    ReadFields(fields, type, settings);
    ReadContext::CallOnLoadLater(dynamic_cast<Asset&>(settings));
}

// Rereads a settings file, then all files that start from it with `from:`. `changed` is the file that the first call was made for.
static void ReadSettingsWithDependents(const std::string& file, const std::string& changed)
{
    const std::string path = file.substr(0, file.rfind('.'));
    if (const Ref<Object> settings = cache[path])
        ReadSettingsAgain(file, *settings);
    const std::string_view name = std::string_view(path).substr(settingsFolder.size() + 1);
    for (const auto& [other, time] : settingsTimes) {
        const Yaml root = Open(other), from = root.Count() ? (*root.begin()).value.Find("from") : Yaml();
        if (from.Text() != name)
            continue;
        if (other == changed) // a file starts from only one other, so a cycle always leads back to the changed file
            from.Error("this file and '" + std::string(name) + "' start from each other: remove one 'from'");
        else
            ReadSettingsWithDependents(other, changed);
    }
}

void Resources::ReadChangedSettings()
{
    for (auto& [file, time] : settingsTimes) {
        const int64_t now = Files::ChangeTime(file);
        if (now == time || now == 0) // 0: an editor is saving the file right now
            continue;
        time = now;
        ReadSettingsWithDependents(file, file);
    }
}
}
