#include "DistanceIndicator.h"
#include "engine/render/Texture.h"

REGISTER(DistanceIndicator)

void DistanceIndicator::OnCreate()
{
    m_CurrentIndicator = m_RightIndicator;
    SetIndicatorPosition(0);
}

void DistanceIndicator::SetIndicatorStyle(IndicatorStyle style)
{
    m_CurrentStyle = style;
    const bool isAcross = style == IndicatorStyle::BOTTOM_START_LEFT;
    m_BottomMeterParent->SetActive(isAcross);
    m_RightMeterParent->SetActive(!isAcross);
    m_CurrentIndicator = isAcross ? m_BottomIndicator : m_RightIndicator;
    SetIndicatorPosition(m_CurrentIndicatorPosition);
}

void DistanceIndicator::SetIndicatorPosition(float normalisedVal)
{
    m_CurrentIndicatorPosition = normalisedVal;
    m_CurrentIndicator->anchoredPosition = GetUIPosition(*m_CurrentIndicator, normalisedVal);
}

Vector2 DistanceIndicator::GetUIPosition(const Rectangle& rect, float normalisedVal) const
{
    const Vector2 now = rect.anchoredPosition;
    const float along = Clamp01(normalisedVal);
    const auto between = [=](const Rectangle& start, const Rectangle& end, int axis) {
        return Lerp(start.anchoredPosition[axis], end.anchoredPosition[axis], along);
    };
    switch (m_CurrentStyle) {
    case IndicatorStyle::BOTTOM_START_LEFT:
        return {between(*m_LeftIcon, *m_RightIcon, 0), now.y};
    case IndicatorStyle::RIGHT_START_TOP:
        return {now.x, between(*m_TopIcon, *m_BottomIcon, 1)};
    case IndicatorStyle::RIGHT_START_BOTTOM:
        return {now.x, between(*m_BottomIcon, *m_TopIcon, 1)};
    }
    return now;
}

static void SetIcon(Rectangle& icon, const Ref<Sprite>& picture)
{
    if (!picture)
        return;
    const Ref<Image> image = icon.object->Get<Image>();
    icon.sizeDelta = picture->Size();
    image->picture = picture;
    image->color = Color();
}

void DistanceIndicator::SetIconImages(Ref<Sprite> top, Ref<Sprite> bottom, Ref<Sprite> left, Ref<Sprite> right)
{
    SetIcon(*m_TopIcon, top);
    SetIcon(*m_BottomIcon, bottom);
    SetIcon(*m_LeftIcon, left);
    SetIcon(*m_RightIcon, right);
}

// Markers

void DistanceIndicator::RegisterMarker(Ref<SceneObject> marker, float normalisedVal)
{
    marker->transform().SetParent(m_MarkerTemplate->transform().Parent());
    static_cast<Rectangle&>(marker->transform()).anchoredPosition = Vector2(0);
    m_Markers.push_back(marker);
    UpdateMarker(*marker, normalisedVal);
    marker->SetActive(true);
}

void DistanceIndicator::UpdateMarker(const SceneObject& marker, float normalisedVal)
{
    static_cast<Rectangle&>(marker.transform()).anchoredPosition.x =
        Lerp(m_LeftIcon->anchoredPosition.x, m_RightIcon->anchoredPosition.x, Clamp01(normalisedVal));
}

// Players who are almost equally far would cover each other's faces, so these faces are moved apart.
void DistanceIndicator::SpreadFaces()
{
    constexpr float apart = 46, besideFlag = 12, glides = .08f; // pixels, pixels, seconds
    constexpr int steps = 12;
    std::vector<std::pair<float, Ref<Rectangle>>> faces; // wanted position of each face, from left to right
    for (const Ref<SceneObject>& marker : m_Markers)
        if (marker && marker->IsActive())
            faces.emplace_back(static_cast<Rectangle&>(marker->transform()).anchoredPosition.x,
                               marker->transform().Find("Aside").As<Rectangle>());
    std::ranges::stable_sort(faces, {}, [](const auto& face) { return face.first; });
    std::vector<float> places;
    for (const auto& face : faces)
        places.push_back(face.first);
    for (int step = 0; step < steps; ++step)
        for (size_t i = 1; i < places.size(); ++i) {
            const float push = std::max(0.f, apart - (places[i] - places[i - 1])) / 2;
            places[i - 1] -= push;
            places[i] += push;
        }
    const float first = m_LeftIcon->anchoredPosition.x, last = m_RightIcon->anchoredPosition.x - besideFlag;
    for (size_t i = 0; i < places.size(); ++i)
        places[i] = std::clamp(places[i], first + apart * static_cast<float>(i), last - apart * static_cast<float>(places.size() - 1 - i));
    for (size_t i = 0; i < faces.size(); ++i) {
        float& aside = faces[i].second->anchoredPosition.x;
        aside = Lerp(aside, places[i] - faces[i].first, 1 - std::exp(-Time::delta / glides));
    }
}

void DistanceIndicator::ClearAllMarkers()
{
    for (const Ref<SceneObject>& marker : m_Markers)
        if (marker)
            Destroy(marker);
    m_Markers.clear();
}
