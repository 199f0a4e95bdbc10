#include "game/characters/BasePuppetBehaviour.h"
#include "game/framework/level/GameplayEvents.h"
#include "game/fx/ParticleManager.h"
#include "game/level/items/Items.h"
#include "PlayersTest.h"

struct PlayerPointsTest : PlayersTest {
    PlayerPointsTest()
    {
        const char* part = "/Nut: { AvatarItemAttacher: }";
        Write("templates/test/Coconut", std::string("StickyItem: { itemType: StickyScoreAddition, m_AttachPosition: Head }\n") + part);
        Write("templates/test/Double", std::string("StickyItem: { itemType: StickyDoubleScoreType2, m_DurationOfEffect: 5 }\n") + part);
        Write("settings/test/Items",
              "ItemPrefabList: { m_ItemPrefabs: [{ id: StickyScoreAddition, prefab: test/Coconut }, { id: StickyDoubleScoreType2, "
              "prefab: test/Double }] }");
        Write("templates/test/Factory", "ItemFactory: { m_ItemPrefabs: test/Items }");
        Instantiate(Resources::Load<SceneObject>("test/Factory"))->SurviveScenes();
        Join("a"), Join("b");
    }
    int Points(const std::string& guid) { return scoring->GetPoints(guid); }
    Ref<AttachableItem> Give(TestPlayer& player, const char* name)
    {
        const auto item = Instantiate(Resources::Load<SceneObject>(std::string("test/") + name))->Get<AttachableItem>();
        item->AttachToPlayer(player, true);
        return item;
    }
};

TEST_F(PlayerPointsTest, WhoeverLosesSomethingToTheLevelHasEmptyHands)
{
    Enter();
    TestPlayer& a = Player("a");
    const auto parts = [&] { return a.object->AllInChildren<AvatarItemAttacher>(true).size(); };
    const size_t before = parts();
    const auto coconut = Give(a, "Coconut");
    EXPECT_GT(parts(), before);
    errors.clear();
    Destroy(coconut->object);
    Run(2);
    EXPECT_FALSE(a.HasAnyItem());
    EXPECT_FALSE(Phone("a").IsOwningCoconut);
    EXPECT_EQ(parts(), before);
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
}

TEST_F(PlayerPointsTest, SomeThingsFallFromWhereTheyWereCarried)
{
    Write("templates/test/Vase", "StickyItem: { itemType: StickyScorePhysicalDrop }\nRigidBody: { kinematic: yes, usesGravity: no }\n"
                                 "/Looks: { AvatarItemAttacher: { AttachConfig: { SkeletonBone: HEAD } } }");
    Enter();
    const auto vase = Give(Player("a"), "Vase");
    const Ref<Transform> looks = Player("a").object->InChildren<AvatarItemAttacher>()->transform();
    const Vector3 carried = looks->Position();
    vase->DetachFromPlayer(true, false);
    EXPECT_EQ(looks->object->Parent(), vase->object);
    EXPECT_LT(glm::distance(looks->Position(), carried), .001f);
    RunSeconds(.5);
    EXPECT_LT(looks->Position().y, carried.y - 1);
    EXPECT_FALSE(Player("a").HasAnyItem());
}

TEST_F(PlayerPointsTest, ThingsHaveNamesAndPricesWhereTheirFileSaysSo)
{
    const auto factory = ItemFactory::Instance();
    EXPECT_EQ(factory->GetItemInfo(ItemType::Star).DisplayName, "") << "there is no list";
    Write("settings/test/Names", "ItemInfoList: { m_ItemInfos: [{ ItemType: Star, DisplayName: Gold star, Price: 3 }] }");
    FindField(*factory, "m_ItemInfos").As<Ref<ItemInfoList>>() = Resources::Load<ItemInfoList>("test/Names");
    EXPECT_EQ(factory->GetItemInfo(ItemType::Star).DisplayName, "Gold star");
    EXPECT_EQ(factory->GetItemInfo(ItemType::StickyScorePerTime).Price, 0);

    Instantiate(Resources::Load<SceneObject>("test/Factory"));
    Run();
    EXPECT_EQ(FindAll<ItemFactory>(), std::vector{factory}) << "one is enough";
}

TEST_F(PlayerPointsTest, WhatAPlayerCarriesChangesWhatPointsAreWorth)
{
    Enter();
    TestPlayer& a = Player("a");
    const auto worth = [&](int points) {
        const int before = Points("a");
        EXPECT_TRUE(a.Score({}, a.object, points));
        return Points("a") - before;
    };
    EXPECT_EQ(worth(3), 3);
    const auto coconut = Give(a, "Coconut");
    EXPECT_TRUE(Phone("a").IsOwningCoconut);
    EXPECT_EQ(coconut->object->Parent(), a.object);
    EXPECT_EQ(worth(3), 5);
    Give(a, "Double");
    EXPECT_EQ(worth(1), 9);
    EXPECT_EQ(worth(-2), -2) << "losses stay as they are";
    RunSeconds(5.1);
    EXPECT_EQ(worth(1), 3) << "the second thing has fallen off";

    a.RemoveAllItems();
    EXPECT_FALSE(a.HasAnyItem());
    EXPECT_FALSE(Phone("a").IsOwningCoconut);
    Find<GameStateBase>()->ChangeState(GameStateBase::EGenericGameStates::INTRO_TO_GAME);
    EXPECT_FALSE(a.Score({}, a.object, 3));
}

TEST_F(PlayerPointsTest, WhatGoesRoundSitsOnEachHeadAlike)
{
    Write("templates/test/Large", "from: test/Player\nscale: 1.5");
    rules = "m_PlayerPrefab: test/Large, m_NPCPrefab: test/Computer, PlayerSpawnManager: /Places";
    Enter();
    EXPECT_NEAR(Player("a").Puppet->PuppetSetup()->PlayerCapsule->object->Get<Collider>()->WorldBounds().Size().y, 1.2f, .001f);
    const auto coconut = Give(Player("a"), "Coconut");
    const Ref<SceneObject> nut = Player("a").object->InChildren<AvatarItemAttacher>()->object;
    const Vector3 place = nut->transform().LocalPosition();
    for (const char* next : {"b", "a", "b"}) {
        coconut->DetachFromPlayer(true, false);
        EXPECT_NEAR(nut->transform().WorldScale().x, 1.5f, .001f);
        coconut->AttachToPlayer(Player(next), true);
        EXPECT_NEAR(nut->transform().WorldScale().x, 1.5f, .001f);
        EXPECT_EQ(nut->transform().LocalPosition(), place);
    }
}

TEST_F(PlayerPointsTest, ADrumDoublesPointsForAWhile)
{
    New<SceneObject>("Effects")->Add<ParticleManager>();
    Enter();
    TestPlayer& a = Player("a");
    const auto drum = [] {
        OnActivateBonusMode event;
        event.PlayerGuid = "a";
        BREvents::Raise(event);
    };
    drum();
    EXPECT_TRUE(Phone("a").IsInBongoTime);
    EXPECT_FALSE(Player("b").IsInBonusPeriod());
    a.Score({}, a.object, 3);
    EXPECT_EQ(Points("a"), 6);
    RunSeconds(4);
    drum();
    RunSeconds(4);
    EXPECT_TRUE(a.IsInBonusPeriod()) << "the second drum counts anew";
    RunSeconds(1.1);
    EXPECT_FALSE(a.IsInBonusPeriod());
    EXPECT_FALSE(Phone("a").IsInBongoTime);

    drum();
    a.ChangeState(ServerPlayer::EState::RESULT);
    EXPECT_FALSE(a.IsInBonusPeriod());
    EXPECT_FALSE(Phone("a").IsInBongoTime);
    drum();
    EXPECT_FALSE(Phone("a").IsInBongoTime) << "whoever falls onto a drum after the end";
}

TEST_F(PlayerPointsTest, AStickyThingGoesOverToWhoTouchesIt)
{
    Enter();
    TestPlayer &a = Player("a"), &b = Player("b");
    const auto coconut = Give(a, "Coconut");
    Collider& hand = *b.PlayerTrigger;
    hand.object->layer = Layer("GamePlayer");
    coconut->OnTriggerEnter(hand);
    EXPECT_TRUE(a.HasAnyItem()) << "everybody may keep it for a second";
    RunSeconds(1.1);
    coconut->OnTriggerEnter(hand);
    EXPECT_FALSE(a.HasAnyItem());
    EXPECT_TRUE(b.HasTypeOfItem(ItemType::StickyScoreAddition));
    EXPECT_FALSE(Phone("a").IsOwningCoconut);
    EXPECT_TRUE(Phone("b").IsOwningCoconut);
    EXPECT_EQ(coconut->object->InChildren<AvatarItemAttacher>(), Ref<AvatarItemAttacher>()) << "its part hangs on the ape";
    EXPECT_EQ(b.object->AllInChildren<AvatarItemAttacher>().size(), 1u);

    a.playerData->AddItem(ItemType::StickyDoubleScoreType2);
    a.ApplyCurrentItems(true);
    EXPECT_EQ(a.ScoreMultiplier(), 3);
    EXPECT_TRUE(a.playerData->OwnItems().empty());
}
