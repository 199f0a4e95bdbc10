#pragma once
#include "engine/render/Compute.h"
#include "game/foundation/BRMonoBehaviour.h"

// A floor or wall that takes paint: brushes are stamped into a picture, its paint map, which the surface shows. Where that is clear nobody
// has painted. The object has a model, and a collider of its mesh, which tells where in the picture a ray hits.
class PaintReceiver : public BRGameObject {
public:
    static constexpr int order = AllHaveMoved; // everybody has painted by then

    // Drawn at the end of the frame, in the order of asking; not at all while it is disabled. The size multiplies the brush's own.
    void SubmitPaintAction(Vector2 uv, Ref<Texture> brush, Vector2 brushSize, float brushAngle, Color color, bool erase);

    void ShowBrightly(Color color); // as much as its alpha says: other colours are pale beside it

    struct Place {
        Vector3 position, normal;
    };
    std::optional<Place> UVToWorldPosition(Vector2 uv) const;
    // A place near the one below that point, facing the same way, that is bare or has another colour.
    std::optional<Vector3> FindPositionWithDifferentColor(Color color, Vector3 currentPos, int radiusInPixels) const;
    // How much of the straight way between two places is bare or has another colour: 0 … 1, as it was some moments ago.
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
    void Know(Color color);
    void AskForOverview();
    void RefreshOverview();

    Rect m_SourceRect{0, 0, 1, 1}; // of each brush
    int m_RenderTextureSize = 512; // pixels of a side
    Vector2 m_ScaleFactor{1};      // divides the stamps' width and height: the map is square, most floors are not
    float m_AlphaCutout = 0;       // thinner parts of a brush leave no paint
    bool m_OnlyPaint = false;      // it is a film above a floor of any look: one sees nothing but the paint
    bool m_IsPage = false;         // of a colouring book: lines show what could be painted

    std::vector<PaintAction> m_PaintActions;
    Ref<RenderTexture> m_RenderTexture;
    std::vector<Color> m_Colors; // that have been stamped, four at most
    Ref<RenderTexture> m_Shares; // how much of each lies where: coarse and soft, so that paint has round rims
    Ref<Material> m_Softens;     // draws them
    Bitmap m_Overview;           // a small copy, from the lower left
    Ref<RenderTexture> m_Small;  // the next one
    Ref<ComputeBuffer> m_Asked;  // … on its way from the card
    double m_AskedAt = 0;        // game time

    CLASS(PaintReceiver, BRGameObject, m_SourceRect, m_RenderTextureSize, m_ScaleFactor, m_AlphaCutout, m_OnlyPaint, m_IsPage)
};

// How stamps look. Each is a little different.
struct PaintBrush {
    Vector2 m_BrushSizeMin{1}, m_BrushSizeMax{1}; // width and height of their own
    Vector2 m_BrushAngle{0};                      // from … to, in degrees
    std::vector<Ref<Texture>> m_BrushTextures;    // any of them. None: it leaves no paint
    Color m_Color{0, 0, 0, 0};
    bool m_Erase = false; // takes paint away

    void Stamp(PaintReceiver& surface, Vector2 uv) const;
};
