#include "PaintingSystem.h"
#include "engine/physics/Physics.h"

namespace PaintingSystem {
REGISTER(Painter)
REGISTER(PaintSplash)
REGISTER(paintCoverage)

// Painting

void Painter::OnFrame()
{
    if (!m_Paint || Time::delta == 0) // no painting while paused
        return;
    const Vector3 down = -transform().Up();
    PaintAlong(down);
    for (int i = 0; i < m_SecondaryRayCount; ++i)
        PaintAlong(Normalize(down + Random::game.InSphere() * (m_SecondaryRayAngle / 2)));
}

void Painter::PaintAlong(Vector3 direction) const
{
    RayHit hit;
    if (!Physics::CastRay(transform().Position(), direction, hit, m_MaxDistance, m_RaycastLayers))
        return;
    if (const auto surface = hit.collider->object->Get<PaintReceiver>())
        Stamp(*surface, hit.textureCoordinate);
}

void PaintSplash::OnCreate()
{
    BRGameObject::OnCreate();
    Brush()->SetEnabled(false);
}

Routine PaintSplash::SplashCR(float sizeFactor)
{
    const Ref<Painter> brush = Brush();
    brush->SetEnabled(true);
    for (float passed = 0; passed <= m_BombSplashingTime; co_await NextFrame()) {
        passed += Time::delta;
        const float progress = passed / m_BombSplashingTime;
        brush->m_BrushSizeMin = Lerp(m_StartBrushSizeMin, m_EndBrushSizeMin, progress) * sizeFactor;
        brush->m_BrushSizeMax = Lerp(m_StartBrushSizeMax, m_EndBrushSizeMax, progress) * sizeFactor;
        brush->m_SecondaryRayAngle = glm::radians(Lerp(m_StartRayAngle, m_EndRayAngle, progress));
    }
    brush->SetEnabled(false);
}

// Counting

bool paintCoverage::GetPaintMap()
{
    if (m_PaintMap)
        return true;
    const auto surface = object->Get<PaintReceiver>();
    if (!surface || !surface->PaintMap())
        return false;
    m_PaintMap = surface->PaintMap();
    m_ComputeBuffer = New<ComputeBuffer>(4, sizeof(int));
    for (Ref<ComputeBuffer>& result : m_Results)
        result = New<ComputeBuffer>(4, sizeof(int));
    return true;
}

paintCoverage::Coverage paintCoverage::ComputeCoverage()
{
    if (!m_ComputeShader || !GetPaintMap())
        return m_Coverage;
    std::array<int, 4> counts{};
    m_ComputeBuffer->Set(counts);
    for (size_t i = 0; i < std::min(m_Color.size(), counts.size()); ++i)
        m_BucketHues[i] = PaintReceiver::HueFromRGB(m_Color[i]);
    m_ComputeShader->Set("_Output", m_ComputeBuffer);
    m_ComputeShader->Set("_Texture", m_PaintMap);
    m_ComputeShader->Set("_BucketHues", m_BucketHues);
    constexpr int group = 8; // pixels per side of a group
    m_ComputeShader->Dispatch(m_PaintMap->width / group, m_PaintMap->height / group, 1);

    m_Results[m_NextResult]->CopyFrom(*m_ComputeBuffer);
    m_NextResult = (m_NextResult + 1) % m_Results.size();
    m_Results[m_NextResult]->Get(counts); // the oldest result
    m_Coverage.pixels = counts;
    for (size_t i = 0; i < counts.size(); ++i)
        m_Coverage.share[i] = static_cast<float>(counts[i]) / (m_PaintMap->width * m_PaintMap->height);
    return m_Coverage;
}

void paintCoverage::OnFrame()
{
    if (std::exchange(m_ComputeCoverage, false))
        ComputeCoverage();
}

void paintCoverage::OnDestroy()
{
    BRGameObject::OnDestroy();
    if (!m_ComputeBuffer)
        return;
    m_ComputeBuffer->Release();
    for (const Ref<ComputeBuffer>& result : m_Results)
        result->Release();
}
}
