#pragma once
#include "engine/ui/Graphic.h"
#include "game/foundation/BRMonoBehaviour.h"

// A bar along the edge of the television that says how far the players have come: an indicator for where one looks, and a marker for
// each. Along it 0 is the start and 1 the end.
class DistanceIndicator : public BRGameObject {
public:
    enum class IndicatorStyle {
        RIGHT_START_BOTTOM,
        RIGHT_START_TOP,
        BOTTOM_START_LEFT // the only one on which markers run
    };

    void Show(bool show) { object->SetActive(show); }
    void SetIndicatorStyle(IndicatorStyle style);
    void SetIndicatorPosition(float normalisedVal);
    void SetIconImages(Ref<Sprite> top, Ref<Sprite> bottom, Ref<Sprite> left, Ref<Sprite> right); // at its ends; none leaves one alone

    void RegisterMarker(Ref<SceneObject> marker, float normalisedVal);
    void UpdateMarker(const SceneObject& marker, float normalisedVal);
    void SpreadFaces(); // after all markers were updated
    void ClearAllMarkers();

    void OnCreate() override;

private:
    Vector2 GetUIPosition(const Rectangle& rect, float normalisedVal) const;

    Ref<SceneObject> m_RightMeterParent, m_BottomMeterParent; // the two bars
    Ref<Rectangle> m_TopIcon, m_BottomIcon, m_RightIndicator;
    Ref<Rectangle> m_LeftIcon, m_RightIcon, m_BottomIndicator;
    Ref<SceneObject> m_MarkerTemplate; // markers hang beside it

    IndicatorStyle m_CurrentStyle = IndicatorStyle::RIGHT_START_BOTTOM;
    float m_CurrentIndicatorPosition = 0;
    Ref<Rectangle> m_CurrentIndicator;
    std::vector<Ref<SceneObject>> m_Markers;

    CLASS(DistanceIndicator, BRGameObject, m_RightMeterParent, m_TopIcon, m_BottomIcon, m_RightIndicator, m_BottomMeterParent, m_LeftIcon,
          m_RightIcon, m_BottomIndicator, m_MarkerTemplate)
};
