#pragma once
#include "AvatarCustomizeProps.h"
#include "PlayerAvatarView.h"

class ServerPlayer;

// What a level gives every player's ape to carry: buckets, flags, instruments. Found by their identifiers.
class AvatarItemsAttacher : public Component {
public:
    struct AttacherConfig {
        std::string Id, BoneName;
        Ref<SceneObject> PrefabModel;
        bool AutoShow = false; // seen from the start
        bool ColoredByPlayer = false;

        Ref<SceneObject> instance;
        RECORD(Id, BoneName, PrefabModel, AutoShow, ColoredByPlayer)
    };

    void Initialize(Ref<ServerPlayer> serverPlayer);
    void AttachToAvatar(const std::string& id); // a new one in place of the last
    void Detach(const std::string& id);
    AttacherConfig* GetItemById(const std::string& id); // none, with a warning

private:
    std::vector<AttacherConfig> m_AttacherConfig;

    std::map<std::string, AttacherConfig> m_ItemsDictionary;
    Ref<ServerPlayer> m_ServerPlayer;

    CLASS(AvatarItemsAttacher, Component, m_AttacherConfig)
};

// What the orangutan holds and wears. Clips show and hide it.
class OranItemsAttacher : public BRGameObject {
public:
    struct AttachItem {
        std::string Id;
        Ref<SceneObject> ObjectPrefab;
        AvatarSkeletonInfo::SkeletonBones Bone = AvatarSkeletonInfo::SkeletonBones::ROOT;
        bool DisableOnStart = false;
        bool KeepTransform = false; // else it lies on the bone as the bone lies
        RECORD(Id, ObjectPrefab, Bone, DisableOnStart, KeepTransform)
    };

    const std::vector<AttachItem>& AttachableItems() const { return m_AttachableItems; }
    void Reset(); // as at the start
    void EnableItem(std::string itemId);
    void DisableItem(std::string itemId);

    void OnFirstFrame() override;

private:
    void Show(const std::string& itemId, bool show);

    std::vector<AttachItem> m_AttachableItems;

    std::map<std::string, Ref<SceneObject>> m_AttachedItemsDictionary;

    CLASS(OranItemsAttacher, BRGameObject, m_AttachableItems)
};

// Turns bones towards things, after the animation. Of two for one bone the later wins.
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
