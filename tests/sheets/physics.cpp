#include "engine/physics/Physics.h"
#include "engine/data/Bones.h"
#include "engine/data/Resources.h"
#include "engine/data/Scenes.h"
#include "engine/render/Display.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/characters/PlayerAvatarFactory.h"
#include "Sheet.h"
#include <cstdio>

using namespace engine;

namespace {
// Replaces the scene's decorative ape of that colour with a playable one.
Ref<BasePuppetBehaviour> Replace(const std::string& color, PlayerAvatarFactory& factory, EAvatarPropId hat)
{
    const Ref<SceneObject> player = New<SceneObject>("Player");
    for (const Ref<Bones>& bones : FindAll<Bones>())
        if (bones->object->name == color) {
            player->transform().SetPosition(bones->transform().Position());
            player->transform().SetRotation(bones->transform().Rotation());
            player->transform().SetLocalScale(bones->transform().WorldScale());
            bones->object->SetActive(false);
        }
    const Ref<SceneObject> ape = Instantiate(Resources::Load<SceneObject>("avatars/" + color), player->transform());
    for (const auto& piece : factory.InstantiateProp(hat)->object->AllInChildren<AvatarItemAttacher>())
        piece->AttachToAvatar(*ape);
    factory.AvatarCustomizeProps().ChangeVisibilityOfBones(hat, ape->transform(), false);
    return GubboPuppetBehaviourFactory::AddToGameObject(*ape, ECoreMechanic::UNIVERSAL);
}
}

// Sixteen frames of four apes that run, are thrown and get up again, wearing their hats.
SHEET("throw")
{
    constexpr int columns = 4, rows = 4, width = 640, height = 360;
    Display::Open({.width = width, .height = height});
    Display::quality = Display::Quality::Plain;
    Display::WindowChanged();
    double now = 0;
    Time::SetSource([&] { return now; });
    PreparedScene::Read("Look arena")->Enter();
    Frame::Run();

    const auto floor = New<SceneObject>("Floor");
    floor->Add<BoxCollider>()->size = {60, 1, 60};
    floor->transform().SetPosition({0, -.48f, 0});
    const auto factory = Instantiate(Resources::Load<SceneObject>("persistent/Apes"))->Get<PlayerAvatarFactory>();
    using enum EAvatarPropId;
    const std::vector puppets{Replace("Blue", *factory, HEAD_OBJECT_BASEBALLCAP), Replace("Purple", *factory, HEAD_OBJECT_TIARA),
                              Replace("Orange", *factory, HEAD_OBJECT_PIRATEHAT), Replace("Green", *factory, HEAD_OBJECT_TV)};

    Bitmap sheet(columns * width, rows * height, Color());
    for (int frame = 0; frame < 320; ++frame) {
        for (size_t i = 0; i < puppets.size(); ++i) {
            BasePuppetBehaviour& puppet = *puppets[i];
            puppet.GroundRayMode = EGroundRayMode::WorldDown;
            if (frame < 20) {
                puppet.TriggerAnimation("Running");
                puppet.PuppetSetup()->PlayerCapsule->SetVelocity(puppet.Root()->Forward() * 2.f);
            }
            if (frame != 20)
                continue;
            puppet.SetAllMuscleWeights(1, 0);
            puppet.StartRoutine(puppet.GiveImpulsToMuslesByGroupCR(RagdollMuscleGroup::Spine, Euler(0, i * 90, 0) * Vector3(8, 45, 8), true,
                                                                   i % 2 ? "Bouncy" : "Flying"));
        }
        static constexpr int moments[] = {10, 19, 22, 26, 32, 40, 50, 60, 70, 80, 85, 90, 95, 100, 120, 200};
        const auto moment = std::find(std::begin(moments), std::end(moments), frame);
        Display::draws = moment != std::end(moments) || frame == 0;
        now += Time::step;
        Frame::Run();
        if (moment == std::end(moments))
            continue;
        const Bitmap picture = Display::Screenshot();
        const int place = moment - moments;
        for (int y = 0; y < height; ++y)
            std::copy_n(picture.At(0, y), width * 4, sheet.At(place % columns * width, place / columns * height + y));
    }
    const Bytes file = sheet.ToPng();
    if (FILE* to = std::fopen(sheets::File("throw.png").c_str(), "wb")) {
        std::fwrite(file.data(), 1, file.size(), to);
        std::fclose(to);
    }
}
