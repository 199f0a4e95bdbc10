#include "Camera.h"
#include "Gl.h"
#include "Renderer.h"

namespace engine {
REGISTER(SpriteRenderer)
REGISTER(TrailRenderer)
REGISTER(LineRenderer)

namespace {
struct RibbonPoint {
    Vector3 position;
    float width;
    Color color;
    float along = 0; // texture coordinate along the ribbon, in the material's unit
};

const Ref<Material>& FlatMaterial()
{
    static const Ref<Material> material = New<Material>(Shader::Load("textured"));
    return material;
}

// A material with the variant of the ribbon shader with these defines.
Ref<Material> RibbonMaterial(std::string_view defines) { return New<Material>(Shader::Load("ribbon")->With(defines)); }

// Draws quads from point to point that face the camera.
void DrawRibbon(const View& view, std::span<const RibbonPoint> points, const Ref<Material>& material)
{
    constexpr float thinnest = .001f;
    if (points.size() < 2)
        return;
    const auto side = [&](size_t i) {
        const Vector3 along = points[std::min(i + 1, points.size() - 1)].position - points[i ? i - 1 : 0].position;
        return Normalize(glm::cross(along, view.eye - points[i].position)) * (points[i].width / 2);
    };
    std::vector<Quad> quads(points.size() - 1);
    Vector3 from = side(0);
    for (size_t i = 0; i < quads.size(); ++i) {
        const Vector3 to = side(i + 1), here = points[i].position, next = points[i + 1].position;
        quads[i].corners = {here - from, next - to, next + to, here + from};
        quads[i].lower = points[i].color;
        quads[i].upper = points[i + 1].color;
        quads[i].shape = {std::max(points[i].width, thinnest), std::max(points[i + 1].width, thinnest), 0, 0};
        quads[i].part = {0, points[i].along, 1, points[i + 1].along - points[i].along};
        from = to;
    }
    Graphics::DrawQuads(quads, material, view.worldToClip);
}

Bounds Around(std::span<const Vector3> points, float width)
{
    Vector3 least = points[0], most = points[0];
    for (const Vector3& point : points) {
        least = glm::min(least, point);
        most = glm::max(most, point);
    }
    return Bounds::FromTo(least - width, most + width);
}
}

namespace {
struct DebugLineEntry {
    std::array<RibbonPoint, 2> ends;
    double until;
};
std::vector<DebugLineEntry> debugLines;
}

void Graphics::DebugLine(Vector3 from, Vector3 to, Color color, float seconds)
{
    constexpr float width = .01f;
    debugLines.push_back({{RibbonPoint{from, width, color}, RibbonPoint{to, width, color}}, Time::real + seconds});
}

void gl::DrawDebugLines(const View& view)
{
    for (const DebugLineEntry& line : debugLines)
        DrawRibbon(view, line.ends, FlatMaterial());
    std::erase_if(debugLines, [](const DebugLineEntry& line) { return line.until <= Time::real; });
}

Bounds SpriteRenderer::WorldBounds() const
{
    if (!sprite)
        return Renderer::WorldBounds();
    const Vector3 scale = transform().WorldScale();
    const Vector2 size = sprite->Size() / sprite->pixelsPerUnit * std::max(std::abs(scale.x), std::abs(scale.y));
    return {transform().Position(), Vector3(std::max(size.x, size.y))};
}

void SpriteRenderer::DrawTransparent(const View& view)
{
    if (!sprite || !sprite->texture)
        return;
    const Vector2 size = sprite->Size() / sprite->pixelsPerUnit, low = -size * sprite->pivot, high = low + size;
    Quad quad(Rect{}, color);
    const std::array corners{Vector2(low.x, low.y), Vector2(low.x, high.y), Vector2(high.x, high.y), Vector2(high.x, low.y)};
    for (int i = 0; i < 4; ++i)
        quad.corners[i] = transform().ToWorldPoint({corners[i].x * (flipX ? -1 : 1), corners[i].y * (flipY ? -1 : 1), 0});
    quad.part = sprite->part;
    const Ref<Material> material = SharedMaterial() ? MaterialToDraw(0) : FlatMaterial();
    const Ref<Texture> before = material->mainTexture;
    material->mainTexture = sprite->texture;
    Graphics::DrawQuads({&quad, 1}, material, view.worldToClip);
    material->mainTexture = before;
}

void TrailRenderer::OnEnable()
{
    Renderer::OnEnable();
    Clear();
}

void TrailRenderer::OnAfterFrame()
{
    std::erase_if(m_Points, [&](const Point& point) { return Time::game - point.time > time; });
    const Vector3 here = transform().Position();
    if (m_Points.empty() || glm::distance(m_Points.back().position, here) >= minVertexDistance)
        m_Points.push_back({here, Time::game});
}

Bounds TrailRenderer::WorldBounds() const
{
    std::vector<Vector3> points{transform().Position()};
    for (const Point& point : m_Points)
        points.push_back(point.position);
    return Around(points, std::max(startWidth, endWidth));
}

// Smooths one member of all points by averaging it with its neighbours. The ends stay the same.
template<typename T>
static void Smooth(std::vector<RibbonPoint>& points, T RibbonPoint::* part)
{
    constexpr int times = 4;
    for (int time = 0; time < times; ++time) {
        T before = points[0].*part;
        for (size_t i = 1; i + 1 < points.size(); ++i) {
            const T here = points[i].*part;
            points[i].*part = (before + here * 2.f + points[i + 1].*part) * .25f;
            before = here;
        }
    }
}

// Narrows the trail in sharp turns. If a turn is tighter than the trail is wide, the trail would fold over itself and show shards.
static void NarrowInTurns(std::vector<RibbonPoint>& points)
{
    std::vector<float> widths;
    for (size_t i = 0; i < points.size(); ++i) {
        const Vector3 here = points[i].position;
        const float reach = points[i].width;
        size_t before = i, after = i;
        while (before > 0 && glm::distance(points[before].position, here) < reach)
            --before;
        while (after + 1 < points.size() && glm::distance(points[after].position, here) < reach)
            ++after;
        const Vector3 from = here - points[before].position, to = points[after].position - here;
        const float lengths = glm::length(from) * glm::length(to);
        const float straight = lengths > 0 ? Clamp01(glm::dot(from, to) / lengths) : 1; // 0: the trail turns by 90° or more
        widths.push_back(points[i].width * straight * straight);
    }
    for (size_t i = 0; i < points.size(); ++i)
        points[i].width = widths[i];
}

void TrailRenderer::DrawTransparent(const View& view)
{
    if (m_Points.empty())
        return;
    std::vector<RibbonPoint> points;
    const auto ageOf = [&](const Point& point) { return static_cast<float>(Time::game - point.time); };
    const float longest = std::max(ageOf(m_Points.front()), 1e-3f); // not `time`, so that a new trail has its thin end, too
    const auto add = [&](Vector3 position, float age) {
        const float t = Clamp01(age / longest);
        points.push_back({position, Lerp(startWidth, endWidth, t * t), Lerp(startColor, endColor, t), t});
    };
    for (const Point& point : m_Points)
        add(point.position, ageOf(point));
    add(transform().Position(), 0);
    Smooth(points, &RibbonPoint::position); // otherwise the trail of a character that is pushed would tremble
    NarrowInTurns(points);
    Smooth(points, &RibbonPoint::width);
    static const Ref<Material> trail = RibbonMaterial("TRAIL");
    DrawRibbon(view, points, trail);
}

Bounds LineRenderer::WorldBounds() const
{
    return positions.empty() ? Renderer::WorldBounds() : Around(positions, std::max(startWidth, endWidth));
}

// Rounds the corners of a cord.
static std::vector<Vector3> WithRoundCorners(const std::vector<Vector3>& corners, float radius)
{
    constexpr int steps = 5;
    std::vector<Vector3> way{corners[0]};
    for (size_t i = 1; i + 1 < corners.size(); ++i) {
        const Vector3 here = corners[i], back = corners[i - 1] - here, on = corners[i + 1] - here;
        const Vector3 from = here + back * std::min(.5f, radius / std::max(glm::length(back), 1e-4f));
        const Vector3 to = here + on * std::min(.5f, radius / std::max(glm::length(on), 1e-4f));
        for (int step = 0; step <= steps; ++step) {
            const float t = static_cast<float>(step) / steps;
            way.push_back(glm::mix(glm::mix(from, here, t), glm::mix(here, to, t), t));
        }
    }
    way.push_back(corners.back());
    return way;
}

void LineRenderer::DrawTransparent(const View& view)
{
    if (positions.size() < 2)
        return;
    if (shines)
        DrawLight(view);
    else
        DrawCord(view);
}

void LineRenderer::DrawCord(const View& view) const
{
    const std::vector<Vector3> way = WithRoundCorners(positions, 1.5f * startWidth);
    std::vector<float> along{0}; // metres
    for (size_t i = 1; i < way.size(); ++i)
        along.push_back(along.back() + glm::distance(way[i - 1], way[i]));
    std::vector<RibbonPoint> points;
    for (size_t i = 0; i < way.size(); ++i) {
        const float t = along[i] / std::max(along.back(), 1e-4f);
        points.push_back({way[i], Lerp(startWidth, endWidth, t), Lerp(startColor, endColor, t), along[i] / std::max(startWidth, 1e-4f)});
    }
    static const Ref<Material> cord = RibbonMaterial("CORD");
    DrawRibbon(view, points, cord);
}

void LineRenderer::DrawLight(const View& view) const
{
    constexpr size_t pieces = 6; // quads per segment: a single one that widens would show a bend along its diagonal
    std::vector<RibbonPoint> points;
    for (size_t i = 0; i <= (positions.size() - 1) * pieces; ++i) {
        const size_t from = std::min(i / pieces, positions.size() - 2);
        const float t = static_cast<float>(i) / ((positions.size() - 1) * pieces);
        const Vector3 place = glm::mix(positions[from], positions[from + 1], static_cast<float>(i - from * pieces) / pieces);
        points.push_back({place, Lerp(startWidth, endWidth, t), Lerp(startColor, endColor, t)});
    }
    static const Ref<Material> light = RibbonMaterial("");
    DrawRibbon(view, points, light);
    for (RibbonPoint& point : points) { // draw a narrower, nearly white ray inside
        point.width *= .4f;
        point.color = Lerp(point.color, Color(1, 1, 1, point.color.a), .8f);
    }
    DrawRibbon(view, points, light);
}
}
