#include "engine/animation/Controller.h"
#include "engine/data/Resources.h"
#include "engine/data/Yaml.h"
#include <gtest/gtest.h>

using namespace engine;

namespace {
std::string heard;

struct Recorder : Component {
    void Hear(std::string what) { heard += what; }
    float level = 0;
    Vector3 place{0};

    CLASS(Recorder, Component, level, place)
};
REGISTER(Recorder, Hear)

// Runs the test's callback on its animator.
struct CallbackRunner : StateBehaviour {
    static inline std::function<void(Animator&)> act;
    int entered = 0; // written after the callback, which may destroy the animator: this object must still exist then
    void OnStateEnter(Animator& animator, const StateInfo& state, int) override
    {
        if (act && state.Is("Call back"))
            std::exchange(act, nullptr)(animator);
        ++entered;
    }

    CLASS(CallbackRunner, StateBehaviour)
};
REGISTER(CallbackRunner)

// Records "name(" on entering a state and ")" on leaving it.
struct StateRecorder : StateBehaviour {
    void OnStateEnter(Animator&, const StateInfo& state, int) override { heard += std::string(state.name) + "("; }
    void OnStateExit(Animator&, const StateInfo&, int) override { heard += ")"; }

    CLASS(StateRecorder, StateBehaviour)
};
REGISTER(StateRecorder)

Ref<AnimationClip> Clip(std::string_view name, bool loops, std::initializer_list<std::pair<std::string_view, std::string_view>> keys)
{
    auto clip = New<AnimationClip>();
    clip->name = name;
    clip->loops = loops;
    for (const auto& [key, text] : keys)
        clip->Read({}, key, text);
    clip->Finish();
    return clip;
}

// Builds a controller from `state: line` pairs. A name without a line begins a layer.
Ref<AnimatorController> Controller(std::initializer_list<std::pair<std::string_view, std::string_view>> lines)
{
    static std::vector<Ref<AnimatorController>> all; // assets are never freed
    auto controller = all.emplace_back(New<AnimatorController>());
    controller->name = "test";
    for (const auto& [name, line] : lines)
        if (line == "layer")
            controller->layers.push_back({std::string(name), {}, {New<StateRecorder>(), New<CallbackRunner>()}});
        else
            controller->ReadState(controller->layers.back(), name, line, 0);
    controller->Finish();
    return controller;
}

struct Animators : testing::Test {
    Ref<SceneObject> object = New<SceneObject>("Widget");
    Ref<Recorder> recorder = object->Add<Recorder>();
    Ref<Animator> animator = object->Add<Animator>();

    static void SetUpTestSuite()
    {
        Resources::Add(
            "shot", Clip("shot", false, {{"Recorder.level", "0, 1 in .3 linear"}, {"0", "Hear a"}, {".1", "Hear b"}, {"end", "Hear c"}}));
        Resources::Add("blink", Clip("blink", false, {{".02", "Hear x"}}));
        Resources::Add("round", Clip("round", true,
                                     {{"Recorder.level", "0, 1 in .1, 0 in .1"}, {"0", "Hear 0"}, {".13", "Hear 1"}, {"end", "Hear 2"}}));
        Resources::Add("raise", Clip("raise", false, {{"Recorder.level", "5 in .2"}}));
        Resources::Add("switch", Clip("switch", false, {{"Child.active", "yes, no in .5"}}));
    }
    Animators() { heard.clear(); }
    ~Animators() override
    {
        Destroy(object);
        Frame::Run();
    }
    std::string State(int layer = 0) const { return std::string(animator->Current(layer).name); }
};
}

TEST_F(Animators, AnimatorMakesSameCallsAtAnyFrameLength)
{
    animator->SetController(Controller({{"Base", "layer"},
                                        {"One", "shot then Two"},
                                        {"Two", "blink then Three speed 2"},
                                        {"Three", "shot then Once"},
                                        {"Once", "round then Last"},
                                        {"Last", "round"}}));
    animator->Advance(0);
    std::string first;
    Random random(7);
    for (int pattern = 0; pattern < 200; ++pattern) {
        animator->object->SetActive(false);
        animator->object->SetActive(true);
        heard.clear();
        animator->Advance(0);
        float left = 2.205f; // seconds; ends between two animation events
        while (left > 0) {
            const float seconds = std::min(left, std::exp(random.Range(std::log(.001f), std::log(1.3f))));
            animator->Advance(seconds);
            left -= seconds;
        }
        if (first.empty())
            first = heard;
        ASSERT_EQ(heard, first) << "pattern " << pattern;
    }
    EXPECT_TRUE(first.starts_with(")One(abc)Two(x)Three(abc)Once(012)Last(012012")) << first;
}

TEST_F(Animators, AnimatorFollowsTriggersAndParameters)
{
    const auto controller = Controller({
        {"Base", "layer"},
        {"Idle", "round also rest"},
        {"Hit", "shot then"},
        {"Carry", "round when Holds"},
        {"Aim", "shot by Offset 1 -1"},
        {"Win", "blink then Far if Big Idle"},
        {"Far", "blink"},
        {"Arms", "layer"},
        {"Free", ""},
        {"Up", "shot also Hit"},
    });
    struct Step {
        const char *what, *base, *arms;
        std::function<void(Animator&)> act;
    };
    const Step steps[] = {
        {"parameters that are set while the animator is inactive count", "Carry", "Free",
         [](Animator& a) {
             a.object->SetActive(false);
             a.SetBool("Holds", true);
             a.object->SetActive(true);
         }},
        {"clearing a bool leaves its state", "Idle", "Free", [](Animator& a) { a.SetBool("Holds", false); }},
        {"the newest of two triggers wins", "Aim", "Free",
         [](Animator& a) {
             a.SetTrigger("Win");
             a.SetTrigger("Aim");
         }},
        {"a trigger that both layers know changes both", "Hit", "Up", [](Animator& a) { a.SetTrigger("Hit"); }},
        {"a bool that flips during a one-shot takes over", "Carry", "Up", [](Animator& a) { a.SetBool("Holds", true); }},
        {"each layer takes the newest trigger that it knows", "Idle", "Free",
         [](Animator& a) {
             a.SetTrigger("Free");
             a.SetTrigger("rest");
         }},
        {"after its clip, a layer returns to the state that its parameters ask for", "Carry", "Up",
         [](Animator& a) {
             a.SetTrigger("Hit");
             a.Advance(0);
             a.Advance(.4f);
         }},
        {"a trigger that is reset before the next update does nothing", "Carry", "Up",
         [](Animator& a) {
             a.SetTrigger("Idle");
             a.ResetTrigger("Idle");
         }},
        {"SetBool can set and reset a trigger", "Carry", "Up",
         [](Animator& a) {
             a.SetBool("Idle", true);
             a.SetBool("Idle", false);
         }},
        {"a trigger can be set by its hash", "Idle", "Up", [](Animator& a) { a.SetTrigger(Animator::Hash("rest")); }},
        {"the first condition that is true chooses the next state", "Far", "Up",
         [](Animator& a) {
             a.SetTrigger("Win");
             a.SetBool("Big", true);
             a.Advance(0);
             a.Advance(.05f);
         }},
        {"if no condition is true, the unconditional state follows", "Idle", "Up",
         [](Animator& a) {
             a.SetTrigger("Win");
             a.SetBool("Big", false);
             a.Advance(0);
             a.Advance(.05f);
         }},
        {"Play accepts a state's other names", "Hit", "Up",
         [](Animator& a) {
             a.Play("Hit");
             a.Play("Hit", .5f, 1);
         }},
    };
    animator->SetController(controller);
    for (const Step& step : steps) {
        step.act(*animator);
        animator->Advance(0);
        EXPECT_EQ(State(), step.base) << step.what;
        EXPECT_EQ(State(1), step.arms) << step.what;
    }
    EXPECT_EQ(animator->Current().hash, Animator::Hash("Base.Hit"));
}

TEST_F(Animators, UnknownTriggersAndParametersAreLoggedOnce)
{
    std::string log;
    const Callback<void(const LogLine&)> hear([&](const LogLine& line) { log += line.text + "\n"; });
    Log::lines.Add(hear);
    animator->SetController(Controller({{"Base", "layer"}, {"Idle", "round"}}));
    for (int i = 0; i < 2; ++i) {
        animator->SetTrigger("Fly");
        animator->SetInteger("Wings", 4);
        animator->Advance(.1f);
    }
    Log::lines.Remove(hear);
    EXPECT_EQ(State(), "Idle");
    EXPECT_EQ(animator->GetInteger("Wings"), 0);
    EXPECT_EQ(log, "The controller 'test' has no parameter or state 'Fly'\nThe controller 'test' has no parameter or state 'Wings'\n");
}

TEST_F(Animators, TriggersRestartOneShotsButNotLoops)
{
    animator->SetController(Controller({{"Base", "layer"}, {"Loop", "round"}, {"Shot", "shot"}}));
    animator->Advance(.05f);
    animator->SetTrigger("Loop");
    animator->Advance(0);
    EXPECT_NEAR(animator->Current().time, .25f, 1e-4f);
    animator->SetTrigger("Shot");
    animator->Advance(.5f);
    EXPECT_EQ(animator->Current().time, 1);
    heard.clear();
    animator->SetTrigger("Shot");
    animator->Advance(0);
    EXPECT_EQ(animator->Current().time, 0);
    EXPECT_EQ(heard, ")Shot(a");
}

TEST_F(Animators, AnimatorPlaysStateFromGivenProgress)
{
    animator->SetController(Controller({{"Base", "layer"}, {"Hold", "shot"}, {"Other", "raise"}}));
    animator->speed = 0;
    for (float progress : {.2f, .6f, 1.f, .3f}) {
        animator->Play("Hold", progress);
        EXPECT_EQ(animator->Current().time, progress);
        animator->Advance(.1f);
        EXPECT_FLOAT_EQ(animator->Current().time, progress);
        EXPECT_NEAR(recorder->level, progress, 1e-5f);
    }
    animator->speed = Infinity; // jumps to the end of the state
    animator->Advance(.01f);
    EXPECT_EQ(animator->Current().time, 1);
}

TEST_F(Animators, ClipSetsItsFinalValuesOnceWhenFinishedOrInterrupted)
{
    auto child = New<SceneObject>("Child", Ref<Transform>(object->transform()));
    animator->SetController(Controller({{"Base", "layer"}, {"Rest", ""}, {"Hold", "shot"}, {"Raise", "raise"}, {"Show", "switch"}}));
    animator->SetTrigger("Hold");
    animator->Advance(1);
    EXPECT_EQ(recorder->level, 1);
    recorder->level = 3;
    animator->Advance(1);
    EXPECT_EQ(recorder->level, 3);
    animator->SetTrigger("Raise"); // this clip has no start value, so it starts from the current one
    animator->Advance(.1f);
    EXPECT_NEAR(recorder->level, 4, .01f);
    animator->SetTrigger("Show"); // the interrupted clip leaves its final value
    animator->Advance(.1f);
    EXPECT_EQ(recorder->level, 5);
    EXPECT_TRUE(child->OwnActive());
    animator->SetTrigger("Rest");
    animator->Advance(0);
    EXPECT_FALSE(child->OwnActive());
}

TEST_F(Animators, AnimatorKeepsItsStateWhenControllerChanges)
{
    const auto first = Controller({{"Base", "layer"}, {"Idle", ""}, {"Run", "shot when Fast"}, {"Only here", "shot"}});
    const auto second = Controller({{"Base", "layer"}, {"Idle", ""}, {"More", ""}, {"Run", "shot when Fast"}});
    animator->SetController(first);
    animator->SetBool("Fast", true);
    animator->Advance(.1f);
    const auto behaviours = animator->Behaviours<StateRecorder>();
    heard.clear();
    animator->SetController(second);
    animator->SetController(second);
    EXPECT_EQ(State(), "Run");
    EXPECT_NEAR(animator->Current().time, 1 / 3.f, 1e-4f);
    EXPECT_TRUE(animator->GetBool("Fast"));
    EXPECT_EQ(animator->Behaviours<StateRecorder>(), behaviours);
    animator->Advance(0);
    EXPECT_EQ(heard, "");

    animator->SetController(first);
    animator->SetTrigger("Only here");
    animator->Advance(0);
    animator->SetController(second);
    animator->Advance(0);
    EXPECT_EQ(State(), "Run");
}

TEST_F(Animators, ZeroLengthStateCycleIsStoppedAndLogged)
{
    animator->SetController(Controller({{"Base", "layer"}, {"Idle", ""}, {"A", "then B"}, {"B", "then A"}}));
    animator->SetTrigger("A");
    int errors = 0;
    const Callback<void(const LogLine&)> count = [&](const LogLine& line) {
        errors += line.text.find("leads to itself") != std::string::npos;
    };
    Log::lines.Add(count);
    animator->Advance(.1f);
    Log::lines.Remove(count);
    EXPECT_EQ(errors, 1);
}

TEST_F(Animators, StateHandlersMayChangeOrDestroyTheirAnimator)
{
    const auto controller = Controller({{"Base", "layer"}, {"Idle", "round"}, {"Call back", "switch then"}, {"Next", "shot"}});
    const auto other = Controller({{"Base", "layer"}, {"Only", "shot"}});
    New<SceneObject>("Child", Ref<Transform>(object->transform()));
    const std::function<void(Animator&)> acts[] = {
        [&](Animator& a) { a.SetController(other); },
        [](Animator& a) { a.Play("Next"); },
        [](Animator& a) {
            a.SetTrigger("Next");
            a.Advance(.1f);
        },
        [](Animator& a) { a.object->SetActive(false); },
        [](Animator& a) {
            a.object->SetActive(false);
            a.object->SetActive(true);
        },
        [](Animator& a) { Destroy(a); },
    };
    const char* states[] = {"Only", "Next", "Next", "Call back", "Idle", "Call back"};
    for (size_t i = 0; i < std::size(acts); ++i) {
        animator->SetController(controller);
        animator->object->SetActive(true);
        animator->Advance(0);
        CallbackRunner::act = acts[i];
        animator->SetTrigger("Call back");
        animator->Advance(.2f);
        EXPECT_EQ(State(), states[i]) << i;
    }
}

TEST_F(Animators, LoopingClipWithoutLengthIsRejected)
{
    const auto broken = New<AnimationClip>(); // without keys, like a clip whose only pose is misspelt
    broken->loops = true;
    EXPECT_THROW(broken->Finish(), Error);
    EXPECT_FALSE(broken->loops) << "a loop without length would hang the frame";
}

TEST_F(Animators, KeyWithWrongWordIsReported)
{
    const struct {
        const char *track, *expected;
    } cases[] = {
        {"1 2, 5 x in 1", "'x' is not a number"},
        {"1 2, x 5 in 1", "'x' is not a number"},
        {"1 2, 5 6 in 1s", "'1s' is not a time in seconds"},
        {"1 2, 5 in 1", "all keys need equally many numbers, from one to four"},
    };
    for (const auto& c : cases)
        try {
            New<AnimationClip>()->Read({}, "Recorder.place", c.track);
            ADD_FAILURE() << c.track << " must be rejected";
        } catch (const Error& error) {
            EXPECT_STREQ(error.what(), c.expected) << c.track;
        }
}
