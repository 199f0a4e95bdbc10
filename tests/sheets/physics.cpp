#include "engine/physics/Physics.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Controller.h"
#include "engine/data/Bones.h"
#include "engine/data/Resources.h"
#include "engine/data/Scenes.h"
#include "engine/physics/RagdollRig.h"
#include "engine/render/Display.h"
#include "Sheet.h"
#include <cstdio>

using namespace engine;

// Sixteen moments of four apes that are thrown, lie and get up again.
SHEET("throw")
{
    constexpr int columns = 4, rows = 4, width = 640, height = 360;
    Display::Open({.width = width, .height = height});
    Mesh::fineness = .5f;
    Display::quality = Display::Quality::Plain;
    Display::WindowChanged();
    double now = 0;
    Time::Drive([&] { return now; });
    PreparedScene::Read("Arena")->Enter();
    Frame::Run();

    auto floor = New<SceneObject>("Floor");
    floor->Add<BoxCollider>()->size = {60, 1, 60};
    floor->transform().SetPosition({0, -.48f, 0});
    std::vector<Ref<RagdollRig>> rigs;
    for (const Ref<Bones>& bones : FindAll<Bones>()) {
        SceneObject& ragdoll = SceneObject::MakeSilent("Ragdoll");
        ragdoll.transform().SetPosition(bones->transform().Position());
        ragdoll.transform().SetRotation(bones->transform().Rotation());
        ragdoll.transform().SetLocalScale(bones->transform().WorldScale());
        rigs.push_back(ragdoll.Add<RagdollRig>());
        rigs.back()->Make(*bones);
        Wake(ragdoll);
        bones->object->Get<Animator>()->SetController(Resources::Load<AnimatorController>("character"));
    }

    Bitmap sheet(columns * width, rows * height, Color());
    for (int frame = 0; frame < 320; ++frame) {
        if (frame == 20)
            for (size_t i = 0; i < rigs.size(); ++i) {
                for (auto group : {RagdollMuscleGroup::Hips, RagdollMuscleGroup::Spine})
                    rigs[i]->SetGroupWeights(group, 1, 0);
                for (auto group : {RagdollMuscleGroup::Head, RagdollMuscleGroup::Arm, RagdollMuscleGroup::Hand, RagdollMuscleGroup::Leg,
                                   RagdollMuscleGroup::Foot})
                    rigs[i]->SetGroupWeights(group, .25f, 0);
                rigs[i]->targetRoot->object->Get<Animator>()->SetTrigger("Flying");
                rigs[i]->AddImpulse(RagdollMuscleGroup::Spine, Euler(0, i * 90, 0) * Vector3(8, 45, 8));
            }
        if (frame == 80)
            for (const Ref<RagdollRig>& rig : rigs)
                rig->muscleWeight = 0;
        if (frame == 250)
            for (const Ref<RagdollRig>& rig : rigs) {
                const Vector3 pelvis = rig->muscles[0].body->Position();
                rig->targetRoot->SetPosition({pelvis.x, .02f, pelvis.z});
                rig->SetMode(RagdollRigMode::Kinematic);
                rig->targetRoot->object->Get<Animator>()->SetTrigger("Landing");
            }
        static constexpr int moments[] = {19, 24, 32, 40, 50, 60, 70, 80, 95, 120, 249, 252, 256, 262, 270, 300};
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
