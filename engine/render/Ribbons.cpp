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
};

const Ref<Material>& FlatMaterial()
{
    static const Ref<Material> material = New<Material>(Shader::Load("picture"));
    return material;
}

const Ref<Material>& SoftMaterial()
{
    static const Ref<Material> material = New<Material>(Shader::Load("ribbon"));
    return material;
}

// Quads from point to point that turn towards the eye.
void DrawRibbon(const View& view, std::span<const RibbonPoint> points, const Ref<Material>& material = FlatMaterial())
{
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
        DrawRibbon(view, line.ends);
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

void TrailRenderer::DrawTransparent(const View& view)
{
    std::vector<RibbonPoint> points;
    const auto add = [&](Vector3 position, float age) {
        const float t = time > 0 ? Clamp01(age / time) : 1;
        points.push_back({position, Lerp(startWidth, endWidth, t), Lerp(startColor, endColor, t)});
    };
    for (const Point& point : m_Points)
        add(point.position, static_cast<float>(Time::game - point.time));
    add(transform().Position(), 0);
    DrawRibbon(view, points, SoftMaterial());
}

Bounds LineRenderer::WorldBounds() const
{
    return positions.empty() ? Renderer::WorldBounds() : Around(positions, std::max(startWidth, endWidth));
}

void LineRenderer::DrawTransparent(const View& view)
{
    std::vector<RibbonPoint> points;
    const size_t pieces = shines ? 6 : 1; // of each stretch: one that widens would be bent along its diagonal
    for (size_t i = 0; positions.size() > 1 && i <= (positions.size() - 1) * pieces; ++i) {
        const size_t from = std::min(i / pieces, positions.size() - 2);
        const float t = static_cast<float>(i) / ((positions.size() - 1) * pieces);
        const Vector3 place = glm::mix(positions[from], positions[from + 1], static_cast<float>(i - from * pieces) / pieces);
        points.push_back({place, Lerp(startWidth, endWidth, t), Lerp(startColor, endColor, t)});
    }
    DrawRibbon(view, points, shines ? SoftMaterial() : FlatMaterial());
    if (!shines)
        return;
    for (RibbonPoint& point : points) { // white-hot inside
        point.width *= .4f;
        point.color = Lerp(point.color, Color(1, 1, 1, point.color.a), .8f);
    }
    DrawRibbon(view, points, SoftMaterial());
}
}
