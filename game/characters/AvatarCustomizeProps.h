#pragma once
#include "EAvatarPropId.h"
#include "engine/data/Registry.h"
#include "engine/render/Texture.h"

using namespace engine;

struct AvatarProp {
    EAvatarPropType Part = EAvatarPropType::HEAD; // where it is worn
    EAvatarPropId Id = EAvatarPropId::NONE;
    Ref<Sprite> ClientIcon;
    Ref<SceneObject> ClientIconPrefab; // alternative to ClientIcon
    bool ForFemaleGubbo = false;
    std::vector<std::string> BonesToHide; // shrunk while it is worn
    RECORD(Part, Id, ClientIcon, ClientIconPrefab, ForFemaleGubbo, BonesToHide)
};

// All props that apes can wear, in the order in which phones show them. An ape wears at most one prop for each part of its body.
class AvatarCustomizeProps : public Asset {
public:
    const AvatarProp* GetProp(EAvatarPropId propId) const; // null if there is no such prop
    std::vector<EAvatarPropId> GetAllAvailableProps() const;
    std::vector<AvatarProp> GetPropsByType(EAvatarPropType propType) const; // without props for AI players only
    static EAvatarPropId GetDefaultIdForType(EAvatarPropType propType);     // the prop that means "nothing worn there"
    const AvatarProp* GetWornPropForSlot(EAvatarPropType slot, const std::vector<int32_t>& allWornProps) const;
    void ChangeVisibilityOfBones(EAvatarPropId propId, Ref<Transform> root, bool show) const;

private:
    Ref<Sprite> m_HeadDefaultIcon, m_BodyDefaultIcon, m_FeetDefaultIcon;
    std::vector<AvatarProp> m_Props;

    CLASS(AvatarCustomizeProps, Asset, m_HeadDefaultIcon, m_BodyDefaultIcon, m_FeetDefaultIcon, m_Props)
};

// The bones of every ape, and the objects that have their names.
struct AvatarSkeletonInfo {
    enum class SkeletonBones {
        ROOT,
        PELVIS,
        SPINE00,
        SPINE01,
        HEAD,
        EYE_L,
        EYE_R,
        LEG_UPPER_L,
        LEG_UPPER_R,
        FOOT_L,
        FOOT_R,
        SHOULDER_L,
        SHOULDER_R,
        ARM_UPPER_L,
        ARM_UPPER_R,
        ARM_LOWER_L,
        ARM_LOWER_R,
        HAND_L,
        HAND_R,
        HAND_TOP_L,
        HAND_TOP_R,
        LEG_LOWER_L,
        LEG_LOWER_R
    };
    static std::string GetBoneName(SkeletonBones bone);
    static Ref<SceneObject> GetBoneInCharacter(const SceneObject& characterRoot, SkeletonBones bone); // null if it is missing
};
