#include "PaintReceiver.h"
#include "engine/physics/Physics.h"
#include "engine/render/Display.h"
#include "engine/render/Graphics.h"
#include "engine/render/Renderer.h"
#include "game/foundation/Extensions.h"

REGISTER(PaintReceiver)

static constexpr Color unpainted{0, 0, 0, 0};

void PaintReceiver::OnCreate()
{
    m_RenderTexture = New<RenderTexture>(m_RenderTextureSize, m_RenderTextureSize);
    m_RenderTexture->Clear(unpainted);
    m_Shares = New<RenderTexture>(m_RenderTextureSize / 8, m_RenderTextureSize / 8);
    m_Shares->Clear(unpainted);
    m_SharesMaterial = New<Material>(Shader::Load("PaintShares"));
    for (const char* shader : {"PaintShares", "copy", "Brisel/UNLIT/UNLIT_PaintTexture", "Brisel/UNLIT/UNLIT_EraseTexture"})
        Shader::Load(shader)->StartCompiling(); // load it now, or the first paint would interrupt the game
    for (const Ref<Material>& material : object->Get<MeshRenderer>()->materials()) {
        material->Set("_PaintMap", m_RenderTexture);
        material->Set("_PaintShares", m_Shares);
        material->Set("_OnlyPaint", m_OnlyPaint ? .5f : 0.f);
        material->Set("_IsPage", m_IsPage ? 1.f : 0.f);
    }
}

void PaintReceiver::ShowBrightly(Color color)
{
    for (const Ref<Material>& material : object->Get<MeshRenderer>()->materials())
        material->Set("_BrightPaint", Vector4(color.r, color.g, color.b, color.a)); // a Color would be converted to linear light
}

void PaintReceiver::OnDestroy()
{
    BRGameObject::OnDestroy();
    for (const Ref<Object>& own : {Ref<Object>(m_RenderTexture), Ref<Object>(m_Shares), Ref<Object>(m_SharesMaterial),
                                   Ref<Object>(m_SmallMap), Ref<Object>(m_OverviewRequest)})
        if (own)
            Destroy(own);
}

// Stamping

void PaintReceiver::SubmitPaintAction(Vector2 uv, Ref<Texture> brush, Vector2 brushSize, float brushAngle, Color color, bool erase)
{
    if (!IsActiveAndEnabled())
        return;
    m_PaintActions.push_back({uv, brush, brushSize, brushAngle, color, erase});
    if (!erase)
        AddColor(color);
}

void PaintReceiver::AddColor(Color color)
{
    color.a = 1; // thin paint does not count as another colour
    if (m_Colors.size() == 4 || std::ranges::find(m_Colors, color) != m_Colors.end())
        return;
    m_Colors.push_back(color);
    std::vector<Ref<Material>> materials = object->Get<MeshRenderer>()->materials();
    materials.push_back(m_SharesMaterial);
    for (const Ref<Material>& material : materials)
        material->Set("_Paint" + std::to_string(m_Colors.size()), Vector4(color.r, color.g, color.b, 1));
}

void PaintReceiver::OnAfterFrame()
{
    RefreshOverview();
    if (m_PaintActions.empty())
        return;
    const Ref<RenderTexture> before = Graphics::Target();
    Graphics::SetTarget(m_RenderTexture);
    for (const PaintAction& action : m_PaintActions)
        Draw(action);
    Graphics::SetTarget(before);
    m_PaintActions.clear();
    if (Display::quality == Display::Quality::Full) // at plain quality, paint is shown as stored in the map
        Graphics::Copy(m_RenderTexture, m_Shares, m_SharesMaterial);
}

void PaintReceiver::Draw(const PaintAction& action) const
{
    static const Ref<Material> paints = New<Material>(Shader::Load("Brisel/UNLIT/UNLIT_PaintTexture")),
                               erases = New<Material>(Shader::Load("Brisel/UNLIT/UNLIT_EraseTexture"));
    const float side = static_cast<float>(m_RenderTextureSize);
    const Vector2 center(action.m_Uv.x * side, (1 - action.m_Uv.y) * side);
    const Vector2 size = action.m_BrushSize * Vector2(action.m_Brush->width, action.m_Brush->height) / m_ScaleFactor;
    const Ref<Material>& material = action.m_Erase ? erases : paints;
    material->Set("_CenterAngleCutout", Vector4(center, action.m_BrushAngle, m_AlphaCutout));
    Graphics::DrawTexture({center.x - size.x / 2, center.y - size.y / 2, size.x, size.y}, action.m_Brush, m_SourceRect, action.m_Color,
                          material);
}

void PaintBrush::Stamp(PaintReceiver& surface, Vector2 uv) const
{
    if (m_BrushTextures.empty())
        return;
    const float width = Random::game.Range(m_BrushSizeMin.x, m_BrushSizeMax.x),
                height = Random::game.Range(m_BrushSizeMin.y, m_BrushSizeMax.y);
    const float angle = Random::game.Range(m_BrushAngle.x, m_BrushAngle.y);
    surface.SubmitPaintAction(uv, RandomOf(m_BrushTextures), {width, height}, angle, m_Color, m_Erase);
}

// Queries

float PaintReceiver::HueFromRGB(Color color)
{
    const auto [r, g, b, a] = color;
    const Vector4 p = g < b ? Vector4(b, g, -1, 2 / 3.f) : Vector4(g, b, 0, -1 / 3.f);
    const Vector4 q = r < p.x ? Vector4(p.x, p.y, p.w, r) : Vector4(r, p.y, p.z, p.x);
    const double range = q.x - std::min(q.w, q.y);
    return static_cast<float>(std::abs(q.z + (q.w - q.y) / (6 * range + .00001)));
}

static bool IsWithoutHue(Color pixel, float hue)
{
    constexpr float sameColor = .05f; // largest difference on the colour circle, whose circumference is 1
    const float away = std::abs(PaintReceiver::HueFromRGB(pixel) - hue);
    return pixel.a == 0 || std::min(away, 1 - away) > sameColor;
}

static float SignedTriangleArea(Vector2 a, Vector2 b, Vector2 c) { return ((a.x - c.x) * (b.y - c.y) - (b.x - c.x) * (a.y - c.y)) / 2; }

std::optional<PaintReceiver::SurfacePoint> PaintReceiver::UVToWorldPosition(Vector2 uv) const
{
    const Mesh& mesh = object->Get<MeshRenderer>()->mesh->ColliderMesh(); // the mesh that rays hit
    for (size_t first = 0; first + 2 < mesh.triangles.size(); first += 3) {
        const uint32_t* corners = &mesh.triangles[first];
        const Vector2 a = mesh.uv[0][corners[0]], b = mesh.uv[0][corners[1]], c = mesh.uv[0][corners[2]];
        const float area = SignedTriangleArea(a, b, c);
        if (area == 0)
            continue;
        const Vector3 shares = Vector3(SignedTriangleArea(b, c, uv), SignedTriangleArea(c, a, uv), SignedTriangleArea(a, b, uv)) / area;
        if (shares.x < 0 || shares.y < 0 || shares.z < 0)
            continue;
        const auto mix = [&](const std::vector<Vector3>& list) {
            return list[corners[0]] * shares.x + list[corners[1]] * shares.y + list[corners[2]] * shares.z;
        };
        return SurfacePoint{transform().ToWorldPoint(mix(mesh.vertices)), Normalize(transform().ToWorldVector(mix(mesh.normals)))};
    }
    return {};
}

std::optional<Vector3> PaintReceiver::FindPositionWithDifferentColor(Color color, Vector3 currentPos, int radiusInPixels) const
{
    constexpr float farthest = 1000, sameWay = .95f; // metres; cosine
    const Ref<Collider> collider = object->Get<Collider>();
    RayHit hit;
    if (!collider || !Physics::CastRayAt(*collider, currentPos, -transform().Up(), hit, farthest))
        return {};
    const int side = m_RenderTextureSize;
    const float x = hit.textureCoordinate.x * side, y = (1 - hit.textureCoordinate.y) * side; // image rows start at the top
    const int left = static_cast<int>(std::max(0.f, x - radiusInPixels)), right = std::min(side, left + 2 * radiusInPixels);
    const int top = static_cast<int>(std::max(0.f, y - radiusInPixels)), bottom = std::min(side, top + 2 * radiusInPixels);
    if (left >= right || top >= bottom)
        return {};
    const Bitmap window = m_RenderTexture->Read({float(left), float(top), float(right - left), float(bottom - top)});
    const float hue = HueFromRGB(color);
    for (int row = bottom - 1; row >= top; --row)
        for (int column = left; column < right; ++column) {
            if (!IsWithoutHue(window.Pixel(column - left, row - top), hue))
                continue;
            const std::optional<SurfacePoint> place = UVToWorldPosition(Vector2(column, side - 1 - row) / static_cast<float>(side));
            if (place && glm::dot(place->normal, hit.normal) > sameWay)
                return place->position;
        }
    return {};
}

// Reading a texture immediately would wait until the GPU has finished the last frame. So request the data now, and read it later.
void PaintReceiver::RequestOverview()
{
    Graphics::Copy(m_RenderTexture, m_SmallMap);
    m_OverviewRequest->CopyFrom(*m_SmallMap);
    m_RequestedAt = Time::game;
}

void PaintReceiver::RefreshOverview()
{
    constexpr double newEnough = .1; // seconds
    if (!m_OverviewRequest || Time::game - m_RequestedAt < newEnough)
        return;
    m_OverviewRequest->Get(m_Overview.pixels);
    RequestOverview();
}

float PaintReceiver::ShareWithoutColor(Color color, Vector2 fromUV, Vector2 toUV)
{
    constexpr int side = 64; // pixels
    if (!m_OverviewRequest) {
        m_SmallMap = New<RenderTexture>(side, side);
        m_OverviewRequest = New<ComputeBuffer>(side * side, 4);
        m_Overview = Bitmap(side, side);
        RequestOverview();
        m_OverviewRequest->Get(m_Overview.pixels);
    }
    const float hue = HueFromRGB(color);
    const int steps = std::max(1, static_cast<int>(glm::distance(fromUV, toUV) * side));
    int without = 0;
    for (int i = 0; i < steps; ++i) {
        const Vector2 at = glm::clamp(glm::mix(fromUV, toUV, (i + .5f) / steps), 0.f, .999f) * float(side);
        without += IsWithoutHue(m_Overview.Pixel(static_cast<int>(at.x), static_cast<int>(at.y)), hue);
    }
    return static_cast<float>(without) / steps;
}
