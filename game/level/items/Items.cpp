#include "Items.h"
#include "engine/data/Resources.h"
#include "game/audio/AudioHelper.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/framework/players/ServerPlayer.h"
#include "game/level/themes/ThemeReplacers.h"

REGISTER(AttachableItem, TimerExpired, RefreshAttachersList)
REGISTER(StickyItem)
REGISTER(ReplacebleStickyItem)
REGISTER(PickupItem)
REGISTER(ItemPrefabList)
REGISTER(ItemInfoList)
REGISTER(ItemFactory)

// Carried

void AttachableItem::OnCreate()
{
    Inject(sceneContext, *object);
    m_OwnSize = transform().LocalScale();
    RefreshAttachersList();
}

void AttachableItem::RefreshAttachersList()
{
    if (!IsAttached())
        m_AttachersList = object->AllInChildren<AvatarItemAttacher>();
}

void AttachableItem::AttachToPlayer(Ref<ServerPlayer> player, bool resetTimer)
{
    m_ServerPlayer = player;
    transform().SetLocalPosition(Vector3(0));
    transform().SetLocalRotation(Quaternion(1, 0, 0, 0));
    transform().SetParent(player->transform(), false);
    transform().SetLocalScale(m_OwnSize);
    if (const Ref<RigidBody> body = cachedRigidbody()) // it may have been dropped
        body->kinematic = true;
    player->AttachItem(*this);
    if (resetTimer)
        m_Timer = 0;
    for (const Ref<AvatarItemAttacher>& part : m_AttachersList)
        if (part)
            AttachPart(*part);
    SubscribeToEvents();
}

void AttachableItem::AttachPart(AvatarItemAttacher& part)
{
    using enum AvatarSkeletonInfo::SkeletonBones;
    static constexpr AvatarSkeletonInfo::SkeletonBones bones[]{ROOT, SPINE00, HEAD, HAND_TOP_L, HAND_TOP_R, FOOT_L, FOOT_R};

    AvatarItemAttacher::AttacherConfig config = part.AttachConfig;
    if (m_OverrideAttachConfig)
        config = *m_OverrideAttachConfig;
    else if (m_AttachPosition != AttachPosition::VisualRoot) {
        config.SkeletonBone = bones[static_cast<int>(m_AttachPosition)];
        config.boneTransform = m_ServerPlayer->Puppet->GetBoneTransform(config.SkeletonBone);
    }
    part.object->SetActive(true);
    part.AttachToAvatar(*m_ServerPlayer->VisualsRoot()->object, config);
    part.SetVisible(m_ServerPlayer->AvatarView->RenderersEnabled()); // the player may be hidden, for instance in a cannon
}

void AttachableItem::DetachFromPlayer(bool removeFromPlayerObject, bool destroySelf)
{
    const Ref<ServerPlayer> player = std::exchange(m_ServerPlayer, nullptr);
    if (player) {
        if (removeFromPlayerObject)
            player->RemoveItem(*this);
        transform().SetParent(player->transform().Parent());
    }
    for (const Ref<AvatarItemAttacher>& part : m_AttachersList)
        if (part) {
            part->Detach();
            if (part->object != object)                   // the item itself may be attached to a bone too
                part->transform().SetParent(transform()); // falls from where it was carried
        }
    if (const Ref<RigidBody> body = cachedRigidbody(); body && itemType == ItemType::StickyScorePhysicalDrop) {
        body->kinematic = false;
        body->usesGravity = true;
    }
    UnsubscribeFromEvents();
    if (destroySelf)
        Destroy(*object);
}

// If the level destroys an attached item, the player must no longer hold it. Its parts are attached to the ape, so destroy them too.
void AttachableItem::OnDestroy()
{
    if (IsAttached() && object->IsDestroyed() && !m_ServerPlayer->object->IsDestroyed()) {
        std::exchange(m_ServerPlayer, nullptr)->RemoveItem(*this);
        for (const Ref<AvatarItemAttacher>& part : m_AttachersList)
            if (part)
                Destroy(part->object);
    }
    BRGameObject::OnDestroy();
}

void AttachableItem::OnFrame()
{
    if (!IsAttached() || m_DurationOfEffect == 0 || !ShouldCountdown())
        return;
    m_Timer += Time::delta;
    if (m_Timer >= m_DurationOfEffect)
        TimerExpired();
}

// Sticky

void StickyItem::SetType(AttachableType type)
{
    AttachableItem::SetType(type);
    switch (type) {
    case AttachableType::PlayerTrigger:
        object->layer = Layer("PlayerTrigger");
        m_LayerToLookFor = "GamePlayer";
        break;
    case AttachableType::NonPlayerCollider:
        object->layer = Layer("Default");
        m_LayerToLookFor = "NoPlayerCollision";
        break;
    case AttachableType::NoCollision:
        object->layer = Layer("NoCollision");
        break;
    }
}

void StickyItem::AttachToPlayer(Ref<ServerPlayer> player, bool resetTimer)
{
    m_KeptUntil = Time::game + m_HandOffMinDuration;
    if (m_AttachSound != AudioList::Sounds::NONE)
        AudioHelper::PlayAudio(m_AttachSound);
    AttachableItem::AttachToPlayer(player, resetTimer);
}

void StickyItem::OnTriggerEnter(Collider& other)
{
    if (Time::game < m_KeptUntil || other.object->layer != Layer(m_LayerToLookFor))
        return;
    const Ref<ServerPlayer> player = other.object->InParents<ServerPlayer>();
    if (!player || player->HasTypeOfItem(itemType) || !player->IsAlive() || !player->CanAttachItem(*this))
        return;
    if (IsAttached()) {
        player->PlayEffect(EPlayerEffect::COLLECT_ITEM);
        DetachFromPlayer(true, false);
    }
    if (m_ParticlesOnPass != ParticleList::ParticleSystems::NONE) {
        if (m_PassParticles)
            ParticleHelper::StopParticleSystem(m_PassParticles, true);
        Transform& body = player->MovableRoot()->transform();
        m_PassParticles =
            ParticleHelper::PlayParticleSystem(m_ParticlesOnPass, body.Position(), {0, 0, -1}, m_ParticleDuration, true, body, true);
    }
    AttachToPlayer(player, true);
}

void ReplacebleStickyItem::OnCreate()
{
    StickyItem::OnCreate();
    m_Replacer = object->Get<ThemeReplacerGameObject>();
    if (!m_Replacer)
        D::CoreError("A ReplacebleStickyItem needs a ThemeReplacerGameObject", this);
}

void ReplacebleStickyItem::AttachToPlayer(Ref<ServerPlayer> player, bool resetTimer)
{
    if (m_Replacer)
        m_Replacer->Replace();
    RefreshAttachersList();
    StickyItem::AttachToPlayer(player, resetTimer);
}

// Picked up

void PickupItem::OnCreate() { Inject(sceneContext, *object); }

void PickupItem::OnTriggerEnter(Collider& other)
{
    const Ref<ServerPlayer> player = other.object->InParents<ServerPlayer>();
    if (!player || player->HasAnyItem() || object->IsDestroyed())
        return;
    if (m_SoundToPlayOnPickup != AudioList::Sounds::NONE)
        AudioHelper::PlayAudio(m_SoundToPlayOnPickup);
    Instantiate(ItemFactory::Instance()->GetItemPrefab(m_ItemType), sceneContext->transform())
        ->Get<AttachableItem>()
        ->AttachToPlayer(player, true);
    Destroy(*object);
}

// The list

Ref<SceneObject> ItemPrefabList::GetItemPrefab(ItemType itemId) const
{
    const auto found = std::find_if(m_ItemPrefabs.begin(), m_ItemPrefabs.end(), [=](const ItemPrefab& item) { return item.id == itemId; });
    return found == m_ItemPrefabs.end() ? nullptr : found->prefab;
}

ItemInfo ItemInfoList::GetItemInfo(ItemType itemType) const
{
    const auto found =
        std::find_if(m_ItemInfos.begin(), m_ItemInfos.end(), [=](const ItemInfo& item) { return item.ItemType == itemType; });
    return found == m_ItemInfos.end() ? ItemInfo() : *found;
}

void ItemFactory::OnCreate()
{
    if (s_Instance && s_Instance != this) {
        Log::Write(LogKind::Warning, "Manager already exists... Deleting...", this);
        Destroy(*object);
        return;
    }
    s_Instance = this;
}
