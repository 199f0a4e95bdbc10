#include "engine/animation/Animator.h"
#include "engine/data/Files.h"
#include "engine/data/Model.h"
#include "engine/data/Resources.h"
#include "engine/data/Scenes.h"
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/render/Graphics.h"
#include "engine/render/MaterialParser.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/Post.h"
#include "engine/render/Renderer.h"
#include "engine/render/Surroundings.h"
#include "game/fx/PaintReceiver.h"
#include "Sheet.h"
#include <cstdio>
#include <sstream>

using namespace engine;

static void WritePng(std::string_view name, const Bitmap& bitmap)
{
    const Bytes file = bitmap.ToPng();
    if (FILE* to = std::fopen(sheets::File(name).c_str(), "wb")) {
        std::fwrite(file.data(), 1, file.size(), to);
        std::fclose(to);
    }
}

static Ref<SceneObject> Put(std::string_view material, std::string_view shapes, Vector3 at, float turn = 0)
{
    Ref<SceneObject> object = New<SceneObject>("thing");
    object->transform().SetPosition(at);
    object->transform().SetEulerAngles({0, turn, 0});
    Model model;
    Model::Group group;
    group.material = "x";
    group.shapes = ReadShapes(shapes, 0, [](std::string text) { std::printf("%s\n", text.c_str()); });
    model.groups.push_back(group);
    Ref<Mesh> mesh = New<Mesh>();
    model.MakeMesh(*mesh);
    Ref<MeshRenderer> renderer = object->Add<MeshRenderer>();
    renderer->mesh = mesh;
    Ref<Material> made = New<Material>();
    ParseMaterial(material, *made, [](std::string text) { std::printf("%s\n", text.c_str()); });
    renderer->sharedMaterials = {made};
    return object;
}

SHEET("balls")
{
    Display::Open({.width = 1920, .height = 1080});
    if (words.size() < 2)
        Display::quality = Display::Quality::Full;
    Display::WindowChanged();
    Ref<SceneObject> view = New<SceneObject>("View");
    view->tag = "MainCamera";
    view->transform().SetPosition({0, 1.25, -4.6});
    view->transform().SetEulerAngles({2.86, 0, 0});
    view->Add<Camera>()->fieldOfView = 26;
    auto profile = New<PostProfile>();
    profile->depthOfField = {4.4f, 2.69f, 100, false, KernelSize::Large};
    view->Add<PostBehaviour>()->profile = profile;

    Put("f1dcb0 f8ebcd tiles 1.3 gloss .12", "slab 6 6 .3 .3 .1", {0, 0, 0});
    Put("5c8f96 66999f stripes .625 gloss .02", "box 6 3 .2 .02", {0, 1.5, 1.3});
    Put("2f86ee a9d0fb fuzz 1 fur .018", "melt .02, egg 0 0 0 .4 .4 .4, egg 0 0 .4 .2 .2 .2 second", {-1.2, .45, 0}, 150);
    Put("e8596c gloss .35", "egg 0 0 0 .4 .4 .4", {0, .4, 0});
    Put("e8596c fff3dd stripes 8 gloss .35", "lathe .3 0 .35 .1 .35 .4 .3 .5 0 .5", {1, 0, 0});
    Put("4fa39b 7cc4b8 stripes .125 fuzz .5", "box .5 .5 .16 .08 puff", {1.7, .4, .4}, 170);
    Put("ffcb3d gloss .45", "egg 0 0 0 .1 .1 .1", {.4, .1, -.6});
    for (int i = 0; i < 2; ++i)
        Frame::Run();
    const double start = Time::Precise();
    Frame::Run();
    const Bitmap picture = Display::Screenshot();
    std::printf("%.1f ms\n", (Time::Precise() - start) * 1e3);
    WritePng("balls.png", picture);
}

// A scene as players see it, after a moment of play.
static void DrawScene(std::string_view scene, std::string_view file, std::span<const std::string> words,
                      const std::function<void(double left)>& play)
{
    const bool isPlain = words.size() > 1 && words[1] == "plain";
    Display::Open({.width = isPlain ? 640 : 1920, .height = isPlain ? 360 : 1080});
    Mesh::levelOfDetail = isPlain ? .5f : 1;
    Display::quality = isPlain ? Display::Quality::Plain : Display::Quality::Full;
    Display::WindowChanged();
    Random::Seed(3);
    double now = 0;
    Time::SetSource([&] { return now; });
    const auto prepared = PreparedScene::Read(scene);
    if (!prepared)
        throw Error("there is no scene " + std::string(scene));
    prepared->Enter();
    constexpr int frames = 200;
    for (int i = 0; i <= frames; ++i) {
        Display::draws = i >= frames - 1; // the first frame compiles shaders
        now += Time::step;
        play((frames - i) * Time::step);
        const double start = Time::Precise();
        Frame::Run();
        if (i == frames)
            std::printf("%.1f ms\n", (Time::Precise() - start) * 1e3);
    }
    const std::string name(file);
    WritePng(name + (isPlain ? "-plain.png" : ".png"), Display::Screenshot());
}

SHEET("hub")
{
    DrawScene("Look hub", "hub", words, [](double) {});
}

// The scene behind a menu or a message.
SHEET("behind")
{
    DrawScene("Look hub", "behind", words, [](double left) {
        if (left > Time::step * 2)
            return;
        const Ref<SceneObject> eye = Camera::Main()->object;
        eye->Get<PostBehaviour>()->SetEnabled(false);
        if (!eye->Get<PostBehaviourTransparent>()) {
            const Ref<PostProfile> profile = New<PostProfile>();
            profile->depthOfField = {.5f, 1, 50, false, KernelSize::VeryLarge};
            eye->Add<PostBehaviourTransparent>()->profile = profile;
        }
    });
}

// Two apes run in from behind, one has just jumped.
SHEET("arena")
{
    std::map<std::string, Vector3> places;
    DrawScene("Look arena", "arena", words, [&](double left) {
        for (const Ref<Animator>& ape : FindAll<Animator>())
            if (ape->object->name == "Blue" || ape->object->name == "Green") {
                const Vector3 place = places.try_emplace(ape->object->name, ape->transform().Position()).first->second;
                ape->transform().SetPosition(place - ape->transform().Forward() * (left * 2.2));
            }
        for (const Ref<ParticleSystem>& stars : FindAll<ParticleSystem>())
            if (stars->shape == ParticleSystem::Shape::Star && std::abs(left - .3) < Time::step / 2)
                stars->Play();
    });
}

// All models and faces as menus show them.
SHEET("render")
{
    Display::Open({.width = 640, .height = 360});
    Display::quality = words.size() > 1 ? Display::Quality::Plain : Display::Quality::Full;
    Mesh::levelOfDetail = 1;
    std::vector<std::string> names;
    for (const Ref<Mesh>& mesh : Resources::LoadAll<Mesh>(""))
        names.push_back("model:" + mesh->name + " blue");
    for (const char* color : {"Blue", "Purple", "Orange", "Green"})
        names.push_back("face:apes/" + std::string(color));
    constexpr int size = 128, columns = 14;
    Bitmap sheet(columns * size, (names.size() + columns - 1) / columns * size, Color::FromHex(0xf6dfc6));
    for (size_t i = 0; i < names.size(); ++i) {
        const Ref<Sprite> sprite = Resources::Load<Sprite>(names[i]);
        if (!sprite)
            continue;
        sprite->Prepare();
        const Bitmap picture = sprite->texture->Read().Scaled(size, size);
        for (int y = 0; y < size; ++y)
            for (int x = 0; x < size; ++x) {
                const uint8_t* from = picture.At(x, y);
                uint8_t* to = sheet.At(i % columns * size + x, i / columns * size + y);
                for (int c = 0; c < 3; ++c)
                    to[c] = (from[c] * from[3] + to[c] * (255 - from[3])) / 255;
            }
    }
    WritePng("render.png", sheet);
}

// Every effect a moment after it began, with the up direction that the game mostly uses.
SHEET("effects")
{
    Display::Open({.width = 400, .height = 225});
    Display::quality = Display::Quality::Full;
    Display::resolution = {400, 225};
    double now = 0;
    Time::SetSource([&] { return now += Time::step; });
    const Ref<SceneObject> eye = New<SceneObject>("Eye");
    eye->transform().SetPosition({0, 1.9f, -3.1f});
    eye->transform().SetEulerAngles({24, 0, 0});
    eye->Add<Camera>()->fieldOfView = 40;
    New<SceneObject>("Light")->Add<Surroundings>()->theme = "beach";
    Put("a39a8c 988f82 tiles .5", "flat 12 12", {0, 0, 3});

    std::vector<std::string> names;
    for (const char* file : {"play", "omni", "dir", "hits"}) {
        std::istringstream lines(*Files::Read("effects/" + std::string(file) + ".yaml"));
        for (std::string line; std::getline(lines, line);)
            if (const size_t colon = line.find(':'); colon != line.npos && line[0] != '#' && line[0] != ' ')
                names.push_back(line.substr(0, colon));
    }
    constexpr int columns = 12, width = 200, height = 112;
    Bitmap sheet(columns * width, (names.size() + columns - 1) / columns * height);
    for (size_t i = 0; i < names.size(); ++i) {
        const Ref<SceneObject> effect = Instantiate(Resources::Load<SceneObject>(names[i]), Vector3(0, .25f, 0), LookRotation(Up));
        for (const Ref<ParticleSystem>& system : effect->AllInChildren<ParticleSystem>())
            if (system->takesPlayerColor)
                system->startColor = Color::FromHex(0x2f86ee);
        const int frames = effect->InChildren<ParticleSystem>()->loop ? 70 : 16;
        for (int frame = 0; frame < frames; ++frame) {
            Display::draws = frame == frames - 1;
            Frame::Run();
        }
        const Bitmap picture = Display::Screenshot().Scaled(width, height);
        for (int y = 0; y < height; ++y)
            std::memcpy(sheet.At(i % columns * width, i / columns * height + y), picture.At(0, y), width * 4);
        Destroy(effect);
    }
    WritePng("effects.png", sheet);
}

// Objects during a change: one ape fades, another is frozen blue, a drum and the ball wobble where they were hit, and the deck is painted.
SHEET("changes")
{
    DrawScene("Look arena", "changes", words, [&](double left) {
        if (left > Time::step * 8.5 || left < Time::step * 7.5)
            return;
        for (const Ref<MeshRenderer>& renderer : FindAll<MeshRenderer>()) {
            const std::string top = renderer->transform().Root()->object->name, name = renderer->object->name;
            const bool isPurple = renderer->object->Path().find("Purple") != std::string::npos;
            const bool isOrange = renderer->object->Path().find("Orange") != std::string::npos;
            for (const Ref<Material>& material : isPurple || isOrange ? renderer->materials() : std::vector<Ref<Material>>())
                if (isPurple)
                    material->color.a = .5f;
                else
                    material->Set("_BaseColorTint", Color(.6f, .8f, 1, 1));
            if (renderer->material() && renderer->material()->shader->name == "Custom/wobbly") {
                renderer->material()->Set("_hitPosition", Vector4(0, .4f, -.4f, 0));
                renderer->material()->Set("_hitTime", static_cast<float>(Time::sinceSceneStart));
                renderer->material()->Set("_hitForce", .75f);
            }
            if (name != "Deck")
                continue;
            const auto paint = renderer->object->Add<PaintReceiver>();
            for (int i = 0; i < 12; ++i)
                paint->SubmitPaintAction({.08f + i * .07f, .5f + .17f * std::sin(i * 1.3f)},
                                         Resources::Load<Texture>("brush:splat " + std::to_string(i)), {1.3f, 1.3f}, 30,
                                         Color::FromHex(i % 2 ? 0x9355e0 : 0x55bb3c), false);
        }
    });
}
