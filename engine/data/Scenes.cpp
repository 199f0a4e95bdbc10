#include "Scenes.h"
#include "Files.h"
#include "ReadContext.h"
#include "Resources.h"

namespace engine {
namespace {
std::string currentName, nextName;
std::vector<std::weak_ptr<PreparedScene>> inPreparation;
std::unordered_set<uint64_t> prepared; // ids of assets whose expensive part was already created

// "Pong_jungle_server" without its middle word.
std::string WithoutTheme(std::string_view name)
{
    const size_t last = name.rfind('_');
    const size_t before = last == name.npos || last == 0 ? name.npos : name.rfind('_', last - 1);
    return before == name.npos ? std::string() : std::string(name.substr(0, before)) + std::string(name.substr(last));
}

// The world of "Pong_jungle_server" is "jungle". Without a middle word, or if that world does not exist, it is "beach".
std::string WorldOf(std::string_view name)
{
    const size_t first = name.find('_'), last = name.rfind('_');
    const std::string word(first == last ? "" : name.substr(first + 1, last - first - 1));
    return word.empty() || Files::Find("themes/" + word + ".yaml").empty() ? "beach" : word;
}

std::string FindScene(std::string_view name)
{
    for (const std::string& candidate : {std::string(name), WithoutTheme(name)}) {
        std::string path = "scenes/" + candidate + ".yaml";
        if (!candidate.empty() && !Files::Find(path).empty())
            return path;
    }
    return {};
}

// Reads the scene's root objects as children of `scene`.
void ReadScene(std::string_view path, SceneObject& scene, int depth)
{
    ReadContext reading(&scene);
    auto file = std::make_unique<YamlFile>(Files::Read(path).value_or(""), "content/" + std::string(path));
    const Yaml root = file->Root();
    ReadContext::KeepFile(std::move(file));
    const Yaml base = root.Find("from");
    if (base) {
        const std::string basePath = FindScene(base.Text());
        if (basePath.empty() || depth > 8)
            base.Error(depth > 8 ? "the scene starts from itself" : "there is no scene '" + std::string(base.Text()) + "'");
        else
            ReadScene(basePath, scene, depth + 1);
    }
    ReadRoots(root, scene, bool(base));
}

// Collects every asset that a scene reaches through fields, templates and other assets. An asset comes after those that it refers to.
class AssetCollector {
public:
    std::vector<Ref<Asset>> assets;

    void Visit(Object& object)
    {
        if (!m_Seen.insert(object.id).second)
            return;
        if (auto top = dynamic_cast<SceneObject*>(&object)) {
            top->Walk(true, [&](SceneObject& at) {
                m_Seen.insert(at.id);
                for (Component* component : at.Components())
                    Visit(*component);
                return true;
            });
            return;
        }
        if (auto component = dynamic_cast<Component*>(&object); component && component->isFromFile)
            Visit(*component->object); // a reference to a template's component includes the whole template
        if (const Class* type = Class::Find(typeid(object)))
            for (const Field& field : type->fields)
                Visit(*field.type, field.AddressIn(&object));
        if (auto asset = dynamic_cast<Asset*>(&object))
            assets.push_back(asset);
    }

private:
    void Visit(const Type& type, const void* value)
    {
        switch (type.kind) {
        case Type::Kind::Reference:
            if (Object* target = type.get(value))
                Visit(*target);
            break;
        case Type::Kind::Record:
            for (const Field& field : type.fields())
                Visit(*field.type, field.AddressIn(value));
            break;
        case Type::Kind::List:
            for (size_t i = 0; i < type.count(value); ++i)
                Visit(*type.element, type.at(value, i));
            break;
        case Type::Kind::Shared:
            if (const void* record = type.at(value, 0))
                Visit(*type.element, record);
            break;
        default:
            break;
        }
    }

    std::unordered_set<uint64_t> m_Seen;
};
}

std::shared_ptr<PreparedScene> PreparedScene::Read(std::string_view name)
{
    const std::string path = FindScene(name);
    if (path.empty())
        return nullptr;
    if (Files::reloadsSettings)
        Resources::ReadChangedSettings();

    const std::shared_ptr<PreparedScene> scene(new PreparedScene);
    scene->m_Name = name;
    SceneObject& holder = SceneObject::MakeDormant("");
    const std::string worldOfPlay = std::exchange(Resources::world, WorldOf(name));
    ReadScene(path, holder, 0);
    Resources::world = worldOfPlay;
    scene->m_Roots.assign(holder.Children().begin(), holder.Children().end());
    for (SceneObject* root : scene->m_Roots)
        root->transform().SetParent(nullptr, false);
    delete &holder;

    AssetCollector collector;
    for (SceneObject* root : scene->m_Roots)
        collector.Visit(*root);
    for (const Ref<Asset>& asset : collector.assets)
        if (!prepared.contains(asset.Id()))
            scene->m_Waiting.push_back(asset);
    inPreparation.push_back(scene);
    return scene;
}

PreparedScene::~PreparedScene()
{
    for (SceneObject* root : m_Roots)
        delete root;
}

void PreparedScene::Enter()
{
    if (m_Roots.empty())
        return;
    nextName = m_Name;
    SwitchScene(std::exchange(m_Roots, {}));
}

std::string_view PreparedScene::Current() { return currentName; }

void PreparedScene::BecomeCurrent()
{
    currentName = std::exchange(nextName, {});
    Resources::world = WorldOf(currentName);
}

void PreparedScene::Advance()
{
    const double start = Time::Precise();
    std::erase_if(inPreparation, [](const auto& scene) { return scene.expired() || scene.lock()->IsReady(); });
    for (const auto& waiting : inPreparation)
        if (const std::shared_ptr<PreparedScene> scene = waiting.lock())
            for (; !scene->IsReady() && Time::Precise() - start < secondsPerFrame; ++scene->m_Next) {
                const Ref<Asset> asset = scene->m_Waiting[scene->m_Next];
                if (asset && prepared.insert(asset.Id()).second)
                    Guard(asset.Get(), "Prepare", [&] { asset->Prepare(); });
            }
}
}
