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

TEST_F(PlayerPointsTest, DestroyedItemIsRemovedFromPlayer)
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

TEST_F(PlayerPointsTest, DetachedItemFallsFromCarriedPosition)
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

TEST_F(PlayerPointsTest, ItemNamesAndPricesComeFromItemInfoList)
{
    const auto factory = ItemFactory::Instance();
    EXPECT_EQ(factory->GetItemInfo(ItemType::Star).DisplayName, "") << "without a list, there must be no name";
    Write("settings/test/Names", "ItemInfoList: { m_ItemInfos: [{ ItemType: Star, DisplayName: Gold star, Price: 3 }] }");
    FindField(*factory, "m_ItemInfos").As<Ref<ItemInfoList>>() = Resources::Load<ItemInfoList>("test/Names");
    EXPECT_EQ(factory->GetItemInfo(ItemType::Star).DisplayName, "Gold star");
    EXPECT_EQ(factory->GetItemInfo(ItemType::Star).Price, 3);
    EXPECT_EQ(factory->GetItemInfo(ItemType::StickyScorePerTime).Price, 0);

    Instantiate(Resources::Load<SceneObject>("test/Factory"));
    Run();
    EXPECT_EQ(FindAll<ItemFactory>(), std::vector{factory}) << "a second factory must remove itself";
}

TEST_F(PlayerPointsTest, CarriedItemsIncreaseScoredPoints)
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
    EXPECT_EQ(worth(-2), -2) << "items must not multiply lost points";
    RunSeconds(5.1);
    EXPECT_EQ(worth(1), 3) << "the double-score item must end after its duration";

    a.RemoveAllItems();
    EXPECT_FALSE(a.HasAnyItem());
    EXPECT_FALSE(Phone("a").IsOwningCoconut);
    Find<GameStateBase>()->ChangeState(GameStateBase::EGenericGameStates::INTRO_TO_GAME);
    EXPECT_FALSE(a.Score({}, a.object, 3));
}

TEST_F(PlayerPointsTest, PassedItemKeepsItsSizeAndPosition)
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

TEST_F(PlayerPointsTest, BonusModeDoublesPointsTemporarily)
{
    New<SceneObject>("Effects")->Add<ParticleManager>();
    Enter();
    TestPlayer& a = Player("a");
    const auto startBonus = [] {
        OnActivateBonusMode event;
        event.PlayerGuid = "a";
        BREvents::Raise(event);
    };
    startBonus();
    EXPECT_TRUE(Phone("a").IsInBongoTime);
    EXPECT_FALSE(Player("b").IsInBonusPeriod());
    a.Score({}, a.object, 3);
    EXPECT_EQ(Points("a"), 6);
    RunSeconds(4);
    startBonus();
    RunSeconds(4);
    EXPECT_TRUE(a.IsInBonusPeriod()) << "a second bonus must restart the duration";
    RunSeconds(1.1);
    EXPECT_FALSE(a.IsInBonusPeriod());
    EXPECT_FALSE(Phone("a").IsInBongoTime);

    startBonus();
    a.ChangeState(ServerPlayer::EState::RESULT);
    EXPECT_FALSE(a.IsInBonusPeriod());
    EXPECT_FALSE(Phone("a").IsInBongoTime);
    startBonus();
    EXPECT_FALSE(Phone("a").IsInBongoTime) << "no bonus may start after the end of the round";
}

TEST_F(PlayerPointsTest, StickyItemMovesToPlayerWhoTouchesIt)
{
    Enter();
    TestPlayer &a = Player("a"), &b = Player("b");
    const auto coconut = Give(a, "Coconut");
    Collider& hand = *b.PlayerTrigger;
    hand.object->layer = Layer("GamePlayer");
    coconut->OnTriggerEnter(hand);
    EXPECT_TRUE(a.HasAnyItem()) << "a new owner must be protected for a second";
    RunSeconds(1.1);
    coconut->OnTriggerEnter(hand);
    EXPECT_FALSE(a.HasAnyItem());
    EXPECT_TRUE(b.HasTypeOfItem(ItemType::StickyScoreAddition));
    EXPECT_FALSE(Phone("a").IsOwningCoconut);
    EXPECT_TRUE(Phone("b").IsOwningCoconut);
    EXPECT_EQ(coconut->object->InChildren<AvatarItemAttacher>(), Ref<AvatarItemAttacher>())
        << "the item's visible part must be attached to the avatar";
    EXPECT_EQ(b.object->AllInChildren<AvatarItemAttacher>().size(), 1u);

    a.playerData->AddItem(ItemType::StickyDoubleScoreType2);
    a.ApplyCurrentItems(true);
    EXPECT_EQ(a.ScoreMultiplier(), 3);
    EXPECT_TRUE(a.playerData->OwnItems().empty());
}
