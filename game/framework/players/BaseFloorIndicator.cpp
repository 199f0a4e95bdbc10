#include "BaseFloorIndicator.h"

REGISTER(BaseFloorIndicator, EnableFirstRing, EnableArrow, DisableArrows, DisableStackRings)

void BaseFloorIndicator::OnCreate()
{
    SetDefaultColor(m_DefaultColor);
    DisableArrows();
    DisableStackRings();
}

// Colours

static void Paint(const std::vector<Ref<Renderer>>& parts, int index, Color color)
{
    if (index < 0 || index >= static_cast<int>(parts.size()) || !parts[index])
        return;
    if (const auto picture = parts[index].As<SpriteRenderer>())
        picture->color = color; // a sprite may have no material
    else
        for (const Ref<Material>& material : parts[index]->materials())
            material->color = color;
}
static void Show(const Ref<Renderer>& part, bool show)
{
    if (part)
        part->object->SetActive(show);
}

void BaseFloorIndicator::SetColorForRing(Color color, int ringID) { Paint(m_Rings, ringID, color); }
void BaseFloorIndicator::SetColorForArrow(Color color, int arrowID) { Paint(m_Arrows, arrowID, color); }

void BaseFloorIndicator::SetDefaultColor(Color color)
{
    m_DefaultColor = color;
    for (int i = 0; i < static_cast<int>(m_Rings.size()); ++i)
        SetColorForRing(color, i);
    for (int i = 0; i < static_cast<int>(m_Arrows.size()); ++i)
        SetColorForArrow(color, i);
}

void BaseFloorIndicator::SetPlayer(const PlayerData& player, Ref<Transform> playerTransform)
{
    SetTrackedTransform(playerTransform);
    SetColorForRing(player.GetColor(), 0);
    for (int i = 0; i < static_cast<int>(m_Arrows.size()); ++i)
        SetColorForArrow(player.GetColor(), i);
}

void BaseFloorIndicator::SetTrackObject(Ref<Transform> tracked)
{
    SetTrackedTransform(tracked);
    DisableArrows();
}

// Rings and arrows

void BaseFloorIndicator::EnableFirstRing(bool enable)
{
    b_FirstRingEnabled = enable;
    if (!m_Rings.empty())
        Show(m_Rings[0], enable);
    Show(m_CurrentArrow, enable);
}

void BaseFloorIndicator::EnableArrow(int id)
{
    if (id < 0 || id >= static_cast<int>(m_Arrows.size()))
        return;
    Show(m_CurrentArrow, false);
    m_CurrentArrow = m_Arrows[id];
    Show(m_CurrentArrow, true);
}

void BaseFloorIndicator::DisableArrows()
{
    for (const Ref<Renderer>& arrow : m_Arrows)
        Show(arrow, false);
}

void BaseFloorIndicator::DisableStackRings()
{
    ShowRings(1, {});
    EnableArrow(0);
}

void BaseFloorIndicator::ShowRings(size_t from, const std::vector<Color>& colors)
{
    for (size_t i = from; i < m_Rings.size(); ++i) {
        const bool isShown = i - from < colors.size();
        if (isShown)
            SetColorForRing(colors[i - from], static_cast<int>(i));
        Show(m_Rings[i], isShown);
    }
}

void BaseFloorIndicator::SetRingColors(const std::vector<Color>& colors)
{
    ShowRings(1, colors);
    EnableArrow(static_cast<int>(colors.size()));
}
void BaseFloorIndicator::SetRingColorsNoSkipNoArrow(const std::vector<Color>& colors) { ShowRings(0, colors); }

// On the ground

bool BaseFloorIndicator::FindGround(RayHit& hit) const
{
    static const LayerMask ground = LayerMask::Of({"GameplayGround"});
    return Physics::CastRay(m_TrackedTransform->Position() + Up * .1f, -Up, hit, m_MaxScaleDistance, ground);
}

void BaseFloorIndicator::OnAfterFrame()
{
    if (m_TrackedTransform)
        FollowGround();
    if (m_TargetRotation)
        transform().SetRotation(RotateTowards(transform().Rotation(), *m_TargetRotation, m_TargetRotationRate * Time::delta));
}
