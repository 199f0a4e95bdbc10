#include "HoopDetector.h"
#include "game/characters/AvatarCustomizeProps.h"
#include "game/framework/players/ServerPlayer.h"

REGISTER(HoopDetector)

bool HoopDetector::IsDetected(const SceneObject& other) const
{
    if (!(m_DetectedLayers.bits >> other.layer & 1))
        return false;
    return !other.InParents<ServerPlayer>() || other.name == AvatarSkeletonInfo::GetBoneName(AvatarSkeletonInfo::SkeletonBones::HEAD);
}

void HoopDetector::OnTriggerEnter(Collider& other)
{
    if (IsDetected(*other.object))
        m_ObjectsEnterPoint[other.object->id] = HeightOf(other);
}

void HoopDetector::OnTriggerExit(Collider& other)
{
    const auto found = m_ObjectsEnterPoint.find(other.object->id);
    if (found == m_ObjectsEnterPoint.end())
        return;
    const float came = found->second, left = HeightOf(other);
    m_ObjectsEnterPoint.erase(found);
    if ((m_DownDirection && came > 0 && left < 0) || (m_UpDirection && came < 0 && left > 0))
        OnPassedHoop(*other.object);
}
