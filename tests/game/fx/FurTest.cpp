#include "engine/data/Bones.h"
#include "engine/render/Camera.h"
#include "game/fx/FurScripts.h"
#include "tests/game/level/WrittenTest.h"

// The fur is a ribbon of two quads. One triangle of the body is just below it, another one with other paint is farther above.
struct FurGrowthTest : GameTest {
    const Ref<Mesh> fur = New<Mesh>(), body = New<Mesh>();
    const Ref<Texture> painted = New<Texture>(Bitmap(4, 4, Color(.6f, .2f, .4f)));

    FurGrowthTest()
    {
        fur->vertices = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {1, 1, 0}, {0, 2, 0}, {1, 2, 0}};
        fur->uv[1] = {{0, 0}, {1, 0}, {0, .5f}, {1, .5f}, {0, 1}, {1, 1}};
        fur->triangles = {0, 2, 1, 1, 2, 3, 2, 4, 3, 3, 4, 5};
        painted->SetPart(2, 0, 2, 4, std::vector<uint8_t>(2 * 4 * 4, 255));
        body->vertices = {{-9, -.5f, -9}, {9, -.5f, -9}, {0, -.5f, 9}, {-9, 4, -9}, {9, 4, -9}, {0, 4, 9}};
        body->uv[0] = {{.1f, .5f}, {.1f, .5f}, {.1f, .5f}, {.9f, .5f}, {.9f, .5f}, {.9f, .5f}};
        body->triangles = {0, 1, 2, 3, 4, 5};
    }
};

TEST_F(FurGrowthTest, StrandsHaveParentsTowardsSkinAndPaintedProperties)
{
    const FurStrands strands(*fur, {body, painted, {}, painted});
    EXPECT_EQ(strands.parents, (std::vector<int32_t>{-1, -1, 0, 1, 2, 3}));
    for (const FurProperties& own : strands.properties) {
        EXPECT_NEAR(own.stiffness, 6, .05f);
        EXPECT_NEAR(own.friction, .2f, .01f);
        EXPECT_NEAR(own.pullForce, 4, .05f);
        EXPECT_EQ(own.gravity, 1) << "a property without a texture must keep its default";
    }
    EXPECT_LT(glm::distance(strands.tints[5], Vector4(.6f, .2f, .4f, 1)), .01f);
}

TEST_F(FurGrowthTest, DegenerateFurMeshGivesFiniteProperties)
{
    std::ranges::fill(fur->vertices, Vector3(1));
    const FurStrands flat(*fur, {body, painted, painted, painted});
    EXPECT_TRUE(Logged("Failed: 1/1"));
    EXPECT_EQ(flat.properties[5].stiffness, 1);
    EXPECT_EQ(flat.GetFurStrands(*fur)[0].direction, Vector3(0));

    const Ref<Mesh> one = New<Mesh>();
    one->vertices = {{1, 2, 3}};
    EXPECT_EQ(FurStrands(*one, {}).parents, std::vector<int32_t>{-1});
}

// Shows all kinds of hair side by side, because rendering a frame takes long without a GPU.
struct FurHairTest : WrittenTest {
    static constexpr const char* kinds[] = {"fur_script",   "fur_scriptV2", "fur_scriptV2_mesh",
                                            "fur_scriptV3", "hair_script",  "hair_script_hack"};
    struct Head {
        std::string words;
        Ref<SceneObject> object;

        const Mesh& Model() const { return *object->Get<MeshRenderer>()->mesh; }
        std::vector<Vector4> Places() const
        {
            std::vector<Vector4> places(Model().vertices.size());
            object->Get<MeshRenderer>()->propertyBlock.Get<Ref<ComputeBuffer>>("VertexData")->Get(places);
            return places;
        }
        // The largest distance of any vertex from its rest position, in this range along the strands.
        float Away(float from, float to) const
        {
            const std::vector<Vector4> places = Places();
            float most = 0;
            for (size_t i = 0; i < places.size(); ++i)
                if (const float y = Model().uv[1][i].y; y >= from && y <= to) {
                    const float far = glm::distance(Vector3(places[i]), object->transform().ToWorldPoint(Model().vertices[i]));
                    most = std::isfinite(far) ? std::max(most, far) : Infinity;
                }
            return most;
        }
    };
    std::vector<Head> heads;
    const Display::Quality before = Display::quality;

    FurHairTest()
    {
        Display::Open({.width = 160, .height = 90});
        Display::resolution = {64, 36};
        Display::quality = Display::Quality::Full;
        Display::draws = true;
        New<SceneObject>("Eye")->Add<Camera>()->transform().SetPosition({0, .4f, -4});
    }
    ~FurHairTest() override { Display::quality = before; }

    void Wear(const std::string& words) { heads.push_back({words, Read(words)}); }
    void Move(Vector3 way)
    {
        for (const Head& head : heads)
            head.object->transform().SetPosition(head.object->transform().Position() + way);
    }
    template<class F>
    void Each(F&& check)
    {
        for (const Head& head : heads) {
            SCOPED_TRACE(head.words);
            check(head);
        }
    }
};

TEST_F(FurHairTest, HairLagsBehindMovementAndReturnsToRest)
{
    for (const std::string kind : kinds)
        Wear("model: face/Tuft blue\n" + kind + ":");
    Run(3);
    Each([](const Head& head) { EXPECT_LT(head.Away(0, 2), .02f); });
    for (int i = 1; i <= 12; ++i) {
        Move({.06f, 0, 0});
        Run();
    }
    std::vector<float> leaning;
    Each([&](const Head& head) {
        if (!head.object->Get<hair_script>() || head.object->Get<hair_script_hack>()) // plain `hair_script` bends the whole model
            EXPECT_LT(head.Away(0, 0), 1e-5f) << "the roots must not move";
        leaning.push_back(head.Away(.9f, 2));
        EXPECT_GT(leaning.back(), .02f);
        EXPECT_LT(leaning.back(), .15f);
    });
    Run(2, 0);
    Each([&, i = 0](const Head& head) mutable {
        EXPECT_NEAR(head.Away(.9f, 2), leaning[i++], 1e-4f) << "hair must not move during a pause";
    });
    Run(30, 1 / 30.);
    Each([](const Head& head) { EXPECT_LT(head.Away(0, 2), .02f); });
    Move({-2, 0, 0});
    Run();
    Each([](const Head& head) { EXPECT_LT(head.Away(0, 2), .1f) << "a teleported head must not drag its hair along"; });
}

TEST_F(FurHairTest, HairFollowsItsBone)
{
    Write("models/ape/Mane", "Tuft blue:\n  head: tube .03 to .008 0 .42 0 0 .5 0 0 .58 0");
    Wear("skeleton: ape\nmodel: ape/Mane\nfur_scriptV3:");
    Run(3);
    const Head& ape = heads[0];
    EXPECT_LT(ape.Away(0, 2), .02f);
    Transform& head = *ape.object->Get<Bones>()->Find("head");
    const Vector3 before = head.Position();
    head.SetPosition(before + Vector3(.3f, 0, 0));
    head.SetRotation(Euler(0, 0, -90)); // it lies on its right ear
    Run(20, .05);
    const std::vector<Vector4> places = ape.Places();
    for (size_t i = 0; i < places.size(); ++i)
        EXPECT_LT(glm::distance(Vector3(places[i]), head.ToWorldPoint(ape.Model().vertices[i] - before)), .02f);
}

TEST_F(FurHairTest, HairOfDegenerateMeshStaysInPlace)
{
    const Ref<Mesh> point = New<Mesh>(), flat = New<Mesh>();
    point->vertices = {{0, .4f, 0}};
    flat->vertices = {{0, 0, 0}, {1, 0, 0}, {1, 0, 1}};
    flat->colors = {Color(0, 0, 0), Color(1, 0, 0), Color(1, 1, 0)};
    flat->triangles = {0, 2, 1};
    Resources::Add("A point", point);
    Resources::Add("A flat", flat);
    for (const std::string kind : kinds)
        for (const std::string name : {"A point", "A flat"})
            Wear("MeshRenderer: { mesh: " + name + " }\n" + kind + ":");
    Run(3);
    Run(2, 0);
    Move({.1f, 0, 0});
    Run(2);
    Each([](const Head& head) {
        for (size_t i = 0; i < head.Model().vertices.size(); ++i)
            EXPECT_LT(glm::distance(Vector3(head.Places()[i]), head.Model().vertices[i]), 1);
    });
    EXPECT_EQ(errors, std::vector<std::string>());
}

// `Again` draws the same model at the same position, so it must bend like the tree. `Aside` stands elsewhere.
TEST_F(FurHairTest, TreeSwaysMostAtTopAndModelInSamePlaceFollows)
{
    Wear("model: alien/Lolly\nhair_script:\n/Again: { model: alien/Lolly }\n/Aside: { model: alien/Lolly, at: 1 0 0 }");
    Run(3);
    const Head& tree = heads[0];
    const std::vector<Vector4> before = tree.Places();
    Run(30, .05);
    const std::vector<Vector4> after = tree.Places();
    const Bounds box = tree.Model().LocalBounds();
    for (size_t i = 0; i < after.size(); ++i) {
        const float height = InverseLerp(box.Min().y, box.Max().y, tree.Model().vertices[i].y),
                    moved = glm::distance(Vector3(before[i]), Vector3(after[i]));
        if (height < .1f || height > .9f)
            EXPECT_TRUE(height < .1f ? moved < .003f : moved > .008f) << height << ": " << moved;
    }
    const auto follows = [&](const char* name) {
        return tree.object->transform().Find(name)->object->Get<MeshRenderer>()->propertyBlock.Find("VertexData") != nullptr;
    };
    EXPECT_TRUE(follows("Again"));
    EXPECT_FALSE(follows("Aside"));
}
