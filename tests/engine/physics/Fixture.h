#pragma once
#include "engine/physics/Joints.h"
#include "engine/physics/Physics.h"
#include "tests/engine/core/Fixture.h"

// A new scene whose frames the test runs by hand. Any error that the engine logs fails the test.
struct PhysicsTest : CoreTest {
    static inline std::vector<engine::Ref<engine::Object>> made; // assets, which outlive their scene

    PhysicsTest()
    {
        engine::SwitchScene({});
        Run();
    }
    ~PhysicsTest() override
    {
        for (const engine::Ref<engine::Object>& asset : made)
            engine::Destroy(asset);
        made.clear();
        engine::SwitchScene({});
        Run();
        EXPECT_TRUE(errors.empty()) << errors[0];
        engine::Time::scale = 1;
    }

    template<class T>
    static engine::Ref<T> Make()
    {
        engine::Ref<T> asset = engine::New<T>();
        made.push_back(asset);
        return asset;
    }
    static engine::Ref<engine::SceneObject> At(std::string name, engine::Vector3 place, engine::Ref<engine::Transform> parent = {})
    {
        auto object = engine::New<engine::SceneObject>(std::move(name), parent);
        object->transform().SetPosition(place);
        return object;
    }
    static engine::Ref<engine::BoxCollider> Box(std::string name, engine::Vector3 place, engine::Vector3 size)
    {
        auto box = At(std::move(name), place)->Add<engine::BoxCollider>();
        box->size = size;
        return box;
    }
    static engine::Ref<engine::RigidBody> Ball(std::string name, engine::Vector3 place, float radius = .5f, float bounce = 0)
    {
        auto object = At(std::move(name), place);
        auto body = object->Add<engine::RigidBody>();
        auto ball = object->Add<engine::SphereCollider>();
        ball->radius = radius;
        ball->material = Make<engine::PhysicsMaterial>();
        ball->material->bounce = bounce;
        return body;
    }
};
