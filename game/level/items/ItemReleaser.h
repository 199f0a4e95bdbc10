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
    virtual bool MayTake(const ServerPlayer& player) const { return player.CanScore() && !player.HasAnyItem(); }
    virtual void RespawnNextObject();              // what has been gone longest
    virtual bool CountsOn() const { return true; } // when one is back, also if nothing is missing: the next is back the sooner

    ItemType m_ItemType = ItemType::Undefined;
    std::vector<Ref<SceneObject>> m_VisibleObjectsStack, m_HidenObjectsStack; // the first is the next to be taken, or to be back

private:
    void AttachItemToPlayer(ServerPlayer& player);

    Ref<SceneObject> m_ItemPrefab; // none: the level's for that type
    AttachableItem::AttachableType m_AttachableMode = AttachableItem::AttachableType::PlayerTrigger;
    AttachableItem::AttachPosition m_AttachPosition = AttachableItem::AttachPosition::VisualRoot;
    AudioList::Sounds m_SoundToPlayOnRelease = AudioList::Sounds::NONE, m_SoundToPlayOnAppear = AudioList::Sounds::NONE;
    std::vector<Ref<SceneObject>> m_ObjectsBuffer; // what is seen of it
    float m_TimeToRespawn = 45;                    // seconds; below 0: what is gone is gone
    bool m_WaitForEmpty = true;                    // … counted from then on
    bool m_RespawnAll = false;                     // at once; else one after the other

    std::optional<double> m_RespawnCountTime; // game time since which it waits

    CLASS(ItemReleaser, BRGameObject, m_ItemType, m_ItemPrefab, m_AttachableMode, m_AttachPosition, m_SoundToPlayOnRelease,
          m_SoundToPlayOnAppear, m_ObjectsBuffer, m_TimeToRespawn, m_WaitForEmpty, m_RespawnAll)
};
