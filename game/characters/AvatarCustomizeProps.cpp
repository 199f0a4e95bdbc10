#include "AvatarCustomizeProps.h"
#include "game/foundation/D.h"
#include "game/foundation/Extensions.h"
#include "game/fx/AnimationOverrides.h"

REGISTER(AvatarCustomizeProps)

static bool IsForPlayers(EAvatarPropId id) { return id != EAvatarPropId::NONE && id != EAvatarPropId::HEAD_OBJECT_TV; }

const AvatarProp* AvatarCustomizeProps::GetProp(EAvatarPropId propId) const
{
    const auto found = std::find_if(m_Props.begin(), m_Props.end(), [&](const AvatarProp& prop) { return prop.Id == propId; });
    return found == m_Props.end() ? nullptr : &*found;
}

std::vector<EAvatarPropId> AvatarCustomizeProps::GetAllAvailableProps() const
{
    std::vector<EAvatarPropId> ids;
    for (const AvatarProp& prop : m_Props)
        if (IsForPlayers(prop.Id))
            ids.push_back(prop.Id);
    return ids;
}

std::vector<AvatarProp> AvatarCustomizeProps::GetPropsByType(EAvatarPropType propType) const
{
    std::vector<AvatarProp> props;
    for (const AvatarProp& prop : m_Props)
        if (prop.Part == propType && IsForPlayers(prop.Id))
            props.push_back(prop);
    return props;
}

EAvatarPropId AvatarCustomizeProps::GetDefaultIdForType(EAvatarPropType propType)
{
    switch (propType) {
    case EAvatarPropType::BODY:
        return EAvatarPropId::NONE_BODY;
    case EAvatarPropType::FEET:
        return EAvatarPropId::NONE_FEET;
    default:
        return EAvatarPropId::NONE_HEAD;
    }
}

const AvatarProp* AvatarCustomizeProps::GetWornPropForSlot(EAvatarPropType slot, const std::vector<int32_t>& allWornProps) const
{
    for (int32_t worn : allWornProps)
        if (const AvatarProp* prop = GetProp(static_cast<EAvatarPropId>(worn)); prop && prop->Part == slot && IsForPlayers(prop->Id))
            return prop;
    return GetProp(EAvatarPropId::NONE);
}

void AvatarCustomizeProps::ChangeVisibilityOfBones(EAvatarPropId propId, Ref<Transform> root, bool show) const
{
    const AvatarProp* prop = GetProp(propId);
    if (!prop || !root)
        return;
    for (const std::string& name : prop->BonesToHide)
        if (const Ref<Transform> bone = FindRecursive(*root, name)) {
            bone->SetLocalScale(Vector3(show ? 1 : .01f));
            if (const auto held = bone->object->Get<AnimScaleOverride>())
                held->SetEnabled(show);
        } else
            D::CoreErrorFormat("Can't find bone '{0}'", name);
}

std::string AvatarSkeletonInfo::GetBoneName(SkeletonBones bone)
{
    static constexpr const char* names[] = {
        "root",          "b_pelvis",      "b_spine_00",    "b_spine_01", "b_head",           "ac_eye_root_l",    "ac_eye_root_r",
        "b_leg_upper_l", "b_leg_upper_r", "b_foot_l",      "b_foot_r",   "b_arm_shoulder_l", "b_arm_shoulder_r", "b_arm_upper_l",
        "b_arm_upper_r", "b_arm_lower_l", "b_arm_lower_r", "b_hand_l",   "b_hand_r",         "b_hand_top_l",     "b_hand_top_r",
        "b_leg_lower_l", "b_leg_lower_r",
    };
    return names[static_cast<size_t>(bone)];
}

Ref<SceneObject> AvatarSkeletonInfo::GetBoneInCharacter(const SceneObject& characterRoot, SkeletonBones bone)
{
    const Ref<Transform> found = FindRecursive(characterRoot.transform(), GetBoneName(bone));
    return found ? found->object : nullptr;
}
