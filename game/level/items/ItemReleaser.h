#pragma once
#include "game/framework/players/ServerPlayer.h"
#include "Items.h"

// A heap of things: whoever touches it with empty hands takes one along. After a while there are new ones.
class ItemReleaser : public BRGameObject {
public:
    void OnCreate() override;
    void OnEnable() override;
    void OnFrame() override;
    void OnTriggerEnter(Collider& other) override;

protected:
    virtual bool MayTake(const ServerPlayer& player) const { return !player.HasAnyItem(); }
    virtual size_t NextToRespawn() const { return 0; } // of those that are hidden, in the order of taking
    bool HasAny() const { return !m_VisibleObjectsStack.empty(); }

    std::vector<Ref<SceneObject>> m_HidenObjectsStack;

private:
    void AttachItemToPlayer(ServerPlayer& player);
    void RespawnNextObject();

    ItemType m_ItemType = ItemType::Undefined;
    Ref<SceneObject> m_ItemPrefab; // none: the level's for that type
    AttachableItem::AttachableType m_AttachableMode = AttachableItem::AttachableType::PlayerTrigger;
    AttachableItem::AttachPosition m_AttachPosition = AttachableItem::AttachPosition::VisualRoot;
    AudioList::Sounds m_SoundToPlayOnRelease = AudioList::Sounds::NONE, m_SoundToPlayOnAppear = AudioList::Sounds::NONE;
    std::vector<Ref<SceneObject>> m_ObjectsBuffer; // what is seen of it
    float m_TimeToRespawn = 45;                    // seconds; below 0: what is gone is gone
    bool m_WaitForEmpty = true;                    // … counted from then on
    bool m_RespawnAll = false;                     // at once; else one after the other

    std::vector<Ref<SceneObject>> m_VisibleObjectsStack;
    std::optional<double> m_RespawnCountTime; // game time since which it waits

    CLASS(ItemReleaser, BRGameObject, m_ItemType, m_ItemPrefab, m_AttachableMode, m_AttachPosition, m_SoundToPlayOnRelease,
          m_SoundToPlayOnAppear, m_ObjectsBuffer, m_TimeToRespawn, m_WaitForEmpty, m_RespawnAll)
};
