#include "ItemReleaser.h"
#include "engine/data/Resources.h"
#include "game/audio/AudioHelper.h"
#include "game/foundation/Extensions.h"

REGISTER(ItemReleaser)

void ItemReleaser::OnCreate()
{
    BRGameObject::OnCreate();
    m_VisibleObjectsStack = m_ObjectsBuffer;
}

void ItemReleaser::OnEnable() { AudioHelper::PlayAudio(HelperPlayConfig{.sound = m_SoundToPlayOnAppear}); }

void ItemReleaser::OnTriggerEnter(Collider& other)
{
    const Ref<ServerPlayer> player = other.object->InParents<ServerPlayer>();
    if (!player || !MayTake(*player) || m_VisibleObjectsStack.empty())
        return;
    const Ref<SceneObject> taken = PopFirst(m_VisibleObjectsStack);
    taken->SetActive(false);
    m_HidenObjectsStack.push_back(taken);
    AttachItemToPlayer(*player);
}

void ItemReleaser::AttachItemToPlayer(ServerPlayer& player)
{
    const Ref<SceneObject> prefab = m_ItemPrefab ? m_ItemPrefab : ItemFactory::Instance()->GetItemPrefab(m_ItemType);
    const auto item = Instantiate(prefab, transform())->Get<AttachableItem>();
    AudioHelper::PlayAudio(HelperPlayConfig{.sound = m_SoundToPlayOnRelease});
    if (!item)
        return D::CoreError("Item is missing AttachableItem component!");
    item->SetAttachPosition(m_AttachPosition);
    item->AttachToPlayer(&player, true);
    item->SetType(m_AttachableMode);
}

void ItemReleaser::OnFrame()
{
    if (m_TimeToRespawn < 0)
        return;
    const bool begins = m_WaitForEmpty ? m_VisibleObjectsStack.empty() : !m_HidenObjectsStack.empty();
    if (!m_RespawnCountTime && begins)
        m_RespawnCountTime = Time::game;
    if (!m_RespawnCountTime || Time::game - *m_RespawnCountTime <= m_TimeToRespawn)
        return;
    m_RespawnCountTime.reset();
    while (!m_HidenObjectsStack.empty()) {
        RespawnNextObject();
        if (!m_RespawnAll)
            break;
    }
    if (!m_RespawnAll && RestartsTimer())
        m_RespawnCountTime = Time::game;
}

void ItemReleaser::RespawnNextObject()
{
    m_VisibleObjectsStack.push_back(PopFirst(m_HidenObjectsStack));
    m_VisibleObjectsStack.back()->SetActive(true);
}
