#pragma once
#include "engine/ui/Graphic.h"
#include "game/foundation/BRMonoBehaviour.h"

// A bar along the edge of the screen that shows how far the players have come, with an indicator for the camera and a marker for each
// player. Positions on the bar range from 0 (start) to 1 (end).
class DistanceIndicator : public BRGameObject {
public:
    enum class IndicatorStyle {
        RIGHT_START_BOTTOM,
        RIGHT_START_TOP,
        BOTTOM_START_LEFT // the only style that supports markers
    };

    void Show(bool show) { object->SetActive(show); }
    void SetIndicatorStyle(IndicatorStyle style);
    void SetIndicatorPosition(float normalisedVal);
    void SetIconImages(Ref<Sprite> top, Ref<Sprite> bottom, Ref<Sprite> left, Ref<Sprite> right); // at the bars' ends; null: no change

    void RegisterMarker(Ref<SceneObject> marker, float normalisedVal);
    void UpdateMarker(const SceneObject& marker, float normalisedVal);
    void SpreadFaces(); // so that none covers another; call it after updating all markers
    void ClearAllMarkers();

    void OnCreate() override;

private:
    Vector2 GetUIPosition(const Rectangle& rect, float normalisedVal) const;

    Ref<SceneObject> m_RightMeterParent, m_BottomMeterParent; // the two bars
    Ref<Rectangle> m_TopIcon, m_BottomIcon, m_RightIndicator;
    Ref<Rectangle> m_LeftIcon, m_RightIcon, m_BottomIndicator;
    Ref<SceneObject> m_MarkerTemplate; // markers become its siblings

    IndicatorStyle m_CurrentStyle = IndicatorStyle::RIGHT_START_BOTTOM;
    float m_CurrentIndicatorPosition = 0;
    Ref<Rectangle> m_CurrentIndicator;
    std::vector<Ref<SceneObject>> m_Markers;

    CLASS(DistanceIndicator, BRGameObject, m_RightMeterParent, m_TopIcon, m_BottomIcon, m_RightIndicator, m_BottomMeterParent, m_LeftIcon,
          m_RightIcon, m_BottomIndicator, m_MarkerTemplate)
};
