#include "engine/data/Mesh.h"
#include "engine/data/Resources.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/render/Surroundings.h"
#include "Strip.h"

using namespace engine;

// Hair and leaves while apes run, stop and hop beside a plant: twelve frames from two seconds.
SHEET("hair")
{
    Display::Open({.title = "sheet", .width = 960, .height = 540});
    Display::quality = Display::Quality::Full;
    double now = 0;
    Time::SetSource([&] { return now += Time::step; });
    const Ref<Camera> camera = New<SceneObject>("Eye")->Add<Camera>();
    camera->fieldOfView = 32;
    camera->transform().SetPosition({0, .95f, -3.6f});

    std::vector<Ref<SceneObject>> apes;
    for (const char* name : {"apes/Purple", "apes/Blue", "apes/Orange"}) {
        apes.push_back(Instantiate(Resources::Load<SceneObject>(name)));
        apes.back()->transform().SetEulerAngles({0, 180, 0});
    }
    const Ref<SceneObject> room = Instantiate(Resources::Load<SceneObject>("sets/Living room"));
    const Ref<Transform> plant = room->transform().Find("Plant");
    plant->SetParent({});
    plant->SetPosition({1.2f, 0, .6f});
    Destroy(room);

    sheets::Strip all(4, 3, 480, 270);
    constexpr int frames = 120;
    for (int frame = 0; frame < frames; ++frame) {
        const float time = frame / 60.f, run = std::clamp(time - .3f, 0.f, .5f) * 2;
        for (size_t i = 0; i < apes.size(); ++i)
            apes[i]->transform().SetPosition({-1.6f + run + i * .7f, std::max(0.f, std::sin((time - 1) * 6)) * .4f * (time > 1), 0});
        Frame::Run();
        if (frame % (frames / 12) == 5)
            all.Add(Display::Screenshot());
    }
    sheets::Save("hair", all.Picture());
    Time::SetSource(nullptr);
}

// A single model in the breeze, six frames from eight seconds: `sway alien/Lolly hair_script`. Flags of the component may follow.
SHEET("sway")
{
    if (words.size() < 3)
        throw Error("arguments are missing: name a model and the component that moves it, such as: sway alien/Lolly hair_script");
    Display::Open({.title = "sheet", .width = 640, .height = 360});
    Display::quality = Display::Quality::Full;
    double now = 0;
    Time::SetSource([&] { return now += .2; });
    const Ref<MeshRenderer> plant = New<SceneObject>("Plant")->Add<MeshRenderer>();
    plant->mesh = Resources::Load<Mesh>(words[1]);
    plant->mesh->Prepare();
    Component& swaying = plant->object->Add(*Class::Find(words[2])->component);
    for (const std::string& flag : words.subspan(3))
        FindField(swaying, flag).As<bool>() = true;
    const Bounds box = plant->WorldBounds();
    const Ref<Camera> camera = New<SceneObject>("Eye")->Add<Camera>();
    camera->fieldOfView = 32;
    camera->transform().SetPosition(box.center - Forward * glm::length(box.extents) * 3.5f);

    sheets::Strip all(3, 2, 640, 360);
    for (int frame = 0; frame <= 40; ++frame) {
        Frame::Run();
        if (frame % 8 == 0)
            all.Add(Display::Screenshot());
    }
    sheets::Save("sway", all.Picture());
    Time::SetSource(nullptr);
}
