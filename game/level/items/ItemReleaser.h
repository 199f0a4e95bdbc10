#pragma once
#include "game/framework/players/ServerPlayer.h"
#include "Items.h"

// A pile of items. A player who touches it and carries nothing takes one. The pile refills after a while.
class ItemReleaser : public BRGameObject {
public:
    void OnCreate() override;
    void OnEnable() override;
    void OnFrame() override;
    void OnTriggerEnter(Collider& other) override;

protected:
    virtual bool MayTake(const ServerPlayer& player) const { return player.CanScore() && !player.HasAnyItem(); }
    virtual void RespawnNextObject(); // brings back the object that was taken first
    // True: the timer restarts after each respawn, even if nothing is missing. The next object that is taken then returns sooner.
    virtual bool RestartsTimer() const { return true; }

    ItemType m_ItemType = ItemType::Undefined;
    std::vector<Ref<SceneObject>> m_VisibleObjectsStack, m_HidenObjectsStack; // the first is the next to be taken or to return

private:
    void AttachItemToPlayer(ServerPlayer& player);

    Ref<SceneObject> m_ItemPrefab; // null: the level's template for m_ItemType
    AttachableItem::AttachableType m_AttachableMode = AttachableItem::AttachableType::PlayerTrigger;
    AttachableItem::AttachPosition m_AttachPosition = AttachableItem::AttachPosition::VisualRoot;
    AudioList::Sounds m_SoundToPlayOnRelease = AudioList::Sounds::NONE, m_SoundToPlayOnAppear = AudioList::Sounds::NONE;
    std::vector<Ref<SceneObject>> m_ObjectsBuffer; // the visible objects of the pile
    float m_TimeToRespawn = 45;                    // seconds; below 0: taken objects never return
    bool m_WaitForEmpty = true;                    // start the timer only when the pile is empty
    bool m_RespawnAll = false;                     // all at once; false: one after the other

    std::optional<double> m_RespawnCountTime; // game time at which the timer started

    CLASS(ItemReleaser, BRGameObject, m_ItemType, m_ItemPrefab, m_AttachableMode, m_AttachPosition, m_SoundToPlayOnRelease,
          m_SoundToPlayOnAppear, m_ObjectsBuffer, m_TimeToRespawn, m_WaitForEmpty, m_RespawnAll)
};
