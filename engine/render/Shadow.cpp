#include "Shadow.h"
#include "PostProcessor.h"
#include "Surroundings.h"

namespace engine {
namespace {
constexpr int FullSize = 2048, PlainSize = 1024;
int shadowSize;
Framebuffer shadowMap, blurredMap, scratchMap;
unsigned shadowDepth, comparingSampler; // a depth texture, and the sampler that reads it as lit or not

void MakeFramebuffers(int size)
{
    if (shadowSize == size)
        return;
    shadowSize = size;
    if (!shadowDepth)
        glGenTextures(1, &shadowDepth);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, shadowDepth);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT32F, size, size, 0, GL_DEPTH_COMPONENT, GL_FLOAT, nullptr);
    if (!comparingSampler) {
        glGenSamplers(1, &comparingSampler);
        glSamplerParameteri(comparingSampler, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
        glSamplerParameteri(comparingSampler, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
        glSamplerParameteri(comparingSampler, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
        glSamplerParameteri(comparingSampler, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
        glSamplerParameteri(comparingSampler, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
        glSamplerParameteri(comparingSampler, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    }
    shadowMap.Make(size, size, 0, shadowDepth);
    if (size == PlainSize)
        return; // Plain quality has hard shadows, which need no blurred map
    blurredMap.Make(size / 2, size / 2, GL_RG32F);
    scratchMap.Make(size / 2, size / 2, GL_RG32F);
}

struct Box {
    Vector3 least{Infinity}, most{-Infinity};
    void Add(Vector3 p)
    {
        least = glm::min(least, p);
        most = glm::max(most, p);
    }
    void Add(const Bounds& bounds, const glm::mat3& turn)
    {
        const Vector3 center = turn * bounds.center;
        const glm::mat3 reach(glm::abs(turn[0]), glm::abs(turn[1]), glm::abs(turn[2]));
        Add(center - reach * bounds.extents);
        Add(center + reach * bounds.extents);
    }
};

using Polygon = std::vector<Vector3>;

// The six sides of a box whose corners are numbered by x + 2 y + 4 z.
std::array<Polygon, 6> SidesOf(const std::array<Vector3, 8>& c)
{
    return {Polygon{c[0], c[1], c[3], c[2]}, {c[4], c[5], c[7], c[6]}, {c[0], c[1], c[5], c[4]},
            {c[2], c[3], c[7], c[6]},        {c[0], c[2], c[6], c[4]}, {c[1], c[3], c[7], c[5]}};
}

// The part of the polygon that lies inside the box with these sides. `middle` is any point inside the box.
Polygon CutBy(Polygon polygon, const std::array<Polygon, 6>& sides, Vector3 middle)
{
    for (const Polygon& side : sides) {
        Vector3 normal = glm::cross(side[1] - side[0], side[2] - side[0]);
        if (glm::dot(normal, middle - side[0]) < 0)
            normal = -normal;
        Polygon inside;
        for (size_t i = 0; i < polygon.size(); ++i) {
            const Vector3 from = polygon[i], to = polygon[(i + 1) % polygon.size()];
            const float a = glm::dot(normal, from - side[0]), b = glm::dot(normal, to - side[0]);
            if (a >= 0)
                inside.push_back(from);
            if ((a >= 0) != (b >= 0))
                inside.push_back(from + (to - from) * (a / (a - b)));
        }
        polygon = std::move(inside);
    }
    return polygon;
}

// The smallest box, in the sun's space, around the part of the level that the camera sees up to the distance where shadows end.
Box LitPart(const SceneRenderer& scene, const glm::mat3& toSun)
{
    const View& view = scene.CameraView();
    std::array<Vector3, 8> seen, things;
    Box level;
    for (const DrawItem& item : scene.Items())
        if (item.isVisible) {
            level.Add(item.bounds.Min());
            level.Add(item.bounds.Max());
        }
    const Theme& theme = Surroundings::Current();
    const float reach = theme.shadowReach * Surroundings::DistanceScale(view, theme);
    const float ends[] = {view.nearClip, std::min({view.farClip, Surroundings::shadowDistance, reach})};
    for (int i = 0; i < 8; ++i) {
        const float z = ends[i >> 2], y = view.tangent * z * (i & 2 ? 1 : -1), x = view.tangent * view.aspect * z * (i & 1 ? 1 : -1);
        seen[i] = view.eye + view.forward * z + view.right * x + view.up * y;
        things[i] = {i & 1 ? level.most.x : level.least.x, i & 2 ? level.most.y : level.least.y, i & 4 ? level.most.z : level.least.z};
    }
    const std::array<Polygon, 6> seenSides = SidesOf(seen), thingSides = SidesOf(things);
    const Vector3 seenMiddle = view.eye + view.forward * ((ends[0] + ends[1]) / 2), thingMiddle = (level.least + level.most) / 2;
    Box lit;
    for (int i = 0; i < 6; ++i) {
        for (Vector3 point : CutBy(seenSides[i], thingSides, thingMiddle))
            lit.Add(toSun * point);
        for (Vector3 point : CutBy(thingSides[i], seenSides, seenMiddle))
            lit.Add(toSun * point);
    }
    return lit;
}
}

void Shadow::Bind(int unit)
{
    const bool isPlain = Display::quality == Display::Quality::Plain;
    gl::BindTextureName(unit, isPlain ? shadowDepth : blurredMap.texture, true);
    if (isPlain)
        glBindSampler(unit, comparingSampler);
}

void Shadow::Draw(SceneRenderer& scene)
{
    MakeFramebuffers(Display::quality == Display::Quality::Plain ? PlainSize : FullSize);
    SceneBlock& block = scene.Block();
    const Vector3 forward = -Vector3(block.toSun);
    const Vector3 right = Normalize(glm::cross(std::abs(forward.y) > .99f ? Forward : Up, forward)), up = glm::cross(forward, right);
    const glm::mat3 toSun = glm::transpose(glm::mat3(right, up, forward));

    Box lit = LitPart(scene, toSun);
    if (!(lit.least.x < lit.most.x && lit.least.y < lit.most.y))
        lit = {Vector3(-1), Vector3(1)};
    // Make the area square and snap it to steps, so that shadows don't crawl while the camera moves.
    const float radius = std::ceil(std::max(lit.most.x - lit.least.x, lit.most.y - lit.least.y) * 2.1f) / 4;
    const float pixel = radius * 2 / shadowSize * 2;
    const Vector2 middle = glm::round(Vector2(lit.least + lit.most) * .5f / pixel) * pixel;
    // Objects between the sun and the lit part cast shadows on it.
    float near = lit.least.z, far = lit.most.z;
    std::vector<const DrawItem*> casters;
    for (const DrawItem& item : scene.Items()) {
        if (!item.castsShadow || item.IsTransparent() || item.material->Get<float>("_Glow") >= 1)
            continue;
        Box box;
        box.Add(item.bounds, toSun);
        if (box.least.x > middle.x + radius || box.most.x < middle.x - radius || box.least.y > middle.y + radius ||
            box.most.y < middle.y - radius || box.least.z > lit.most.z)
            continue;
        near = std::min(near, box.least.z);
        casters.push_back(&item);
    }
    near = std::max(near, far - radius * 6);

    Matrix4 toView(toSun);
    toView = glm::translate(Matrix4(1), Vector3(-middle, 0)) * toView;
    const Matrix4 toShadowClip = glm::orthoLH_NO(-radius, radius, -radius, radius, near - .05f, far + .05f) * toView;
    const Matrix4 half = glm::translate(Matrix4(1), Vector3(.5f)) * glm::scale(Matrix4(1), Vector3(.5f));
    block.toShadow = half * toShadowClip;
    block.toSun.w = radius * .006f;

    static const Ref<Shader> shader = Shader::Load("shadow"), first = shader->With("SOFT FIRST"), soft = shader->With("SOFT");
    shadowMap.Use();
    glDisable(GL_SCISSOR_TEST);
    glDisable(GL_BLEND);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glDepthMask(GL_TRUE);
    glEnable(GL_DEPTH_CLAMP);
    glEnable(GL_CULL_FACE);
    glCullFace(GL_BACK);
    glClear(GL_DEPTH_BUFFER_BIT);
    for (const DrawItem* item : casters)
        scene.DrawDepth(*item, *shader, toShadowClip);
    glDisable(GL_DEPTH_CLAMP);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    if (Display::quality == Display::Quality::Plain)
        return; // no blur: without a GPU, it would take longer than the rest of the frame

    const auto step = [](Shader& by, const Framebuffer& from, unsigned texture, const Framebuffer& to, Vector2 way) {
        to.Use();
        const Shader::Program& program = by.Compiled();
        program.Use();
        gl::BindTextureName(program.Unit("picture"), texture, from.texture != 0);
        glUniform2f(program.Location("way"), way.x, way.y);
        gl::DrawFullScreen();
    };
    const float one = 2.f / shadowSize;
    step(*first, {}, shadowDepth, blurredMap, {});
    step(*soft, blurredMap, blurredMap.texture, scratchMap, {one, 0});
    step(*soft, scratchMap, scratchMap.texture, blurredMap, {0, one});
}
}
