#pragma once
#include "engine/render/Compute.h"
#include "game/foundation/BRMonoBehaviour.h"

// A floor or wall that takes paint. Brushes are stamped into its paint map, a texture that the surface shows. Unpainted parts of the map
// are transparent. The object needs a model, and a collider with the model's mesh, which gives the texture coordinates where a ray hits.
class PaintReceiver : public BRGameObject {
public:
    static constexpr int order = AllHaveMoved; // after all painters have run

    // Stamps the brush at the end of the frame, in the order of the calls. Does nothing while the component is disabled. `brushSize` is a
    // factor for the size of the brush texture.
    void SubmitPaintAction(Vector2 uv, Ref<Texture> brush, Vector2 brushSize, float brushAngle, Color color, bool erase);

    void ShowBrightly(Color color); // makes all other colours look pale; alpha: how much

    struct SurfacePoint {
        Vector3 position, normal;
    };
    std::optional<SurfacePoint> UVToWorldPosition(Vector2 uv) const;
    // Looks around the surface point below `currentPos` for one that is unpainted or has another colour, and faces the same way.
    std::optional<Vector3> FindPositionWithDifferentColor(Color color, Vector3 currentPos, int radiusInPixels) const;
    // Share (0 … 1) of the straight line between two points that is unpainted or has another colour, as it was a few moments ago.
    float ShareWithoutColor(Color color, Vector2 fromUV, Vector2 toUV);

    Ref<RenderTexture> PaintMap() const { return m_RenderTexture; }
    static float HueFromRGB(Color color); // 0 … 1; greys have 0

    void OnCreate() override;
    void OnAfterFrame() override;
    void OnDestroy() override;

private:
    struct PaintAction {
        Vector2 m_Uv;
        Ref<Texture> m_Brush;
        Vector2 m_BrushSize;
        float m_BrushAngle;
        Color m_Color;
        bool m_Erase;
    };
    void Draw(const PaintAction& action) const;
    void AddColor(Color color);
    void RequestOverview();
    void RefreshOverview();

    Rect m_SourceRect{0, 0, 1, 1}; // part of each brush texture that is used
    int m_RenderTextureSize = 512; // width and height in pixels
    Vector2 m_ScaleFactor{1};      // divides the stamps' width and height, because the map is square and most floors are not
    float m_AlphaCutout = 0;       // parts of a brush with a lower alpha leave no paint
    bool m_OnlyPaint = false;      // shows nothing but the paint, so that it can lie as a film above any other floor
    bool m_IsPage = false;         // looks like a page of a colouring book: lines show what could be painted

    std::vector<PaintAction> m_PaintActions;
    Ref<RenderTexture> m_RenderTexture;
    std::vector<Color> m_Colors;          // the first four colours that were stamped
    Ref<RenderTexture> m_Shares;          // how much of each colour lies where: coarse and blurred, so that paint has round rims
    Ref<Material> m_SharesMaterial;       // draws m_Shares
    Bitmap m_Overview;                    // small copy of the paint map, bottom row first
    Ref<RenderTexture> m_SmallMap;        // the paint map, scaled down on the GPU
    Ref<ComputeBuffer> m_OverviewRequest; // copy of m_SmallMap that is read into m_Overview later
    double m_RequestedAt = 0;             // game time of that copy

    CLASS(PaintReceiver, BRGameObject, m_SourceRect, m_RenderTextureSize, m_ScaleFactor, m_AlphaCutout, m_OnlyPaint, m_IsPage)
};

// The appearance of a brush's stamps. Each stamp varies a little.
struct PaintBrush {
    Vector2 m_BrushSizeMin{1}, m_BrushSizeMax{1}; // factors for the texture's width and height
    Vector2 m_BrushAngle{0};                      // minimum and maximum, in degrees
    std::vector<Ref<Texture>> m_BrushTextures;    // each stamp uses a random one; empty: leaves no paint
    Color m_Color{0, 0, 0, 0};
    bool m_Erase = false; // removes paint

    void Stamp(PaintReceiver& surface, Vector2 uv) const;
};
