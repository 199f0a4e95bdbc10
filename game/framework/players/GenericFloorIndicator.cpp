#include "GenericFloorIndicator.h"
#include "engine/physics/Physics.h"

REGISTER(GenericFloorIndicator, EnableFirstRing, EnableArrow, DisableArrows, DisableStackRings)

void GenericFloorIndicator::OnCreate()
{
    SetDefaultColor(m_DefaultColor);
    StartScale = transform().LocalScale().x;
    DisableArrows();
    DisableStackRings();
}

// Colours

static void Paint(const std::vector<Ref<Renderer>>& parts, int index, Color color)
{
    if (index < 0 || index >= static_cast<int>(parts.size()) || !parts[index])
        return;
    for (const Ref<Material>& material : parts[index]->materials())
        material->color = color;
}
static void Show(const Ref<Renderer>& part, bool show)
{
    if (part)
        part->object->SetActive(show);
}

void GenericFloorIndicator::SetColorForRing(Color color, int ringID) { Paint(m_Rings, ringID, color); }
void GenericFloorIndicator::SetColorForArrow(Color color, int arrowID) { Paint(m_Arrows, arrowID, color); }

void GenericFloorIndicator::SetDefaultColor(Color color)
{
    m_DefaultColor = color;
    for (int i = 0; i < static_cast<int>(m_Rings.size()); ++i)
        SetColorForRing(color, i);
    for (int i = 0; i < static_cast<int>(m_Arrows.size()); ++i)
        SetColorForArrow(color, i);
}

void GenericFloorIndicator::SetPlayer(const PlayerData& player, Ref<Transform> playerTransform)
{
    m_TrackedTransform = playerTransform;
    SetColorForRing(player.GetColor(), 0);
    for (int i = 0; i < static_cast<int>(m_Arrows.size()); ++i)
        SetColorForArrow(player.GetColor(), i);
}

void GenericFloorIndicator::SetTrackObject(Ref<Transform> tracked)
{
    m_TrackedTransform = tracked;
    DisableArrows();
}

// Rings and arrows

void GenericFloorIndicator::EnableFirstRing(bool enable)
{
    b_FirstRingEnabled = enable;
    if (!m_Rings.empty())
        Show(m_Rings[0], enable);
    Show(m_CurrentArrow, enable);
}

void GenericFloorIndicator::EnableArrow(int id)
{
    if (id < 0 || id >= static_cast<int>(m_Arrows.size()))
        return;
    Show(m_CurrentArrow, false);
    m_CurrentArrow = m_Arrows[id];
    Show(m_CurrentArrow, true);
}

void GenericFloorIndicator::DisableArrows()
{
    for (const Ref<Renderer>& arrow : m_Arrows)
        Show(arrow, false);
}

void GenericFloorIndicator::DisableStackRings()
{
    ShowRings(1, {});
    EnableArrow(0);
}

void GenericFloorIndicator::ShowRings(size_t from, const std::vector<Color>& colors)
{
    for (size_t i = from; i < m_Rings.size(); ++i) {
        const bool isShown = i - from < colors.size();
        if (isShown)
            SetColorForRing(colors[i - from], static_cast<int>(i));
        Show(m_Rings[i], isShown);
    }
}

void GenericFloorIndicator::SetRingColors(const std::vector<Color>& colors)
{
    ShowRings(1, colors);
    EnableArrow(static_cast<int>(colors.size()));
}
void GenericFloorIndicator::SetRingColorsNoSkipNoArrow(const std::vector<Color>& colors) { ShowRings(0, colors); }

// On the ground

void GenericFloorIndicator::SetForwardDirection(Vector3 forward) { m_TargetRotation = LookRotation(forward); }

void GenericFloorIndicator::StayOnGround()
{
    static const LayerMask ground = LayerMask::Of({"GameplayGround"});
    RayHit hit;
    float height = 1; // of the distance at which it is gone
    if (Physics::CastRay(m_TrackedTransform->Position() + Up * .1f, -Up, hit, m_MaxScaleDistance, ground)) {
        height = hit.distance / m_MaxScaleDistance;
        transform().SetPosition(hit.point + Up * m_VerticalOffsetFromArena);
    }
    transform().SetLocalScale(Vector3(StartScale * m_ScaleCurve.Evaluate(height)));
}

void GenericFloorIndicator::OnAfterFrame()
{
    if (b_FirstRingEnabled && m_TrackedTransform)
        StayOnGround();
    if (m_TargetRotation)
        transform().SetRotation(RotateTowards(transform().Rotation(), *m_TargetRotation, m_TargetRotationRate * Time::delta));
}
