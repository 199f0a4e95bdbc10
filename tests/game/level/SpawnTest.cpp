#include "game/framework/level/GameStateBase.h"
#include "game/level/spawns/GeneratedSpawns.h"
#include "game/level/spawns/ObjectSpawnerController.h"
#include "game/level/spawns/TeamSpawns.h"
#include "tests/game/Fixture.h"
#include "WrittenTest.h"

namespace {
template<class Spawner>
Ref<Spawner> MakeSpawner(const std::function<void(SceneObject&)>& fill = {})
{
    SceneObject& holder = SceneObject::MakeSilent("Spawns");
    const Ref<Spawner> spawner = holder.Add<Spawner>();
    if (fill)
        fill(holder);
    Wake(holder);
    return spawner;
}
void AddPoints(SceneObject& holder, int count)
{
    for (int i = 0; i < count; ++i)
        SceneObject::MakeSilent(std::to_string(i), &holder).transform().SetLocalPosition({i * 2.f, 0, 0});
}
}

using SpawnTest = GameTest;

TEST_F(SpawnTest, ALineHasAPlaceForEachItem)
{
    const auto line = MakeSpawner<SpawnInLine>();
    const auto places = [&](int items) {
        line->Init(items);
        std::vector<float> xs;
        for (int i = 0; i < items; ++i)
            xs.push_back(line->GetNextSpawnPoint()->Position().x);
        return xs;
    };
    EXPECT_EQ(places(4), (std::vector{1.25f, 3.75f, 6.25f, 8.75f}));

    FindField(*line, "m_UseDynamicLenght").SetNumber(1);
    FindField(*line, "m_LineLengthRange").As<Vector2>() = {4, 10};
    FindField(*line, "m_ItemsRange").As<Vector2>() = {1, 4};
    EXPECT_EQ(places(4), (std::vector{-3.75f, -1.25f, 1.25f, 3.75f})) << "centred";
    EXPECT_EQ(places(1), std::vector{0.f});
}

TEST_F(SpawnTest, PlacesWhereSomethingStandsAreLeftOut)
{
    const auto spawner = MakeSpawner<SpawnToFreeChildPoint>([](SceneObject& holder) { AddPoints(holder, 3); });
    FindField(*spawner, "m_FreeSpawnPointLayerMask").As<LayerMask>() = LayerMask::Of({"Default"});
    const auto stand = [](float x, const char* tag) {
        const Ref<SceneObject> box = New<SceneObject>("Box");
        box->tag = tag;
        box->transform().SetPosition({x, 0, 0});
        box->Add<BoxCollider>();
    };
    stand(0, "Ball");
    stand(2, "Player");
    EXPECT_EQ(spawner->GetNextSpawnPoint()->object->name, "2");
    EXPECT_EQ(spawner->GetNextSpawnPoint()->object->name, "2");
    EXPECT_TRUE(Logged("Spawn point is not free: Box"));

    FindField(*spawner, "m_FreeSpawnPointTag").As<std::string>() = "Player";
    EXPECT_EQ(spawner->GetNextSpawnPoint()->object->name, "0") << "balls do not count";
    stand(0, "Player");
    stand(4, "Player");
    EXPECT_FALSE(spawner->GetNextSpawnPoint());
    EXPECT_TRUE(spawner->GetNextSpawnPointGuaranteed());
}

TEST_F(SpawnTest, ASeatIsTakenUntilItIsGivenBack)
{
    const auto seats = MakeSpawner<SpawnToChildPointWithOccupiedPositions>([](SceneObject& holder) { AddPoints(holder, 3); });
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(seats->GetNextSpawnPointIndex(true), i);
    EXPECT_THROW(seats->GetNextSpawnPoint(), Error);
    seats->FreeSpawnPoint(1);
    EXPECT_EQ(seats->GetNextSpawnPoint()->object->name, "1");

    seats->Reset();
    seats->OccupeSpawnPoint({0, 9, 0}, 1, true);
    EXPECT_EQ(seats->GetNextSpawnPointIndex(true), 1);
}

// Teams

TEST_F(SpawnTest, TeamsHaveTheirHalvesOfALine)
{
    const auto line = MakeSpawner<SpawnTeamInLine>();
    const auto places = [&](int team) {
        std::vector<float> xs;
        for (int i = 0; i < 3; ++i)
            xs.push_back(line->GetNextSpawnPoint(team)->Position().x);
        return xs;
    };
    line->Init(4);
    EXPECT_EQ(places(0), (std::vector{1.25f, 3.75f, 1.25f}));
    EXPECT_EQ(places(1), (std::vector{6.25f, 8.75f, 6.25f}));
    line->InvertPositions = true;
    line->Init(3);
    EXPECT_EQ(places(1), std::vector(3, 10 / 6.f)) << "one place in each half";
}

TEST_F(SpawnTest, TeamsStandOnTheirOwnPoints)
{
    const auto spawner = MakeSpawner<SpawnTeamsFree>([](SceneObject& holder) {
        AddPoints(holder, 4);
        const auto points = holder.transform().Children();
        FindField(*holder.Get<SpawnTeamsFree>(), "m_SpawnPointsTeamOne").As<std::vector<Ref<Transform>>>() = {points[0], points[1]};
        FindField(*holder.Get<SpawnTeamsFree>(), "m_SpawnPointsTeamTwo").As<std::vector<Ref<Transform>>>() = {points[2]};
    });
    const auto next = [&](int team) { return spawner->GetNextSpawnPoint(team)->object->name; };
    EXPECT_EQ(next(0) + next(0) + next(0) + next(1) + next(1), "01022");

    FindField(*spawner, "m_FreeSpawnPointLayerMask").As<LayerMask>() = LayerMask::Of({"Default"});
    const Ref<SceneObject> wall = New<SceneObject>("Wall");
    wall->Add<BoxCollider>()->size = {20, 1, 1};
    EXPECT_EQ(next(0), "0") << "the one before its turn: all are taken";
    EXPECT_TRUE(Logged("No free spawn point!"));

    const auto nowhere = MakeSpawner<SpawnTeams>();
    EXPECT_FALSE(nowhere->GetNextSpawnPoint(0));
    EXPECT_THROW(nowhere->GetNextSpawnPoint(), Error);
}

// Places that are worked out

TEST_F(SpawnTest, ACircleIsWalkedAround)
{
    const auto circle = MakeSpawner<SpawnInCircle>();
    circle->Init(0);
    EXPECT_TRUE(IsFinite(circle->GetNextSpawnPoint()->Position()));
    circle->Init(4);
    for (const Vector3& place : {Vector3(0, 0, 5), Vector3(5, 0, 0), Vector3(0, 0, -5), Vector3(-5, 0, 0), Vector3(0, 0, 5)}) {
        const Ref<Transform> point = circle->GetNextSpawnPoint();
        EXPECT_LT(glm::distance(point->Position(), place), .001f);
        EXPECT_LT(glm::distance(point->Forward(), -place / 5), .001f) << "inwards";
    }
}

TEST_F(SpawnTest, BoxesAndRingsAreFilledWithinTheirBounds)
{
    const auto grid = MakeSpawner<SpawnOnGrid>();
    FindField(*grid, "m_BoxExtent").As<Vector3>() = {10, 0, 10};
    FindField(*grid, "m_GridSize").As<Vector3>() = {2, 0, 2};
    const auto ring = MakeSpawner<SpawnRandomPosInsideRadius>();
    FindField(*ring, "m_MinSpawnRadius").SetNumber(-3);
    ring->SetRadius(5);
    std::set<float> columns;
    for (int i = 0; i < 200; ++i) {
        columns.insert(grid->GetNextSpawnPoint()->Position().x);
        const float away = glm::length(ring->GetNextSpawnPoint()->Position());
        EXPECT_GE(away, 2.99f);
        EXPECT_LE(away, 5.01f);
    }
    EXPECT_EQ(columns, (std::set<float>{-4, -2, 0, 2, 4}));
    EXPECT_FALSE(MakeSpawner<SpawnRandomPosInsideBoxes>()->GetNextSpawnPoint());
}

TEST_F(SpawnTest, ACellIsTakenUntilWhatStandsThereIsGone)
{
    const auto grid = MakeSpawner<ManualGridSpawnManager>();
    for (const char* size : {"m_HorizontalSize", "m_VerticalSize"})
        FindField(*grid, size).SetNumber(2);
    FindField(*grid, "m_BoxExtent").As<Vector3>() = {4, 4, 0};
    std::set<std::pair<float, float>> cells;
    Vector3 third;
    for (int item = 1; item <= 4; ++item) {
        const Vector3 place = grid->GetNextSpawnPoint(item)->Position();
        cells.emplace(place.x, place.y);
        if (item == 3)
            third = place;
    }
    EXPECT_EQ(cells.size(), 4u);
    EXPECT_FALSE(grid->GetNextSpawnPoint(5));
    grid->ReleasePosition(3);
    EXPECT_EQ(grid->GetNextSpawnPoint(5)->Position(), third);
}

// Things

namespace {
struct SpawnThingsTest : GameTest {
    Ref<SceneObject> level, ball = MakeTemplate("Ball"), barrel = MakeTemplate("Barrel");
    Ref<ObjectSpawnerController> controller;
    std::string told; // + for each that came, - for each that went
    const Callback<void(const ObjectSpawnerController::ObjectSpawnedEvent&)> came = [this](const auto& event) {
        told += "+" + event.GameObject->name.substr(0, 6);
    };
    const Callback<void(const ObjectSpawnerController::ObjectRemovedEvent&)> went = [this](const auto& event) {
        told += "-" + event.GameObject->name.substr(0, 6);
    };

    SpawnThingsTest()
    {
        BREvents::AddListener(came);
        BREvents::AddListener(went);
    }
    ~SpawnThingsTest() override
    {
        BREvents::RemoveListener(came);
        BREvents::RemoveListener(went);
    }
    static Ref<SceneObject> MakeTemplate(const char* name) { return SceneObject::MakeSilent(name); }
    SpawnInfo Rule(const char* name, int atStart)
    {
        SpawnInfo rule;
        rule.name = name;
        rule.m_ObjectsToSpawn = {ball};
        rule.m_SpawnAtRoundStart = atStart > 0;
        rule.m_SpawnAtRoundStartCount = atStart;
        return rule;
    }
    void Begin(std::vector<SpawnInfo> rules, bool usePool)
    {
        SceneObject& top = SceneObject::MakeSilent("Level");
        SceneObject& places = SceneObject::MakeSilent("Places", &top);
        const Ref<SpawnManager> spawns = places.Add<SpawnToFreeChildPoint>();
        AddPoints(places, 3);
        for (SpawnInfo& rule : rules)
            rule.m_SpawnManagers = {spawns};
        controller = SceneObject::MakeSilent("Things", &top).Add<ObjectSpawnerController>();
        FindField(*controller, "m_UsePool").SetNumber(usePool);
        controller->GetAllSpawnInfos() = std::move(rules);
        Wake(top);
        Run();
        BREvents::Raise(SceneLoader::StartGameEvent());
        told.clear();
    }
    std::string Told() { return std::exchange(told, {}); }
};
}

TEST_F(SpawnThingsTest, AppearWithTheirRoundAndAtIntervals)
{
    SpawnInfo always = Rule("always", 1), later = Rule("later", 1);
    always.m_SpawnAtInterval = true;
    always.m_SpawnAtIntervalCount = 1;
    always.m_InitialInterval = always.m_MinInterval = always.m_MaxInterval = 2;
    always.m_MaxActiveObjectsCount = 2;
    later.m_RoundNumbers = {2};
    later.m_RepeatAfterHighestRound = true;
    EXPECT_FALSE(later.IsActive(1, EGameMode::NORMAL));
    EXPECT_TRUE(later.IsActive(7, EGameMode::NORMAL));
    Begin({always, later}, false);

    RunSeconds(5);
    EXPECT_EQ(Told(), "") << "before the round's introduction is over nothing follows";
    BREvents::Raise(GameplayEndIntroToRoundEvent());
    RunSeconds(1.9);
    EXPECT_EQ(Told(), "");
    RunSeconds(.2);
    EXPECT_EQ(Told(), "+Ball");
    RunSeconds(10);
    EXPECT_EQ(Told(), "") << "there are two";
    BREvents::Raise(GameplayRoundResetEvent());
    EXPECT_EQ(Told(), "-Ball-Ball+Ball");
}

TEST_F(SpawnThingsTest, AppearInTurnWhenOthersAskForThem)
{
    SpawnInfo rule = Rule("BallSpawner", 0);
    rule.m_SpawnConfig.resize(1);
    rule.m_ObjectsToSpawn.clear();
    Begin({rule}, true);
    SpawnConfig& config = controller->GetAllSpawnInfos()[0].m_SpawnConfig[0];
    config.m_SpawnManagers = {Find<SpawnManager>()};
    config.m_ObjectsToSpawn = {ball, barrel};
    config.m_Pattern = {1, 0};
    for (int i = 0; i < 3; ++i)
        BREvents::Raise(ObjectSpawnerController::SpawnObjectEvent{.SpawnerID = "BallSpawner"});
    BREvents::Raise(ObjectSpawnerController::SpawnObjectEvent{.SpawnerID = "Nobody"});
    EXPECT_EQ(Told(), "+Barrel+Ball_0+Barrel");
}

TEST_F(SpawnThingsTest, APooledOneThatIsOutAgainIsNobodyElses)
{
    Begin({Rule("a", 1)}, true);
    const Ref<BRPoolObject> first = Find<BRPoolObject>();
    first->ReturnOrDestroy();
    const Ref<BRPoolManager> pools = Find<BRPoolManager>();
    pools->RentObject(ball, -1);
    pools->RentObject(ball, -1);
    ASSERT_EQ(pools->RentObject(ball, -1), first->object) << "whoever has it now, keeps it";
    controller->SetEnabled(false);
    EXPECT_EQ(Told(), "");
    EXPECT_TRUE(first->object->IsActive());
}

TEST_F(SpawnTest, APooledThingIsNotFetchedByTheClockOfWhoeverHadItBefore)
{
    const Ref<BRPoolManager> pools = New<SceneObject>("Pools")->Add<BRPoolManager>();
    const Ref<SceneObject> ball = SceneObject::MakeSilent("Ball");
    pools->CreatePoolFromPrefab(ball, 1);
    const Ref<SceneObject> first = pools->RentObject(ball, .5f);
    pools->object->InChildren<BRObjectPool>(true)->ReturnAll();
    ASSERT_EQ(pools->RentObject(ball, 5), first);
    RunSeconds(1);
    EXPECT_TRUE(first->IsActive());
}

TEST_F(SpawnTest, AFullPoolTakesBackTheOldestThatIsStillThere)
{
    const Ref<BRObjectPool> pool = New<SceneObject>("Pool")->Add<BRObjectPool>();
    pool->m_MaxInstanceAmount = 3;
    pool->m_ReturnWhenFull = true;
    pool->SetObjectPrefab(SceneObject::MakeSilent("Ball"));
    const Ref<SceneObject> oldest = pool->RentObject(), second = pool->RentObject();
    pool->RentObject();
    Destroy(oldest);
    Run();
    EXPECT_EQ(pool->RentObject(), second);
}

using SpawnWrittenTest = WrittenTest;

TEST_F(SpawnWrittenTest, ThingsComeFromTheLevelsOwnPoolWhicheverStandsFirst)
{
    Read(R"(/Ball: { active: no }
/Places: { SpawnToFreeChildPoint: , /1: {} }
/Things: { ObjectSpawnerController: { m_UsePool: yes, m_PoolManager: /Pool, m_SpawnInfos: [{ m_SpawnManagers: [/Places], m_ObjectsToSpawn: [/Ball], m_SpawnAtRoundStart: yes, m_SpawnAtRoundStartCount: 5 }] } }
/Pool: { BRPoolManager: { m_ObjectPools: [/Pool/Balls] }, /Balls: { BRObjectPool: { m_ObjectPrefab: /Ball, m_MaxInstanceAmount: 2 } } })");
    Run();
    BREvents::Raise(SceneLoader::StartGameEvent());
    EXPECT_EQ(Find<BRObjectPool>()->RentedObjects().size(), 2u);

    const auto pools = Find<BRPoolManager>();
    const Ref<SceneObject> ball = Find<BRObjectPool>()->GetObjectPrefab();
    pools->RecreatePoolFromPrefab(ball, 1);
    const Ref<SceneObject> made = pools->RentObject(ball, -1);
    Run();
    EXPECT_TRUE(made) << "the old pool takes nothing along";
}
