#include "engine/data/Model.h"
#include "engine/data/Resources.h"
#include <gtest/gtest.h>

using namespace engine;

namespace {
std::vector<Shape> Shapes(std::string_view words, float melt = 0)
{
    return ReadShapes(words, melt, [&](std::string wrong) { ADD_FAILURE() << words << ": " << wrong; });
}

std::unique_ptr<Mesh> MeshOf(std::string_view words)
{
    auto mesh = std::make_unique<Mesh>();
    Model model;
    model.groups.push_back({"Wood", -1, false, Shapes(words)});
    model.MakeMesh(*mesh);
    return mesh;
}

// How a solid's triangles are connected. Vertices at the same position count as one.
struct Skin {
    int openEdges = 0;
    int turnedFaces = 0; // faces whose vertex normals point the other way
    double volume = 0;   // positive when the faces look outwards

    explicit Skin(const Mesh& mesh)
    {
        std::map<std::array<long, 3>, int> places;
        const auto cornerOf = [&](uint32_t vertex) {
            const Vector3 p = mesh.vertices[vertex] * 20000;
            return places.emplace(std::array{std::lround(p.x), std::lround(p.y), std::lround(p.z)}, static_cast<int>(places.size()))
                .first->second;
        };
        std::map<std::pair<int, int>, int> edges;
        for (size_t i = 0; i < mesh.triangles.size(); i += 3) {
            const uint32_t* at = &mesh.triangles[i];
            const Vector3 a = mesh.vertices[at[0]], b = mesh.vertices[at[1]], c = mesh.vertices[at[2]];
            const Vector3 normals = mesh.normals[at[0]] + mesh.normals[at[1]] + mesh.normals[at[2]];
            turnedFaces += glm::dot(glm::cross(b - a, c - a), normals) < 0;
            volume += glm::dot(a, glm::cross(b, c)) / 6;
            for (int k = 0; k < 3; ++k) {
                const int from = cornerOf(at[k]), to = cornerOf(at[(k + 1) % 3]);
                edges[std::minmax(from, to)] += from < to ? 1 : from > to ? -1 : 0;
            }
        }
        for (const auto& [edge, sum] : edges)
            openEdges += sum != 0;
    }
};
}

TEST(Shapes, SolidsAreClosedAndFaceOutwards)
{
    struct {
        const char* words;
        double volume;
    } const cases[] = {
        {"box 2 1 .5 0", 1},
        {"box 2 1 .5 .1", .97},
        {"box 2 1 .5 .2 .1", 1.19},
        {"egg 1 2 3 .5 .4 .3", .25},
        {"limb 0 0 0 0 1 0 .1 .1", .0356},
        {"limb 1 0 0 1 0 .1 .5 .1", .5236}, // one end contains the other
        {"lathe 0 0 .5 0 .5 0 .5 1 .5 1 0 1", .785},
        {"lathe .5 -.1 .6 0 .5 .1 .4 0 .5 -.1", .09}, // a ring
        {"tube .05 0 0 0 0 1 0 1 1 0", .0157},
        {"tube .05 1 0 0 0 0 1 -1 0 0 0 0 -1 1 0 0", .046}, // a closed tube
        {"tube .1 to .02 0 0 0 0 0 1", .0135},
        {"leaf .1 .05 0 0 0 .3 .1 0 .6 0 0", .0054},
        {"slab 4 3 1 .2 .05", 2.2},
        {"melt .05, box 1 .5 .3 .05", .148},
        {"melt .04, egg 0 0 0 .3 .3 .3, limb .2 0 0 .6 0 0 .1 .05 soft .05, egg* .2 .2 0 .1 .1 .1", .125},
        {"melt .03, text \"Ab\" .6 .15", .025},
        // Inside out by a mirror, by a negative size, and by both
        {"egg* .6 0 0 .5 .4 .3 at 1 0 0", .5},
        {"box 1 1 1 .1 size -1 1 1", .98},
        {"lathe* 0 0 .5 0 .5 0 .5 1 .5 1 0 1 size 1 -1 1 at 2 0 0", 1.57},
    };
    for (const auto& [words, volume] : cases) {
        const auto mesh = MeshOf(words);
        const Skin skin(*mesh);
        EXPECT_EQ(skin.openEdges, 0) << words;
        EXPECT_LE(skin.turnedFaces, static_cast<int>(mesh->triangles.size() / 3 / 200)) << words;
        EXPECT_NEAR(skin.volume, volume, volume * .12) << words;
        for (const Vector3& normal : mesh->normals)
            ASSERT_NEAR(glm::length(normal), 1, 1e-3f) << words;
    }
}

TEST(Shapes, ShapeOptionsApplyInWrittenOrder)
{
    struct {
        const char* words;
        Vector3 least, most;
    } const cases[] = {
        {"box 2 1 1 at 1 0 0 at 5 0 0", {0, -.5f, -.5f}, {6, .5f, .5f}},
        {"box 2 1 1 turn 0 0 90 at 1 0 0", {.5f, -1, -.5f}, {1.5f, 1, .5f}},
        {"box 2 1 1 at 1 0 0 turn 0 0 90", {.5f, -1, -.5f}, {1.5f, 1, .5f}},          // rotates about its own centre
        {"box 2 1 1 at 3 0 0 around 2 turn 0 0 90", {-.5f, -4, -.5f}, {.5f, 4, .5f}}, // rotates the whole ring
        {"box 1 1 1 around 4 3", {-3.5f, -.5f, -3.5f}, {3.5f, .5f, 3.5f}},
        {"egg 2 0 0 1 .5 .5 size 2 1 1", {0, -.5f, -.5f}, {4, .5f, .5f}},
        {"egg 2 0 0 1 .5 .5 turn 0 0 90", {1.5f, -1, -.5f}, {2.5f, 1, .5f}},
        {"box* 1 1 1 at 2 0 0", {-2.5f, -.5f, -.5f}, {2.5f, .5f, .5f}},
        {"flat -1 -1 1 -1 1 1 -1 1 soft .3 plump .2", {-1, 0, -1}, {1, .2f, 1}},
        {"flat .2 .2 turn 90 0 0 at 0 0 .1 on 0 0 1 1 1 1", {-.1f, -.1f, 2.08f}, {.1f, .1f, 2.1f}}, // in front of the egg
    };
    for (const auto& [words, least, most] : cases) {
        const Bounds bounds = MeshOf(words)->LocalBounds();
        EXPECT_LT(glm::distance(bounds.Min(), least), .02f)
            << words << ": " << bounds.Min().x << ' ' << bounds.Min().y << ' ' << bounds.Min().z;
        EXPECT_LT(glm::distance(bounds.Max(), most), .02f)
            << words << ": " << bounds.Max().x << ' ' << bounds.Max().y << ' ' << bounds.Max().z;
    }
}

TEST(Shapes, MistakesInShapesAreReported)
{
    const std::pair<const char*, const char*> cases[] = {
        {"egg 0 0 0 1 1 1, bgo 1 2 3", "there is no shape 'bgo'"},
        {"egg 0 0 0 1 1", "'egg' cannot have 5 numbers"},
        {"lathe 0 0 1", "'lathe' cannot have 3 numbers"},
        {"flat 0 0 1 1", "'flat' cannot have 4 numbers"},
        {"box 1 1 1 round 3", "shapes have no option 'round'"},
        {"box 1 1 1 at 2 3", "'at' cannot have 2 numbers"},
        {"box 1 1 1 around 0", "'around' needs the number of copies, from 1 to 1000"},
        {"egg 0 0 0 1 1 1 second", "'second' and 'tint' only work on an egg, limb, box or text after 'melt'"},
        {"melt .1, lathe 0 0 1 1 second", "'second' and 'tint' only work on an egg, limb, box or text after 'melt'"},
        {"melt .1, egg 0 0 0 1 1 1 tint red", "tint needs a colour such as ffb8b8"},
        {"box 1 1 1 on 0 0 0 1 1 1 at 1 0 0", "'on' must be the last option, because it bends the shape"},
        {"box 1 1 1,, box 1 1 1", "a comma with nothing before or after it"},
        {"melt, box 1 1 1", "'melt' needs the size of its cells, such as 'melt .02'"},
        {"text 1 2", "text needs its words in quotes"},
    };
    for (const auto& [words, wrong] : cases) {
        std::vector<std::string> heard;
        ReadShapes(words, 0, [&](std::string what) { heard.push_back(std::move(what)); });
        EXPECT_EQ(heard, std::vector<std::string>{wrong}) << words;
    }
}

TEST(Shapes, OversizedBlobMeshThrows) { EXPECT_THROW(MeshOf("melt .01, egg 0 0 0 .1 .1 .1, egg 500 500 500 .1 .1 .1"), Error); }

TEST(Shapes, TextIsReadableFromFront)
{
    const auto mesh = MeshOf("melt .02, text \"L\" 1 .1");
    const Bounds bounds = mesh->LocalBounds();
    // The foot of an L is to the right of its stem. Seen from the front, a model's +x points left.
    float top = 0, foot = 0;
    for (const Vector3& vertex : mesh->vertices) {
        if (vertex.y > bounds.center.y + bounds.extents.y * .5f)
            top = std::max(top, std::abs(vertex.x - bounds.Max().x));
        if (vertex.y < bounds.center.y - bounds.extents.y * .8f)
            foot = std::max(foot, std::abs(vertex.x - bounds.Max().x));
    }
    EXPECT_LT(top, foot / 2);
    EXPECT_NEAR(bounds.Size().y, .77f, .1f);
    EXPECT_NEAR(bounds.Size().z, .1f, .01f);
}

TEST(Shapes, ImagesStandUprightOnBoxSides)
{
    // The upper left corner of each side, seen from outside, shows the image's upper left corner.
    const auto box = MeshOf("box 2 2 2");
    const std::pair<Vector3, Vector3> cases[] = {
        {Forward, {1, 1, 1}}, {-Forward, {-1, 1, -1}}, {Right, {1, 1, -1}}, {-Right, {-1, 1, 1}}, {Up, {1, 1, -1}},
    };
    size_t found = 0;
    for (const auto& [side, corner] : cases)
        for (size_t i = 0; i < box->vertices.size(); ++i)
            if (glm::distance(box->normals[i], side) < .01f && glm::distance(box->vertices[i], corner) < .01f) {
                EXPECT_LT(glm::distance(box->uv[0][i], Vector2(0, 1)), .01f) << side.x << side.y << side.z;
                ++found;
            }
    EXPECT_EQ(found, std::size(cases)) << "the box must have these corners";
}

TEST(Shapes, ApeMeshFitsItsSkeletonAndHasFaceColors)
{
    const Ref<Mesh> ape = Resources::Load<Mesh>("ape");
    ASSERT_TRUE(ape);
    EXPECT_EQ(ape->parts.size(), 3u); // known before the blob mesh is built
    EXPECT_TRUE(ape->vertices.empty());
    ape->Prepare();

    const Skeleton& skeleton = *ape->skeleton;
    ASSERT_EQ(ape->weights.size(), ape->vertices.size());
    ASSERT_EQ(ape->bindPoses.size(), skeleton.bones.size());
    EXPECT_EQ(Skin(*ape).openEdges, 0);
    EXPECT_NEAR(ape->triangles.size() / 3, 14000, 2000);

    // In the rest pose the arms hang down, though the model is built with its arms stretched out.
    Vector3 least(Infinity), most(-Infinity);
    std::vector<int> carried(skeleton.bones.size());
    for (size_t i = 0; i < ape->vertices.size(); ++i) {
        const BoneWeights& weights = ape->weights[i];
        float sum = 0;
        Vector3 place(0);
        for (int k = 0; k < 4; ++k) {
            sum += weights.shares[k];
            ASSERT_GE(weights.shares[k], 0);
            const int bone = weights.bones[k];
            place += Vector3(ape->bindPoses[bone] * Vector4(ape->vertices[i], 1)) * weights.shares[k] +
                     skeleton.bones[bone].restPosition * weights.shares[k];
        }
        ASSERT_NEAR(sum, 1, 1e-4f);
        ++carried[weights.bones[0]];
        least = glm::min(least, place);
        most = glm::max(most, place);
    }
    EXPECT_NEAR(least.y, 0, .03f); // the feet are on the ground
    EXPECT_NEAR(most.y, 1.2f, .05f);
    EXPECT_NEAR(most.x, .36f, .03f); // the ears
    EXPECT_NEAR(least.x, -most.x, .01f);
    for (size_t bone = 0; bone < skeleton.bones.size(); ++bone)
        EXPECT_NEAR(carried[bone], carried[skeleton.bones[bone].opposite], 40) << skeleton.bones[bone].name;
    EXPECT_GT(carried[skeleton.Find("handL")], 200);
    EXPECT_GT(carried[skeleton.Find("head")], 1000);

    // The face is in the second colour, with a clear border.
    const auto nearest = [&](Vector3 place) {
        size_t best = 0;
        for (size_t i = 0; i < ape->vertices.size(); ++i)
            if (glm::distance(ape->vertices[i], place) < glm::distance(ape->vertices[best], place))
                best = i;
        return ape->looks[best];
    };
    const Vector3 head = skeleton.bones[skeleton.Find("head")].restPosition;
    EXPECT_LT(nearest(head + Vector3(0, .15f, .25f)).border, -.02f);
    EXPECT_GT(nearest(head + Vector3(0, .25f, -.25f)).border, .02f);
    EXPECT_LT(nearest(head + Vector3(.15f, .145f, .19f)).tint.b, .95f); // blushing cheeks
    EXPECT_EQ(nearest(head + Vector3(0, .43f, 0)).tint.b, 1);
}

TEST(Shapes, ApeSkeletonKeepsMuscleOrderAndSymmetry)
{
    const Ref<Skeleton> ape = Resources::Load<Skeleton>("ape");
    ASSERT_TRUE(ape);
    ASSERT_EQ(ape->muscles.size(), 15u);
    EXPECT_EQ(ape->bones[ape->muscles[0].bone].joint, "b_pelvis");
    EXPECT_EQ(ape->bones[ape->muscles[8].bone].joint, "b_arm_lower_l"); // apes are hung up by this muscle
    EXPECT_EQ(ape->Find("Gubbo_left_Hand_Joint"), ape->Find("handL"));
    // The left side mirrors the right one.
    const Skeleton::Muscle &left = ape->muscles[6], &right = ape->muscles[7];
    EXPECT_EQ(left.limits[0], right.limits[0]);
    EXPECT_EQ(left.limits[2], Vector2(-right.limits[2].y, -right.limits[2].x));
    EXPECT_EQ(ape->bones[left.bone].restPosition.x, -ape->bones[right.bone].restPosition.x);
    EXPECT_LT(ape->bones[left.bone].restPosition.x, 0);
}

TEST(Shapes, CollisionMeshIsSameAtEveryRenderQuality)
{
    const auto made = [](float levelOfDetail) {
        Mesh mesh;
        mesh.recipe = [](Mesh& empty) {
            const Surface egg = MakeEgg(Vector3(1));
            for (const Surface::Vertex& vertex : egg.vertices)
                empty.vertices.push_back(vertex.position);
            empty.triangles = egg.triangles;
        };
        Mesh::levelOfDetail = levelOfDetail;
        const size_t solid = mesh.ColliderMesh().triangles.size(), drawn = mesh.triangles.size();
        Mesh::levelOfDetail = 1;
        return std::pair(solid, drawn);
    };
    const auto [solid, drawn] = made(1);
    const auto [coarseSolid, coarseDrawn] = made(.5f);
    EXPECT_EQ(solid, coarseSolid);
    EXPECT_GT(drawn, coarseDrawn);
}
