#pragma once
#include "engine/render/Compute.h"
#include "PaintReceiver.h"

namespace PaintingSystem {
// Component of a moving object: paints the surfaces below it.
class Painter : public BRGameObject, public PaintBrush {
public:
    int m_SecondaryRayCount = 0;     // additional stamps around the one directly below the painter
    float m_SecondaryRayAngle = .5f; // opening angle of the cone in which the additional stamps lie, in radians
    bool m_Paint = false;

    void OnFrame() override;

private:
    void PaintAlong(Vector3 direction) const;

    LayerMask m_RaycastLayers; // layers that it can paint
    float m_MaxDistance = 0;   // metres

    CLASS(Painter, BRGameObject, m_BrushSizeMin, m_BrushSizeMax, m_BrushAngle, m_BrushTextures, m_Color, m_RaycastLayers, m_MaxDistance,
          m_SecondaryRayCount, m_SecondaryRayAngle, m_Paint, m_Erase)
};

// An object full of paint, with a `Painter` among its children. When it bursts, the painter leaves a blot that grows for a moment.
class PaintSplash : public BRGameObject {
public:
    void OnCreate() override;

protected:
    Ref<Painter> Brush() const { return object->InChildren<Painter>(true); }
    Routine SplashCR(float sizeFactor = 1); // factor for the brush sizes below

    float m_BombSplashingTime = 1; // seconds
    // The painter's values at the burst (start) and when the blot is complete (end): opening angle of the cone in degrees, and brush sizes
    float m_StartRayAngle = .5f, m_EndRayAngle = 2.3f;
    Vector2 m_StartBrushSizeMin{1.5f}, m_StartBrushSizeMax{2}, m_EndBrushSizeMin{.3f}, m_EndBrushSizeMax{2};

    CLASS(PaintSplash, BRGameObject, m_BombSplashingTime, m_StartRayAngle, m_EndRayAngle, m_StartBrushSizeMin, m_StartBrushSizeMax,
          m_EndBrushSizeMin, m_EndBrushSizeMax)
};

// Add it to an object with a PaintReceiver: measures how much of the surface has each of up to four colours. The GPU counts in the
// background, so each call returns the result of the measurement two calls earlier.
class paintCoverage : public BRGameObject {
public:
    struct Coverage {
        std::array<float, 4> share{}; // of the whole surface
        std::array<int, 4> pixels{};
    };
    static constexpr int Delay = 2; // number of calls until a measurement is returned

    std::vector<Color> m_Color = std::vector<Color>(4, Color(0, 0, 0, 0));
    bool m_ComputeCoverage = false; // true: measures once, in the next frame

    Coverage ComputeCoverage();

    void OnFrame() override;
    void OnDestroy() override;

private:
    bool GetPaintMap();

    Ref<ComputeShader> m_ComputeShader; // "PaintCoverage"

    Coverage m_Coverage;
    Ref<RenderTexture> m_PaintMap;
    Ref<ComputeBuffer> m_ComputeBuffer;
    std::array<Ref<ComputeBuffer>, Delay + 1> m_Results;
    size_t m_NextResult = 0; // index of the result that the next call writes
    Vector4 m_BucketHues{0};

    CLASS(paintCoverage, BRGameObject, m_Color, m_ComputeCoverage, m_ComputeShader)
};
}
