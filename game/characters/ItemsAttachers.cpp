#include "ItemsAttachers.h"
#include "engine/data/Resources.h"
#include "game/foundation/Extensions.h"
#include "game/framework/players/ServerPlayer.h"
#include "PlayerRenderers.h"

REGISTER(AvatarItemsAttacher)
REGISTER(OranItemsAttacher, Reset, EnableItem, DisableItem)
REGISTER(AvatarLookAtController, RemoveAllLookAtTargets)

// Items of a player

void AvatarItemsAttacher::Initialize(Ref<ServerPlayer> serverPlayer)
{
    m_ServerPlayer = serverPlayer;
    for (const AttacherConfig& config : m_AttacherConfig) {
        m_ItemsDictionary.emplace(config.Id, config);
        AttachToAvatar(config.Id);
    }
}

AvatarItemsAttacher::AttacherConfig* AvatarItemsAttacher::GetItemById(const std::string& id)
{
    if (const auto found = m_ItemsDictionary.find(id); found != m_ItemsDictionary.end())
        return &found->second;
    Log::Write(LogKind::Warning, "Item " + id + " doesnt exist in.", this);
    return nullptr;
}

void AvatarItemsAttacher::AttachToAvatar(const std::string& id)
{
    AttacherConfig* const config = GetItemById(id);
    if (!config)
        return;
    if (config->instance)
        Destroy(config->instance);
    const Ref<SceneObject> item = config->instance = Instantiate(config->PrefabModel);
    if (config->BoneName.empty())
        return Log::Write(LogKind::Warning, "No bone specified!", this);
    if (const Ref<Transform> bone = FindRecursive(m_ServerPlayer->AvatarView->transform(), config->BoneName))
        item->transform().SetParent(bone, false);
    else
        Log::Write(LogKind::Warning, "Cannot find bone " + config->BoneName, this);

    if (config->ColoredByPlayer)
        for (const auto& renderer : item->AllInChildren<Renderer>())
            for (const Ref<Material>& material : renderer->materials())
                material->color = m_ServerPlayer->AvatarView->AvatarInfo->AvatarColor();
    ApplyPlayerColors<PlayerColoredRenderer>(m_ServerPlayer->playerData, *item);
    item->SetActive(config->AutoShow);
}

void AvatarItemsAttacher::Detach(const std::string& id)
{
    const auto found = m_ItemsDictionary.find(id);
    if (found != m_ItemsDictionary.end() && found->second.instance)
        found->second.instance->transform().SetParent(m_ServerPlayer->transform().Parent());
}

// Items of the orangutan

void OranItemsAttacher::OnFirstFrame()
{
    for (const AttachItem& item : m_AttachableItems) {
        const Ref<SceneObject> bone = AvatarSkeletonInfo::GetBoneInCharacter(*object, item.Bone);
        if (!bone) {
            Log::Write(LogKind::Warning, "Cannot find bone " + std::string(EnumName(item.Bone)), this);
            continue;
        }
        const Ref<SceneObject> made = Instantiate(item.ObjectPrefab, bone->transform());
        if (!item.KeepTransform) {
            made->transform().SetLocalPosition(Vector3(0));
            made->transform().SetLocalRotation(Quaternion(1, 0, 0, 0));
            made->transform().SetLocalScale(Vector3(1));
        }
        made->SetActive(!item.DisableOnStart);
        m_AttachedItemsDictionary.emplace(item.Id, made);
    }
}

void OranItemsAttacher::Show(const std::string& itemId, bool show)
{
    const auto found = m_AttachedItemsDictionary.find(itemId);
    if (found != m_AttachedItemsDictionary.end() && found->second)
        found->second->SetActive(show);
}

void OranItemsAttacher::Reset()
{
    for (const AttachItem& item : m_AttachableItems)
        Show(item.Id, !item.DisableOnStart);
}
void OranItemsAttacher::EnableItem(std::string itemId) { Show(itemId, true); }
void OranItemsAttacher::DisableItem(std::string itemId) { Show(itemId, false); }

// Looking at things

void AvatarLookAtController::AddLookAtTarget(Ref<Transform> bone, Ref<Transform> target, std::optional<Quaternion> additionalRotation)
{
    m_LookAtTargets.push_back({bone, target, additionalRotation});
}
void AvatarLookAtController::RemoveLookAtTargetForBone(Ref<Transform> bone)
{
    std::erase_if(m_LookAtTargets, [&](const LookAtTarget& look) { return look.BoneTransform == bone; });
}
void AvatarLookAtController::RemoveLookAtTargetForTarget(Ref<Transform> target)
{
    std::erase_if(m_LookAtTargets, [&](const LookAtTarget& look) { return look.TargetTransform == target; });
}

void AvatarLookAtController::OnAfterFrame()
{
    for (const LookAtTarget& look : m_LookAtTargets) {
        if (!look.BoneTransform || !look.TargetTransform)
            continue; // one of them was destroyed
        look.BoneTransform->LookAt(look.TargetTransform->Position());
        if (look.AdditionalRotation)
            look.BoneTransform->SetRotation(look.BoneTransform->Rotation() * *look.AdditionalRotation);
    }
}
