#pragma once
#include "game/audio/AudioList.h"
#include "game/characters/AvatarItemAttacher.h"
#include "game/framework/level/SceneContext.h"
#include "game/fx/ParticleHelper.h"
#include "ItemType.h"

class ServerPlayer;
class ThemeReplacerGameObject;

// An item that a player carries. It is attached to a bone, can change how much a score is worth, and can fall off after a while.
class AttachableItem : public BRGameObject, public ISceneContextInjector {
public:
    enum class AttachableType { PlayerTrigger, NonPlayerCollider, NoCollision }; // what can touch the item
    enum class AttachPosition { VisualRoot /* each part's own bone */, Spine, Head, LeftHand, RightHand, LeftFoot, RightFoot };

    ItemType itemType = ItemType::Undefined;
    bool IsAttached() const { return m_ServerPlayer != nullptr; }

    virtual void SetType(AttachableType type) { m_AttachableMode = type; }
    virtual void SetAttachPosition(AttachPosition position) { m_AttachPosition = position; }
    virtual void AttachToPlayer(Ref<ServerPlayer> player, bool resetTimer);
    virtual void DetachFromPlayer(bool removeFromPlayerObject = true, bool destroySelf = true);
    virtual void TimerExpired() { DetachFromPlayer(); }
    virtual bool ShouldCountdown() const { return true; }
    virtual void SubscribeToEvents() {} // called when the item is enabled and whenever a player gets it
    virtual void UnsubscribeFromEvents() {}
    void RefreshAttachersList(); // call after the item's parts have changed; no effect while a player carries it

    void OnCreate() override;
    void OnEnable() override { SubscribeToEvents(); }
    void OnDisable() override { UnsubscribeFromEvents(); }
    void OnFrame() override;
    void OnDestroy() override;

protected:
    Ref<ServerPlayer> m_ServerPlayer; // the player who carries it

private:
    void AttachPart(AvatarItemAttacher& part);

    float m_DurationOfEffect = 0;                                      // seconds; 0: until it is taken away
    Shared<AvatarItemAttacher::AttacherConfig> m_OverrideAttachConfig; // replaces the configs of the item's parts
    AttachableType m_AttachableMode = AttachableType::PlayerTrigger;
    AttachPosition m_AttachPosition = AttachPosition::VisualRoot;

    std::vector<Ref<AvatarItemAttacher>> m_AttachersList;
    Vector3 m_OwnSize{1}; // original local scale: the item grows with the player who carries it
    float m_Timer = 0;

    CLASS(AttachableItem, BRGameObject, itemType, m_DurationOfEffect, m_OverrideAttachConfig, m_AttachableMode, m_AttachPosition)
};

// An item that passes to any player who touches its carrier.
class StickyItem : public AttachableItem {
public:
    void SetType(AttachableType type) override;
    void AttachToPlayer(Ref<ServerPlayer> player, bool resetTimer) override;

    void OnTriggerEnter(Collider& other) override;

private:
    float m_HandOffMinDuration = 1; // seconds that each player keeps it at least
    std::string m_LayerToLookFor = "GamePlayer";
    ParticleList::ParticleSystems m_ParticlesOnPass = ParticleList::ParticleSystems::NONE;
    AudioList::Sounds m_AttachSound = AudioList::Sounds::NONE;
    float m_ParticleDuration = -1; // seconds; −1: the effect's own duration

    double m_KeptUntil = 0; // game time
    Ref<RididiParticleSystem> m_PassParticles;

    CLASS(StickyItem, AttachableItem, m_HandOffMinDuration, m_LayerToLookFor, m_ParticlesOnPass, m_AttachSound, m_ParticleDuration)
};

// Takes on the current theme's appearance when a player gets it. The `ThemeReplacerGameObject` on its object defines the variants.
class ReplacebleStickyItem : public StickyItem {
public:
    void AttachToPlayer(Ref<ServerPlayer> player, bool resetTimer) override;

    void OnCreate() override;

private:
    Ref<ThemeReplacerGameObject> m_Replacer;

    CLASS(ReplacebleStickyItem, StickyItem)
};

// Lies in the level and gives an item to the first player who touches it and carries nothing.
class PickupItem : public BRGameObject, public ISceneContextInjector {
public:
    void OnCreate() override;
    void OnTriggerEnter(Collider& other) override;

private:
    ItemType m_ItemType = ItemType::Undefined;
    AudioList::Sounds m_SoundToPlayOnPickup = AudioList::Sounds::NONE;

    CLASS(PickupItem, BRGameObject, m_ItemType, m_SoundToPlayOnPickup)
};

class ItemPrefabList : public Asset {
public:
    Ref<SceneObject> GetItemPrefab(ItemType itemId) const;

private:
    struct ItemPrefab {
        ItemType id = ItemType::Undefined;
        Ref<SceneObject> prefab;
        RECORD(id, prefab)
    };
    std::vector<ItemPrefab> m_ItemPrefabs;

    CLASS(ItemPrefabList, Asset, m_ItemPrefabs)
};

struct ItemInfo { // how an item is shown on screens
    ::ItemType ItemType = ::ItemType::StickyScoreAddition;
    std::string DisplayName, Description;
    int32_t Price = 0;
    Ref<Sprite> ServerSprite, ClientSprite;
    RECORD(ItemType, DisplayName, Description, Price, ServerSprite, ClientSprite)
};

class ItemInfoList : public Asset {
public:
    ItemInfo GetItemInfo(ItemType itemType) const; // a default ItemInfo if the type is not listed

private:
    std::vector<ItemInfo> m_ItemInfos;

    CLASS(ItemInfoList, Asset, m_ItemInfos)
};

// The items of a level: their templates, and how they are shown on screens.
class ItemFactory : public BRGameObject {
public:
    static Ref<ItemFactory> Instance() { return s_Instance; }

    Ref<SceneObject> GetItemPrefab(ItemType itemType) const { return m_ItemPrefabs->GetItemPrefab(itemType); }
    ItemInfo GetItemInfo(ItemType itemType) const { return m_ItemInfos ? m_ItemInfos->GetItemInfo(itemType) : ItemInfo(); }

    void OnCreate() override;

private:
    static inline Ref<ItemFactory> s_Instance;

    Ref<ItemPrefabList> m_ItemPrefabs;
    Ref<ItemInfoList> m_ItemInfos;

    CLASS(ItemFactory, BRGameObject, m_ItemPrefabs, m_ItemInfos)
};
