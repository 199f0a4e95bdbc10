#pragma once
#include "engine/render/Compute.h"
#include "PaintReceiver.h"

namespace PaintingSystem {
// On what moves: paints the surfaces below it.
class Painter : public BRGameObject, public PaintBrush {
public:
    int m_SecondaryRayCount = 0;     // stamps beside the one right below it …
    float m_SecondaryRayAngle = .5f; // … within such a cone, in radians
    bool m_Paint = false;

    void OnFrame() override;

private:
    void PaintAlong(Vector3 direction) const;

    LayerMask m_RaycastLayers; // what it can paint
    float m_MaxDistance = 0;   // metres

    CLASS(Painter, BRGameObject, m_BrushSizeMin, m_BrushSizeMax, m_BrushAngle, m_BrushTextures, m_Color, m_RaycastLayers, m_MaxDistance,
          m_SecondaryRayCount, m_SecondaryRayAngle, m_Paint, m_Erase)
};

// Something full of paint, with a brush below it. When it bursts, that one leaves a blot which grows for a moment.
class PaintSplash : public BRGameObject {
public:
    void OnCreate() override;

protected:
    Ref<Painter> Brush() const { return object->InChildren<Painter>(true); }
    Routine SplashCR(float broader = 1); // than its sizes say

    float m_BombSplashingTime = 1; // seconds
    // Its brush, at the burst and when it has finished: the cone in which its stamps lie, in degrees, and their sizes
    float m_StartRayAngle = .5f, m_EndRayAngle = 2.3f;
    Vector2 m_StartBrushSizeMin{1.5f}, m_StartBrushSizeMax{2}, m_EndBrushSizeMin{.3f}, m_EndBrushSizeMax{2};

    CLASS(PaintSplash, BRGameObject, m_BombSplashingTime, m_StartRayAngle, m_EndRayAngle, m_StartBrushSizeMin, m_StartBrushSizeMax,
          m_EndBrushSizeMin, m_EndBrushSizeMax)
};

// Beside a PaintReceiver: counts how much of it has each of up to four colours. The graphics card does it, and nobody waits for it, so each
// answer is that of two questions ago.
class paintCoverage : public BRGameObject {
public:
    struct Coverage {
        std::array<float, 4> share{}; // of the whole surface
        std::array<int, 4> pixels{};
    };
    static constexpr int Delay = 2; // questions

    std::vector<Color> m_Color = std::vector<Color>(4, Color(0, 0, 0, 0));
    bool m_ComputeCoverage = false; // asks once, in the next frame

    Coverage ComputeCoverage();

    void OnFrame() override;
    void OnDestroy() override;

private:
    bool GetPaintMap();

    Ref<ComputeShader> m_ComputeShader; // "compute:…"

    Coverage m_Coverage;
    Ref<RenderTexture> m_PaintMap;
    Ref<ComputeBuffer> m_ComputeBuffer;
    std::array<Ref<ComputeBuffer>, Delay + 1> m_Answers;
    size_t m_Answer = 0; // the newest
    Vector4 m_BucketHues{0};

    CLASS(paintCoverage, BRGameObject, m_Color, m_ComputeCoverage, m_ComputeShader)
};
}
