#include "engine/data/Resources.h"
#include "engine/physics/Colliders.h"
#include "engine/render/Texture.h"
#include "game/framework/players/GenericFloorIndicator.h"
#include "game/framework/players/ProjectorFloorIndicator.h"
#include "tests/game/Fixture.h"

static void MakeGround()
{
    const Ref<SceneObject> ground = New<SceneObject>("Ground");
    ground->layer = Layer("GameplayGround");
    ground->transform().SetPosition({0, -.5f, 0});
    ground->Add<BoxCollider>()->size = {9, 1, 9};
}

using FloorIndicatorTest = GameTest;

TEST_F(FloorIndicatorTest, FloorRingsShowColorsAndFollowPlayer)
{
    MakeGround();
    const Ref<SceneObject> ape = New<SceneObject>("Ape");

    SceneObject& holder = SceneObject::MakeDormant("Ring");
    const auto indicator = holder.Add<GenericFloorIndicator>();
    for (const char* list : {"m_Rings", "m_Arrows"})
        for (int i = 0; i < 4; ++i)
            FindField(*indicator, list)
                .As<std::vector<Ref<Renderer>>>()
                .push_back(SceneObject::MakeDormant(Format("{0}{1}", std::string(list), i), &holder).Add<SpriteRenderer>());
    FindField(*indicator, "m_TrackedTransform").As<Ref<Transform>>() = ape->transform();
    Wake(holder);
    const auto shown = [&] {
        std::string names;
        for (SceneObject* part : holder.Children())
            if (part->OwnActive())
                names += part->name.substr(2, 1) + part->name.back() + " ";
        return names;
    };
    EXPECT_EQ(shown(), "R0 A0 ");
    indicator->SetRingColors({Color(1, 0, 0), Color(0, 1, 0)});
    EXPECT_EQ(shown(), "R0 R1 R2 A2 ");
    EXPECT_EQ(holder.Children()[2]->Get<SpriteRenderer>()->color, Color(0, 1, 0));
    indicator->SetRingColorsNoSkipNoArrow({Color(1, 0, 0)});
    EXPECT_EQ(shown(), "R0 A2 ");
    indicator->EnableArrow(9);
    EXPECT_EQ(shown(), "R0 A2 ");

    ape->transform().SetPosition({1, 4.9f, 2});
    Run();
    EXPECT_NEAR(holder.transform().LocalScale().x, .5f, .001f);
    EXPECT_NEAR(glm::distance(holder.transform().Position(), {1, .1f, 2}), 0, .001f);
    ape->transform().SetPosition({1, 40, 2});
    Run();
    EXPECT_EQ(holder.transform().LocalScale().x, 0);
    indicator->SetForwardDirection({1, 0, 0});
    RunSeconds(.5);
    EXPECT_NEAR(holder.transform().Up().x, 1, .001f);
    EXPECT_NEAR(holder.transform().Forward().y, -1, .001f) << "the ring must lie flat";
    holder.SetActive(false);
}

TEST_F(FloorIndicatorTest, ProjectedRingShrinksWithHeightAndEndsAtGround)
{
    MakeGround();
    const Ref<SceneObject> ape = New<SceneObject>("Ape");
    SceneObject& holder = SceneObject::MakeDormant("Ring");
    const auto indicator = holder.Add<ProjectorFloorIndicator>();
    const auto ring = SceneObject::MakeDormant("Light", &holder).Add<Projector>();
    const auto outline = SceneObject::MakeDormant("Outline", &*ring->object).Add<Projector>();
    const Ref<Texture> disc = Resources::Load<Texture>("brush:round"), rim = Resources::Load<Texture>("brush:splat 1");
    FindField(*indicator, "m_Rings").As<std::vector<Ref<Renderer>>>() = {ring};
    FindField(*indicator, "m_RingTextures").As<std::vector<Ref<Texture>>>() = {disc};
    FindField(*indicator, "m_RingOutlineTextures").As<std::vector<Ref<Texture>>>() = {rim};
    Wake(holder);
    EXPECT_EQ(ring->material()->Get<Ref<Texture>>("_ShadowTex"), disc);
    EXPECT_EQ(outline->material()->Get<Ref<Texture>>("_ShadowTex"), rim);
    indicator->ToggleSetFarClipPlaneAtFirstHit(true);

    ape->transform().SetPosition({1, 4.9f, 2});
    indicator->SetTrackedTransform(ape->transform());
    Run();
    EXPECT_NEAR(ring->orthographicSize, .75f, .001f);
    EXPECT_NEAR(ring->farClip, 6, .001f);
    ape->transform().SetPosition({1, 40, 2});
    Run();
    EXPECT_NEAR(ring->orthographicSize, .75f, .001f) << "without ground below, the ring must keep its size";

    ape->transform().SetPosition({1, 4.9f, 2});
    indicator->EnableFirstRing(false);
    indicator->SetStartScale(3);
    ring->farClip = 100;
    Run();
    EXPECT_EQ(ring->orthographicSize, 1);
    EXPECT_NEAR(ring->farClip, 6, .001f) << "the projection must still end at the ground";
}
