#include "engine/animation/TweenPath.h"
#include "engine/ui/Fades.h"
#include "engine/ui/Graphic.h"
#include <gtest/gtest.h>

using namespace engine;

namespace {
struct Tweens : testing::Test {
    double now = 0;
    Ref<SceneObject> box = New<SceneObject>("Box");
    Transform& place = box->transform();

    Tweens()
    {
        Time::SetSource([this] { return now; });
        Frame::Run();
    }
    ~Tweens() override
    {
        Destroy(box);
        Frame::Run();
        Time::SetSource(nullptr);
    }
    void Run(double seconds, double frame = .01)
    {
        for (const double end = now + seconds; now < end - 1e-9;) {
            now = std::min(end, now + frame);
            Frame::Run();
        }
    }
};
}

TEST_F(Tweens, SequencesCallInTheSameOrderAtAnyFrameLength)
{
    std::string first;
    for (double frame : {.001, .01, .016, .033, .1}) {
        std::string heard;
        const auto say = [&](char what) { return [&heard, what] { heard += what; }; };
        place.SetPosition(Vector3(0));
        Sequence inner;
        inner.Append(MoveTo(place, Up, .03f).OnComplete(say('u'))).Call(say('i')).Wait(.02f).Call(say('j'));
        Sequence sequence(box);
        sequence.Call(say('a'))
            .Append(MoveTo(place, Right, .1f).OnComplete(say('b')))
            .Append(MoveTo(place, Right * 2.f, .1f).OnComplete([&] { heard += place.Position().x == 2 ? 'c' : '!'; }))
            .Insert(.05f, ScaleTo(place, 2, .05f).OnComplete(say('d')))
            .Call(say('e'))
            .Append(inner)
            .Insert(.15f, Tween(box, .06f, nullptr).OnComplete(say('f')))
            .Call(say('g'))
            .SetLoops(3)
            .OnComplete(say('.'));
        Run(1, frame);
        EXPECT_FALSE(sequence.IsActive());
        EXPECT_EQ(place.Position(), Up);
        if (first.empty())
            first = heard;
        EXPECT_EQ(heard, first) << "with frames of " << frame;
    }
    EXPECT_EQ(first, "abdcefuijgabdcefuijgabdcefuijg.");
}

TEST_F(Tweens, DelayedTweenStartsFromCurrentPosition)
{
    MoveTo(place, Right, .2f).SetDelay(.1f).SetEase(Ease::Linear);
    place.SetPosition(Right * 5.f);
    Run(.2);
    EXPECT_NEAR(place.Position().x, 3, .01f);
}

TEST_F(Tweens, ImageFadesToTargetColor)
{
    const Ref<Image> image = box->Add<Image>();
    image->color = {1, 0, 0, 0};
    ColorTo(*image, {0, 0, 1, 1}, .2f).SetEase(Ease::Linear);
    Run(.05);
    EXPECT_NEAR(image->color.r, .75f, .01f);
    EXPECT_NEAR(image->color.a, .25f, .01f);
    Run(.2);
    EXPECT_EQ(image->color, Color(0, 0, 1, 1));
}

TEST_F(Tweens, PauseAllStopsOnlyExistingTweens)
{
    const Tween old = MoveTo(place, Right, .1f);
    Run(.05);
    const Vector3 stopped = place.Position();
    Tween::PauseAll();
    const Tween made = ScaleTo(place, 3, .1f);
    Run(.2);
    EXPECT_EQ(place.Position(), stopped);
    EXPECT_EQ(place.LocalScale(), Vector3(3));
    EXPECT_TRUE(old.IsActive());
    EXPECT_FALSE(made.IsActive());
    Tween::ResumeAll();
    Run(.06);
    EXPECT_EQ(place.Position(), Right);
}

TEST_F(Tweens, KilledAndOrphanedTweensDoNotComplete)
{
    int completed = 0;
    Tween own = MoveTo(place, Right, .05f);
    own.OnUpdate([&] { own.Kill(); }).OnComplete([&] { ++completed; });
    auto other = New<SceneObject>("Other");
    Tween orphan = MoveTo(other->transform(), Right, .05f).OnComplete([&] { ++completed; });
    Destroy(other);
    Run(.1);
    EXPECT_FALSE(own.IsActive() || orphan.IsActive());
    EXPECT_EQ(completed, 0);
    EXPECT_LT(place.Position().x, .5f);

    place.SetPosition(Vector3(0));
    MoveTo(place, Right, .1f);
    Tween::KillOf(*box);
    Run(.05);
    EXPECT_EQ(place.Position(), Vector3(0));
}

TEST_F(Tweens, PunchTweensReturnToStart)
{
    PunchScale(place, Vector3(.5f, .5f, 0), .33f, 24, .7f);
    PunchRotation(place, Vector3(45), .4f);
    Run(.05);
    EXPECT_NE(place.LocalScale(), Vector3(1));
    PunchScale(place, Vector3(1), .2f);
    Run(.5);
    EXPECT_NEAR(glm::distance(place.LocalScale(), Vector3(1)), 0, 1e-5f);
    EXPECT_NEAR(Angle(place.LocalRotation(), Quaternion(1, 0, 0, 0)), 0, .1f);
}

TEST_F(Tweens, NewPathReplacesOldOneAndKeepsLockedAxes)
{
    Path path;
    path.waypoints = {{0, 2, 5}, {4, 2, 5}};
    path.duration = 1;
    path.lockedPosition = Axes::Z;
    const Tween older = FollowPath(place, path);
    const Tween newer = FollowPath(place, path);
    EXPECT_FALSE(older.IsActive());
    EXPECT_TRUE(newer.IsActive());
    Run(1.1);
    EXPECT_EQ(place.Position(), Vector3(4, 2, 0));
}

TEST_F(Tweens, SequenceEndsWhenItsOwnerIsDestroyed)
{
    Sequence sequence(New<SceneObject>("Short-lived"));
    int calls = 0;
    sequence.Wait(.1f).Call([&] {
        ++calls;
        for (SceneObject* root : SceneRoots())
            if (root->name == "Short-lived")
                Destroy(*root);
    });
    sequence.Wait(.1f).Call([&] { ++calls; });
    Run(.15);
    Run(1, .5); // a long frame: several callbacks are due at once
    EXPECT_FALSE(sequence.IsActive());
    EXPECT_EQ(calls, 1);
}
