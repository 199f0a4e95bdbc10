// Models in rows, by the content file that defines them: ./test sheet models props hats
// Close-ups of apes with the expressions that these triggers cause: ./test sheet faces Score Lose
#include "engine/animation/Animator.h"
#include "engine/data/Model.h"
#include "engine/data/Resources.h"
#include "engine/physics/RagdollRig.h"
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/render/Renderer.h"
#include "engine/render/Surroundings.h"
#include "game/characters/PlayerAvatarFactory.h"
#include "game/characters/PlayerRenderers.h"
#include "Sheet.h"
#include <cstdio>

using namespace engine;

namespace {
constexpr int cell = 300, columns = 8; // pixels

class Studio {
public:
    explicit Studio(int count) : m_Sheet(std::min(count, columns) * cell, (count + columns - 1) / columns * cell, Color::FromHex(0xfff3dd))
    {
        Display::Open({.width = 2 * cell, .height = 2 * cell * 9 / 16});
        Display::quality = Display::Quality::Full;
        Mesh::levelOfDetail = 1; // highest quality, however slow this machine is
        Display::WindowChanged();
        Time::SetSource([this] { return m_Now; });
        NewSceneObject("Light")->Add<Surroundings>()->theme = "beach";
        const Ref<SceneObject> view = NewSceneObject("View");
        view->tag = "MainCamera";
        view->Add<Camera>()->fieldOfView = 20;
        const Vector3 way = Euler(22, 20, 0) * Forward; // from the front, a little from above and from its right
        view->transform().SetPosition(way * -5.9f);
        view->transform().LookAt(Vector3(0));
        m_Floor = NewSceneObject("Floor")->Add<MeshRenderer>();
        m_Floor->mesh = New<Mesh>();
        Model({{{"Linen", -1, false, ReadShapes("flat 40", 0, [](std::string) {})}}, {}}).MakeMesh(*m_Floor->mesh);
    }

    // The bounds fill the image.
    void Shoot(SceneObject& model, const Bounds& bounds, float ground, std::string_view name, float afterSeconds = 0)
    {
        const float size = glm::length(bounds.extents);
        model.transform().SetLocalScale(Vector3(1 / size));
        model.transform().SetEulerAngles({0, 180, 0}); // as in play, where the sun is behind the camera
        model.transform().SetPosition(Euler(0, 180, 0) * bounds.center / -size);
        m_Floor->transform().SetPosition({0, (ground - bounds.center.y) / size - .002f, 0});
        Display::draws = false;
        for (float at = 0; at < afterSeconds; at += Time::step)
            Advance();
        Display::draws = true;
        Advance();
        const Bitmap whole = Display::Screenshot();
        const Bitmap shot = whole.Part((whole.width - whole.height) / 2, 0, whole.height, whole.height).Scaled(cell, cell);
        const int x = m_Count % columns * cell, y = m_Count / columns * cell;
        for (int row = 0; row < cell; ++row)
            std::memcpy(m_Sheet.At(x, y + row), shot.At(0, row), cell * 4);
        std::printf("%s%s", m_Count % columns ? ", " : "\n", std::string(name).c_str());
        ++m_Count;
    }

    void Write(std::string_view name)
    {
        std::printf("\n");
        const Bytes file = m_Sheet.ToPng();
        if (FILE* to = std::fopen(sheets::File(name).c_str(), "wb")) {
            std::fwrite(file.data(), 1, file.size(), to);
            std::fclose(to);
        }
    }

private:
    void Advance()
    {
        m_Now += Time::step;
        Frame::Run();
    }

    Bitmap m_Sheet;
    int m_Count = 0;
    double m_Now = 0;
    Ref<MeshRenderer> m_Floor;
};
}

SHEET("models")
{
    std::vector<Ref<Mesh>> models;
    std::vector<std::string> files(words.begin() + 1, words.end());
    if (files.empty())
        files = {"beach", "hats", "props", "room", "worn", "face"};
    for (const std::string& file : files)
        for (const Ref<Mesh>& model : Resources::LoadAll<Mesh>(file))
            models.push_back(model);
    Studio studio(static_cast<int>(models.size()));
    const Ref<MeshRenderer> shown = NewSceneObject("Model")->Add<MeshRenderer>();
    shown->colors = "orange";
    size_t triangles = 0;
    for (const Ref<Mesh>& model : models) {
        model->Prepare();
        shown->mesh = model;
        const Bounds bounds = model->LocalBounds();
        studio.Shoot(*shown->object, bounds, bounds.Min().y, model->name);
        triangles += model->triangles.size() / 3;
    }
    std::printf("\n%zu triangles", triangles);
    studio.Write("models.png");
}

SHEET("faces")
{
    std::vector<std::string> triggers(words.begin() + 1, words.end());
    if (triggers.empty())
        triggers = {"Idle", "Running", "Score", "Charging up", "Panic", "Lose", "Asleep", "Jump"};
    Studio studio(static_cast<int>(triggers.size()));
    constexpr const char* colors[] = {"apes/Blue", "apes/Purple", "apes/Orange", "apes/Green"};
    for (size_t i = 0; i < triggers.size(); ++i) {
        const Ref<SceneObject> ape = Instantiate(Resources::Load<SceneObject>(colors[i % std::size(colors)]));
        ape->Get<Animator>()->SetTrigger(triggers[i]);
        studio.Shoot(*ape, {{0, .75f, 0}, {.3f, .3f, .3f}}, 0, triggers[i], .4f);
        Destroy(ape);
    }
    studio.Write("faces.png");
}

// Complete templates: ./test sheet figures orangutan/Orangutan apes/Blue
SHEET("figures")
{
    Studio studio(static_cast<int>(words.size()) - 1);
    for (size_t i = 1; i < words.size(); ++i) {
        const Ref<SceneObject> figure = Instantiate(Resources::Load<SceneObject>(words[i]));
        studio.Shoot(*figure, {{0, .75f, 0}, Vector3(.52f)}, 0, words[i], .4f);
        Destroy(figure);
    }
    studio.Write("figures.png");
}

// Every item that apes can wear, worn by one. Words select the items whose names contain one of them.
SHEET("worn")
{
    const Ref<PlayerAvatarFactory> factory = Instantiate(Resources::Load<SceneObject>("persistent/Apes"))->Get<PlayerAvatarFactory>();
    const AvatarCustomizeProps& catalogue = factory->AvatarCustomizeProps();
    std::vector<std::pair<Ref<AvatarPropContainer>, EAvatarPropId>> things;
    for (const EnumMember& member : EnumMembers<EAvatarPropId>()) {
        const auto id = static_cast<EAvatarPropId>(member.value);
        const AvatarProp* prop = catalogue.GetProp(id);
        if (!prop || id == catalogue.GetDefaultIdForType(prop->Part))
            continue;
        const Ref<AvatarPropContainer> thing = factory->InstantiateProp(id);
        const std::string& name = thing->object->name;
        thing->object->SetActive(false); // hidden until its turn
        if (words.size() < 2 || std::ranges::any_of(words, [&](const std::string& word) { return name.find(word) != name.npos; }))
            things.push_back({thing, id});
        else
            Destroy(thing->object);
    }
    Studio studio(static_cast<int>(things.size()));
    constexpr const char* colors[] = {"Blue", "Purple", "Orange", "Green"};
    for (size_t i = 0; i < things.size(); ++i) {
        const auto& [thing, id] = things[i];
        const std::string color = colors[i % std::size(colors)];
        thing->object->SetActive(true);
        const Ref<SceneObject> ape = Instantiate(Resources::Load<SceneObject>("avatars/" + color));
        ape->InChildren<RigidBody>()->kinematic = true;
        ape->InChildren<RagdollRig>()->SetMode(RagdollRigMode::Kinematic);
        catalogue.ChangeVisibilityOfBones(id, ape->transform(), false);
        for (const auto& hair : thing->object->AllInChildren<PlayerColoredRenderer>())
            hair->SetColor(Resources::Load<AvatarInfo>("Avatars/" + color)->UIColor());
        Bounds seen{{0, .9f, 0}, Vector3(.36f)};
        for (const auto& piece : thing->object->AllInChildren<AvatarItemAttacher>()) {
            piece->AttachToAvatar(*ape);
            if (piece->AttachConfig.SkeletonBone == AvatarSkeletonInfo::SkeletonBones::HAND_R)
                seen.center = {.15f, .5f, 0};
        }
        if (thing->PropType == EAvatarPropType::FEET)
            seen = {{0, .13f, 0}, Vector3(.2f)};
        studio.Shoot(*ape, seen, 0, thing->object->name, .4f);
        Destroy(ape);
    }
    studio.Write("worn.png");
}
