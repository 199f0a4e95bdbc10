#pragma once
#include "engine/render/Display.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"
#include <gtest/gtest.h>

// A canvas of 1920 × 1080 that is destroyed with its test, and shortcuts to put elements on it.
struct CanvasTest : testing::Test {
    engine::Ref<engine::Rectangle> canvas = Make("Canvas", nullptr);

    CanvasTest()
    {
        engine::Display::size = {1920, 1080};
        canvas->object->Add<engine::Canvas>();
    }
    ~CanvasTest() override
    {
        engine::Destroy(engine::Ref<engine::Object>(canvas->object));
        engine::Lifecycle::DestroyPending();
    }

    static engine::Ref<engine::Rectangle> Make(std::string name, engine::Ref<engine::Transform> parent)
    {
        return engine::New<engine::SceneObject>(std::move(name), parent)->Add<engine::Rectangle>();
    }
    // The position is measured from the lower left corner of the parent.
    engine::Ref<engine::Rectangle> At(engine::Rect place, std::string name = "Box", engine::Ref<engine::Transform> parent = nullptr)
    {
        const auto made = Make(std::move(name), parent ? parent : engine::Ref<engine::Transform>(canvas));
        made->anchorMin = made->anchorMax = {0, 0};
        made->SetOffsets({place.x, place.y}, {place.x + place.width, place.y + place.height});
        return made;
    }
};
