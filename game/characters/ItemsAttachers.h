#pragma once
#include "AvatarCustomizeProps.h"
#include "PlayerAvatarView.h"

class ServerPlayer;

// Objects that a level gives every player's ape to carry: buckets, flags, instruments. Each has an identifier.
class AvatarItemsAttacher : public Component {
public:
    struct AttacherConfig {
        std::string Id, BoneName;
        Ref<SceneObject> PrefabModel;
        bool AutoShow = false; // visible from the start
        bool ColoredByPlayer = false;

        Ref<SceneObject> instance;
        RECORD(Id, BoneName, PrefabModel, AutoShow, ColoredByPlayer)
    };

    void Initialize(Ref<ServerPlayer> serverPlayer);
    void AttachToAvatar(const std::string& id); // creates a new instance, which replaces the previous one
    void Detach(const std::string& id);
    AttacherConfig* GetItemById(const std::string& id); // null, with a warning, if it is unknown

private:
    std::vector<AttacherConfig> m_AttacherConfig;

    std::map<std::string, AttacherConfig> m_ItemsDictionary;
    Ref<ServerPlayer> m_ServerPlayer;

    CLASS(AvatarItemsAttacher, Component, m_AttacherConfig)
};

// Objects that the orangutan holds and wears. Animation clips show and hide them.
class OranItemsAttacher : public BRGameObject {
public:
    struct AttachItem {
        std::string Id;
        Ref<SceneObject> ObjectPrefab;
        AvatarSkeletonInfo::SkeletonBones Bone = AvatarSkeletonInfo::SkeletonBones::ROOT;
        bool DisableOnStart = false;
        bool KeepTransform = false; // false: takes the bone's position, rotation and scale
        RECORD(Id, ObjectPrefab, Bone, DisableOnStart, KeepTransform)
    };

    const std::vector<AttachItem>& AttachableItems() const { return m_AttachableItems; }
    void Reset(); // shows and hides all items as at the start
    void EnableItem(std::string itemId);
    void DisableItem(std::string itemId);

    void OnFirstFrame() override;

private:
    void Show(const std::string& itemId, bool show);

    std::vector<AttachItem> m_AttachableItems;

    std::map<std::string, Ref<SceneObject>> m_AttachedItemsDictionary;

    CLASS(OranItemsAttacher, BRGameObject, m_AttachableItems)
};

// Rotates bones towards targets, after the animation. If a bone has two targets, the one added last wins.
class AvatarLookAtController : public BRMonoBehaviour {
public:
    void AddLookAtTarget(Ref<Transform> bone, Ref<Transform> target, std::optional<Quaternion> additionalRotation = {});
    void RemoveLookAtTargetForBone(Ref<Transform> bone);
    void RemoveLookAtTargetForTarget(Ref<Transform> target);
    void RemoveAllLookAtTargets() { m_LookAtTargets.clear(); }

    void OnAfterFrame() override;

private:
    struct LookAtTarget {
        Ref<Transform> BoneTransform, TargetTransform;
        std::optional<Quaternion> AdditionalRotation;
    };
    std::vector<LookAtTarget> m_LookAtTargets;

    CLASS(AvatarLookAtController, BRMonoBehaviour)
};
