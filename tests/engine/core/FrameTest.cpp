#include "engine/core/Core.h"
#include <gtest/gtest.h>

using namespace engine;

namespace {
std::string heard;

struct Speaker : Component {
    void OnCreate() override { heard += 'c'; }
    void OnEnable() override { heard += 'e'; }
    void OnFirstFrame() override { heard += '1'; }
    void OnFrame() override { heard += 'f'; }
    void OnAfterFrame() override { heard += 'a'; }
    void OnDisable() override { heard += 'd'; }
    void OnDestroy() override { heard += 'x'; }
    Routine Say() { heard += '<'; co_await NextFrame(); heard += 'r'; co_await EndOfFrame(); heard += '>'; }
};
}

TEST(Frame, CallsHooksInOrder)
{
    heard.clear();
    auto object = New<SceneObject>("Speaker");
    auto speaker = object->Add<Speaker>();
    speaker->StartRoutine(speaker->Say());
    Frame::Run();
    Destroy(object);
    Frame::Run();
    EXPECT_EQ(heard, "ce<1fra>fadx");
    EXPECT_FALSE(object);
}
