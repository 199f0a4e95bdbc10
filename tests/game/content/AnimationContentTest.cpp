// The clips, poses and controllers in content/.
#include "engine/animation/AnimatedValue.h"
#include "engine/animation/BonePoser.h"
#include "engine/animation/Controller.h"
#include "engine/data/Files.h"
#include "engine/data/Resources.h"
#include <gtest/gtest.h>

using namespace engine;

namespace {
std::vector<Ref<AnimationClip>> AllClips() { return Resources::LoadAll<AnimationClip>(""); }
}

TEST(AnimationContent, AnimationFilesAreReadWithoutMessages)
{
    std::string mistakes;
    const Callback<void(const LogLine&)> note = [&](const LogLine& line) { mistakes += line.text + "\n"; };
    Log::lines.Add(note);
    EXPECT_GT(AllClips().size(), 40u);
    EXPECT_FALSE(Resources::LoadAll<AnimatorController>("").empty());
    Log::lines.Remove(note);
    EXPECT_EQ(mistakes, "");
}

// Unless a character flies, its lowest point is on the floor, never below. A loop ends as it begins.
TEST(AnimationContent, ClipsKeepCharactersOnGroundAndLoopSeamlessly)
{
    auto object = New<SceneObject>("Doll");
    auto bones = object->Add<Bones>();
    std::unique_ptr<BonePoser> poser;
    for (const Ref<AnimationClip>& clip : AllClips()) {
        if (clip->poses.IsEmpty())
            continue;
        if (!poser) {
            bones->Make(clip->poses.GetSkeleton());
            poser = std::make_unique<BonePoser>(bones);
        }
        const size_t count = Pose::ValueCount(*bones->skeleton);
        std::vector<float> values(count), first(count);
        const int moments = 40;
        for (int i = 0; i <= moments; ++i) {
            const float time = clip->length * i / moments;
            clip->poses.Evaluate(time, values.data());
            if (i == 0)
                first = values;
            poser->AddLayer(clip->poses, time, true);
            poser->Apply(std::array{1.f});
            float lowest = Infinity;
            for (const Skeleton::GroundPoint& ground : bones->skeleton->ground)
                lowest = std::min(lowest, bones->bones[ground.bone]->ToWorldPoint(ground.point).y);
            if (const float air = values.back(), lift = values[count - 3]; air == 0)
                EXPECT_NEAR(lowest, lift, .001f) << clip->name << " at " << time;
        }
        if (clip->loops)
            for (size_t i = 0; i < count; ++i)
                EXPECT_NEAR(std::remainder(values[i] - first[i], 360.f), 0, .01f) << clip->name;
    }
    Destroy(object);
    Frame::Run();
}

// Each track of a template's animators must find the object that it moves. Items that a character carries are created while the game runs,
// so for these, a template with the object's name must exist.
TEST(AnimationContent, AnimationTracksFindTheirObjects)
{
    const auto isCarried = [](std::string_view target) {
        return !Files::Find("templates/hub/" + std::string(target.substr(0, target.find('.'))) + ".yaml").empty();
    };
    for (const Ref<SceneObject>& made : Resources::LoadAll<SceneObject>(""))
        for (const Ref<Animator>& animator : made->AllInChildren<Animator>(true)) {
            if (!animator->Controller())
                continue;
            for (const auto& layer : animator->Controller()->layers)
                for (const auto& state : layer.states)
                    if (state.clip)
                        for (const auto& track : state.clip->tracks)
                            EXPECT_TRUE(
                                isCarried(track.target) ||
                                AnimatedValue(*animator->object, state.child.empty() ? track.target : state.child + "." + track.target))
                                << made->name << ": '" << track.target << "' of " << state.clip->name << " in the state " << state.name;
        }
}
