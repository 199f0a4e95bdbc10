#pragma once
#include "game/audio/AudioList.h"
#include "game/characters/AvatarItemAttacher.h"
#include "game/framework/level/SceneContext.h"
#include "game/fx/ParticleHelper.h"
#include "ItemType.h"

class ServerPlayer;
class ThemeReplacerGameObject;

// Something that a player carries: it hangs on a bone, may change what points are worth, and may fall off by itself.
class AttachableItem : public BRGameObject, public ISceneContextInjector {
public:
    enum class AttachableType { PlayerTrigger, NonPlayerCollider, NoCollision }; // how it touches others while it lies about
    enum class AttachPosition { VisualRoot /* each part's own bone */, Spine, Head, LeftHand, RightHand, LeftFoot, RightFoot };

    ItemType itemType = ItemType::Undefined;
    bool IsAttached() const { return m_ServerPlayer != nullptr; }

    virtual void SetType(AttachableType type) { m_AttachableMode = type; }
    virtual void SetAttachPosition(AttachPosition position) { m_AttachPosition = position; }
    virtual void AttachToPlayer(Ref<ServerPlayer> player, bool resetTimer);
    virtual void DetachFromPlayer(bool removeFromPlayerObject = true, bool destroySelf = true);
    virtual void TimerExpired() { DetachFromPlayer(); }
    virtual bool ShouldCountdown() const { return true; }
    virtual void SubscribeToEvents() {} // when it is switched on, and whenever somebody gets it
    virtual void UnsubscribeFromEvents() {}
    void RefreshAttachersList(); // after its parts have changed; what is held keeps its own

    void OnCreate() override;
    void OnEnable() override { SubscribeToEvents(); }
    void OnDisable() override { UnsubscribeFromEvents(); }
    void OnFrame() override;
    void OnDestroy() override;

protected:
    Ref<ServerPlayer> m_ServerPlayer; // who has it

private:
    void AttachPart(AvatarItemAttacher& part);

    float m_DurationOfEffect = 0;                                      // seconds; 0: until it is taken
    Shared<AvatarItemAttacher::AttacherConfig> m_OverrideAttachConfig; // in place of its parts' own
    AttachableType m_AttachableMode = AttachableType::PlayerTrigger;
    AttachPosition m_AttachPosition = AttachPosition::VisualRoot;

    std::vector<Ref<AvatarItemAttacher>> m_AttachersList;
    Vector3 m_OwnSize{1}; // as it was made: whoever carries it may be larger
    float m_Timer = 0;

    CLASS(AttachableItem, BRGameObject, itemType, m_DurationOfEffect, m_OverrideAttachConfig, m_AttachableMode, m_AttachPosition)
};

// Goes over to whoever touches the one who has it.
class StickyItem : public AttachableItem {
public:
    void SetType(AttachableType type) override;
    void AttachToPlayer(Ref<ServerPlayer> player, bool resetTimer) override;

    void OnTriggerEnter(Collider& other) override;

private:
    float m_HandOffMinDuration = 1; // seconds that everybody may keep it
    std::string m_LayerToLookFor = "GamePlayer";
    ParticleList::ParticleSystems m_ParticlesOnPass = ParticleList::ParticleSystems::NONE;
    AudioList::Sounds m_AttachSound = AudioList::Sounds::NONE;
    float m_ParticleDuration = -1; // seconds; −1: the effect's own

    double m_KeptUntil = 0; // game time
    Ref<RididiParticleSystem> m_PassParticles;

    CLASS(StickyItem, AttachableItem, m_HandOffMinDuration, m_LayerToLookFor, m_ParticlesOnPass, m_AttachSound, m_ParticleDuration)
};

// Looks as the theme wants it from the moment somebody has it. Its theme replacer says how.
class ReplacebleStickyItem : public StickyItem {
public:
    void AttachToPlayer(Ref<ServerPlayer> player, bool resetTimer) override;

    void OnCreate() override;

private:
    Ref<ThemeReplacerGameObject> m_Replacer;

    CLASS(ReplacebleStickyItem, StickyItem)
};

// Lies about and gives an item to whoever runs into it with empty hands.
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

struct ItemInfo { // how screens show it
    ::ItemType ItemType = ::ItemType::StickyScoreAddition;
    std::string DisplayName, Description;
    int32_t Price = 0;
    Ref<Sprite> ServerSprite, ClientSprite;
    RECORD(ItemType, DisplayName, Description, Price, ServerSprite, ClientSprite)
};

class ItemInfoList : public Asset {
public:
    ItemInfo GetItemInfo(ItemType itemType) const; // an empty one for what is not listed

private:
    std::vector<ItemInfo> m_ItemInfos;

    CLASS(ItemInfoList, Asset, m_ItemInfos)
};

// The items of a level: their templates, and how they are shown.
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
