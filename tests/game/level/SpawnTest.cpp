#include "game/framework/level/GameStateBase.h"
#include "game/level/spawns/GeneratedSpawns.h"
#include "game/level/spawns/ObjectSpawnerController.h"
#include "game/level/spawns/TeamSpawns.h"
#include "tests/game/framework/PlayersTest.h"
#include "WrittenTest.h"

namespace {
template<class Spawner>
Ref<Spawner> MakeSpawner(const std::function<void(SceneObject&)>& fill = {})
{
    SceneObject& holder = SceneObject::MakeDormant("Spawns");
    const Ref<Spawner> spawner = holder.Add<Spawner>();
    if (fill)
        fill(holder);
    Wake(holder);
    return spawner;
}
void AddPoints(SceneObject& holder, int count)
{
    for (int i = 0; i < count; ++i)
        SceneObject::MakeDormant(std::to_string(i), &holder).transform().SetLocalPosition({i * 2.f, 0, 0});
}
}

using SpawnTest = GameTest;

TEST_F(SpawnTest, LineSpawnPointsAreEvenlySpaced)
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
    EXPECT_EQ(places(4), (std::vector{-3.75f, -1.25f, 1.25f, 3.75f})) << "the points must be centred";
    EXPECT_EQ(places(1), std::vector{0.f});
}

TEST_F(SpawnTest, OccupiedSpawnPointsAreSkipped)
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
    EXPECT_EQ(spawner->GetNextSpawnPoint()->object->name, "0") << "objects with another tag must not block a point";
    stand(0, "Player");
    stand(4, "Player");
    EXPECT_FALSE(spawner->GetNextSpawnPoint());
    EXPECT_TRUE(spawner->GetNextSpawnPointGuaranteed());
}

TEST_F(SpawnTest, SpawnPointStaysOccupiedUntilFreed)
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

TEST_F(SpawnTest, TeamsSpawnInTheirHalvesOfLine)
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
    EXPECT_EQ(places(1), std::vector(3, 10 / 6.f)) << "with three items, each half must have one point";
}

TEST_F(SpawnTest, TeamsSpawnOnTheirOwnPoints)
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
    EXPECT_EQ(next(0), "0") << "if all points are occupied, the previous one must be used again";
    EXPECT_TRUE(Logged("No free spawn point!"));

    const auto nowhere = MakeSpawner<SpawnTeams>();
    EXPECT_FALSE(nowhere->GetNextSpawnPoint(0));
    EXPECT_THROW(nowhere->GetNextSpawnPoint(), Error);
}

// Calculated positions

TEST_F(SpawnTest, CircleSpawnPointsGoAroundAndFaceInwards)
{
    const auto circle = MakeSpawner<SpawnInCircle>();
    circle->Init(0);
    EXPECT_TRUE(IsFinite(circle->GetNextSpawnPoint()->Position()));
    circle->Init(4);
    for (const Vector3& place : {Vector3(0, 0, 5), Vector3(5, 0, 0), Vector3(0, 0, -5), Vector3(-5, 0, 0), Vector3(0, 0, 5)}) {
        const Ref<Transform> point = circle->GetNextSpawnPoint();
        EXPECT_LT(glm::distance(point->Position(), place), .001f);
        EXPECT_LT(glm::distance(point->Forward(), -place / 5), .001f) << "the points must face inwards";
    }
}

TEST_F(SpawnTest, GridAndRingSpawnPointsStayWithinBounds)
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

TEST_F(SpawnTest, GridCellStaysOccupiedUntilReleased)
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

// Objects

namespace {
struct SpawnThingsTest : GameTest {
    Ref<SceneObject> level, ball = MakeTemplate("Ball"), barrel = MakeTemplate("Barrel");
    Ref<ObjectSpawnerController> controller;
    std::string told; // + for each object that appeared, - for each that was removed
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
    static Ref<SceneObject> MakeTemplate(const char* name) { return SceneObject::MakeDormant(name); }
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
        SceneObject& top = SceneObject::MakeDormant("Level");
        SceneObject& places = SceneObject::MakeDormant("Places", &top);
        const Ref<SpawnManager> spawns = places.Add<SpawnToFreeChildPoint>();
        AddPoints(places, 3);
        for (SpawnInfo& rule : rules)
            rule.m_SpawnManagers = {spawns};
        controller = SceneObject::MakeDormant("Things", &top).Add<ObjectSpawnerController>();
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

TEST_F(SpawnThingsTest, ObjectsSpawnAtRoundStartAndAtIntervals)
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
    EXPECT_EQ(Told(), "") << "intervals must not start before the end of the introduction";
    BREvents::Raise(GameplayEndIntroToRoundEvent());
    RunSeconds(1.9);
    EXPECT_EQ(Told(), "");
    RunSeconds(.2);
    EXPECT_EQ(Told(), "+Ball");
    RunSeconds(10);
    EXPECT_EQ(Told(), "") << "the limit of two active objects is reached";
    BREvents::Raise(GameplayRoundResetEvent());
    EXPECT_EQ(Told(), "-Ball-Ball+Ball");
}

TEST_F(SpawnThingsTest, SpawningStopsAtTotalLimitOrGameEnd)
{
    SpawnInfo few = Rule("few", 0), many = Rule("many", 0);
    for (SpawnInfo* rule : {&few, &many}) {
        rule->m_SpawnAtInterval = rule->m_StartAtGameStart = rule->m_StopAtEndOfGame = true;
        rule->m_SpawnAtIntervalCount = 1;
        rule->m_InitialInterval = rule->m_MinInterval = rule->m_MaxInterval = 1;
    }
    few.m_MaxTotalObjectCount = 2;
    many.m_ObjectsToSpawn = {barrel};
    many.m_GameModes = {EGameMode::HARD, EGameMode::NONE}; // NONE: all modes
    Begin({few, many}, false);
    RunSeconds(3.2);
    EXPECT_EQ(Told(), "+Ball+Barrel+Ball+Barrel+Barrel");
    BREvents::Raise(GameplayEnterResultEvent());
    RunSeconds(3);
    EXPECT_EQ(Told(), "");
    controller->ChangeSpawnerID(2, "nobody");
    controller->ChangeSpawnerID(1, "few");
    BREvents::Raise(ObjectSpawnerController::SpawnObjectEvent{.SpawnerID = "few"});
    EXPECT_EQ(Told(), "+Barrel") << "the other spawner has reached its total limit";
}

TEST_F(SpawnThingsTest, SpawnEventsCreateObjectsInPatternOrder)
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

TEST_F(SpawnThingsTest, SpawnerDoesNotReclaimReRentedObject)
{
    Begin({Rule("a", 1)}, true);
    const Ref<BRPoolObject> first = Find<BRPoolObject>();
    first->ReturnOrDestroy();
    const Ref<BRPoolManager> pools = Find<BRPoolManager>();
    pools->RentObject(ball, -1);
    pools->RentObject(ball, -1);
    ASSERT_EQ(pools->RentObject(ball, -1), first->object) << "the pool must rent out the returned object again";
    controller->SetEnabled(false);
    EXPECT_EQ(Told(), "");
    EXPECT_TRUE(first->object->IsActive());
}

TEST_F(SpawnTest, ReRentedObjectIgnoresPreviousReturnTime)
{
    const Ref<BRPoolManager> pools = New<SceneObject>("Pools")->Add<BRPoolManager>();
    const Ref<SceneObject> ball = SceneObject::MakeDormant("Ball");
    pools->CreatePoolFromPrefab(ball, 1);
    const Ref<SceneObject> first = pools->RentObject(ball, .5f);
    pools->object->InChildren<BRObjectPool>(true)->ReturnAll();
    ASSERT_EQ(pools->RentObject(ball, 5), first);
    RunSeconds(1);
    EXPECT_TRUE(first->IsActive());
}

TEST_F(SpawnTest, FullPoolReusesOldestExistingObject)
{
    const Ref<BRObjectPool> pool = New<SceneObject>("Pool")->Add<BRObjectPool>();
    pool->m_MaxInstanceAmount = 3;
    pool->m_ReturnWhenFull = true;
    pool->SetObjectPrefab(SceneObject::MakeDormant("Ball"));
    const Ref<SceneObject> oldest = pool->RentObject(), second = pool->RentObject();
    pool->RentObject();
    Destroy(oldest);
    Run();
    EXPECT_EQ(pool->RentObject(), second);
}

namespace {
struct SpawnWrittenTest : WrittenTest {
    // The names of the next spawn points.
    template<class... Which>
    static std::string Next(SpawnManager& spawner, int count, Which... which)
    {
        std::string names;
        for (int i = 0; i < count; ++i)
            names += spawner.GetNextSpawnPoint(which...)->object->name + " ";
        return names;
    }
};

TEST_F(SpawnWrittenTest, SpawnerUsesLevelPoolThatIsDefinedAfterIt)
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
    EXPECT_TRUE(made) << "the old pool must not destroy objects of the new one";
}

}

// Spawners as levels define them

TEST_F(SpawnWrittenTest, ThreeTeamsUseTheirSpawnPointsInTurn)
{
    const auto teams = Read(R"(
SpawnTeams: { m_TeamA: [/A, /B], m_TeamB: [/C], m_TeamC: [/D, /E] }
/A:
/B:
/C:
/D:
/E:)")
                           ->Get<SpawnTeams>();
    EXPECT_EQ(Next(*teams, 3, 2), "D E D ");
    EXPECT_EQ(Next(*teams, 2, 1), "C C ");
    EXPECT_EQ(Next(*teams, 1, 3) + Next(*teams, 1, 0), "A B ") << "other team numbers must use the first team's points";
    teams->Reset();
    EXPECT_EQ(Next(*teams, 1, 0), "A ");
}

TEST_F(SpawnWrittenTest, SideWithoutOwnPointsUsesAllSpawnPoints)
{
    const auto sides = Read(R"(
SpawnToDirection: { m_SpawnPointsRight: [/C] }
/A:
/B: { /Seat: }
/C:)")
                           ->Get<SpawnToDirection>();
    EXPECT_EQ(Next(*sides, 5, 0), "A B Seat C A ") << "a side without own points must use all points";
    EXPECT_EQ(Next(*sides, 2, 1), "C C ");
    sides->Init(2);
    sides->Reset();
    const auto both = sides->GetAllSpawnPoints(0);
    ASSERT_EQ(both.size(), 2u);
    EXPECT_EQ(both[0]->object->name + both[1]->object->name, "AB");
}

TEST_F(SpawnWrittenTest, SpawnerDelegatesToOtherSpawners)
{
    const auto all = Read(R"(
SpawnToSpawners: { m_SpawnManagers: [/One, /Two] }
/One: { SpawnToFreeChildPoint: , /A: }
/Two: { SpawnToFreeChildPoint: , /B: })")
                         ->Get<SpawnToSpawners>();
    EXPECT_EQ(Next(*all, 1) + Next(*all, 1, 1), "A B ");
    for (const int wrong : {-1, 2})
        try {
            all->GetNextSpawnPoint(wrong);
            ADD_FAILURE() << wrong;
        } catch (const Error& error) {
            EXPECT_STREQ(error.what(), Format("Index {0} not valid! Only 2 SpawnMangers exists", wrong).c_str());
        }
}

TEST_F(SpawnWrittenTest, CircleSpawnPointsCanStartAtOffsetAndFaceOutwards)
{
    const auto circle = Read("SpawnInCircle: { m_Offset: .5, b_FaceOutwards: yes, b_UseSpawnerPosition: yes, m_SpawnPositionRadius: 1 }")
                            ->Get<SpawnInCircle>();
    circle->transform().SetPosition({0, 3, 0});
    circle->Init(4);
    const Ref<Transform> first = circle->GetNextSpawnPoint();
    EXPECT_LT(glm::distance(first->Position(), Vector3(10, 3, 0)), .001f);
    EXPECT_NEAR(first->Forward().x, 1, .001f);
    circle->Reset();
    EXPECT_NEAR(circle->GetNextSpawnPoint()->Position().z, 10, .001f);
}

TEST_F(SpawnWrittenTest, BoxSpawnPointsFollowRotationAndScale)
{
    const auto boxes = Read(R"(
SpawnRandomPosInsideBoxes: { m_Boxes: [/Wide, /High], m_NewForward: 1 0 0 }
/Wide: { at: -10 0 0, turn: 0 90 0, scale: 1 1 8 }
/High: { at: 10 0 0, scale: 1 8 1 })")
                           ->Get<SpawnRandomPosInsideBoxes>();
    const auto box = Read("SpawnRandomPosInsideBox: { m_BoxExtent: 2 0 6, m_OverrideForward: yes }")->Get<SpawnRandomPosInsideBox>();
    box->transform().SetRotation(Euler(0, 90, 0));
    Vector3 most[3]{};
    for (int i = 0; i < 300; ++i) {
        const Ref<Transform> point = boxes->GetNextSpawnPoint();
        const Vector3 place = point->Position();
        Vector3& far = most[place.x > 0];
        far = glm::max(far, glm::abs(place - Vector3(place.x > 0 ? 10 : -10, 0, 0)));
        most[2] = glm::max(most[2], glm::abs(box->GetNextSpawnPoint()->Position()));
        EXPECT_NEAR(point->Forward().x, 1, .001f);
    }
    const Vector3 expected[]{{4, .5f, .5f}, {.5f, 4, .5f}, {1, 0, 3}};
    for (int i = 0; i < 3; ++i)
        EXPECT_LT(glm::distance(most[i], expected[i]), .3f) << i << testing::PrintToString(std::vector{most[i].x, most[i].y, most[i].z});
    EXPECT_NEAR(box->GetNextSpawnPoint()->Forward().x, 1, .001f);
}

TEST_F(SpawnWrittenTest, RandomSpawnPointsAvoidObstacles)
{
    const auto ring = Read("SpawnRandomPosInsideRadius: { m_SpawnRadius: 4, m_AvoidanceRadius: 1, m_FreeSpawnPointLayerMask: Default, "
                           "b_AddRandomHeightOffset: yes, m_MinimumOffset: .5, m_MaximumOffset: 1 }")
                          ->Get<SpawnRandomPosInsideRadius>();
    Read("at: 2 0 0\nBoxCollider: { size: 2 2 20 }");
    for (int i = 0; i < 50; ++i) {
        const Vector3 place = ring->GetNextSpawnPoint()->Position();
        EXPECT_LT(place.x, .01f);
        EXPECT_GE(place.y, .5f);
        EXPECT_LE(place.y, 1);
    }
    EXPECT_FALSE(Logged("No free spawn point - using last try!"));
    Read("at: -2 0 0\nBoxCollider: { size: 6 2 20 }");
    EXPECT_TRUE(ring->GetNextSpawnPoint()) << "an occupied ring must still return a point";
    EXPECT_TRUE(Logged("No free spawn point - using last try!"));

    const auto grid =
        Read("SpawnOnGrid: { m_BoxExtent: 8 0 0, m_GridSize: 2 0 0, m_FreeSpawnPointLayerMask: Default }")->Get<SpawnOnGrid>();
    grid->transform().SetPosition({5, 0, 0}); // its cells are at 2, 4, 6 and 8
    for (int i = 0; i < 50; ++i)
        EXPECT_GT(grid->GetNextSpawnPoint()->Position().x, 3);
}

TEST_F(SpawnWrittenTest, GridUsesEachSpawnPointOnceWithItsRotation)
{
    const auto cells = Read(R"(
ManualGridSpawnManager: { m_UseSpawnPoints: yes }
/A: { at: 1 0 0, turn: 0 90 0 }
/B: { at: 2 0 0, turn: 0 90 0 })")
                           ->Get<ManualGridSpawnManager>();
    std::set<float> places;
    for (int item = 1; item <= 2; ++item) {
        const Ref<Transform> point = cells->GetNextSpawnPoint(item);
        places.insert(point->Position().x);
        EXPECT_NEAR(point->Forward().x, 1, .001f);
    }
    EXPECT_EQ(places, (std::set<float>{1, 2}));
    cells->ReleasePosition(9);
    EXPECT_FALSE(cells->GetNextSpawnPoint(3));
}

TEST_F(SpawnWrittenTest, CompoundPoolObjectIsRestoredAfterLosingAllParts)
{
    const Ref<SceneObject> level = Read(R"(
/Tower: { active: no, CompoundedPoolObject: , /Top: { at: 0 2 0, BoxCollider: }, /Foot: { at: 0 1 0, turn: 0 90 0, BoxCollider: } }
/Pool: { BRObjectPool: { m_ObjectPrefab: /Tower, m_MaxInstanceAmount: 1 } }
)");
    const auto pool = level->InChildren<BRObjectPool>();
    const Ref<SceneObject> tower = pool->RentObject();
    const Ref<Transform> top = tower->transform().Find("Top"), foot = tower->transform().Find("Foot");
    for (const Ref<Transform>& part : {top, foot}) {
        EXPECT_TRUE(pool->IsObjectRentedOutFromPool(tower)) << "the object must stay rented while one part is left";
        part->SetPosition({9, 0, 0});
        part->SetRotation(Euler(90, 0, 0));
        part->object->SetActive(false);
        RunSeconds(.3);
    }
    EXPECT_TRUE(pool->IsObjectAvailableInPool(tower));
    ASSERT_EQ(pool->RentObject(), tower);
    EXPECT_EQ(top->Position(), Vector3(0, 2, 0));
    EXPECT_NEAR(foot->Forward().x, 1, .001f);
    EXPECT_TRUE(top->object->IsActive() && foot->object->IsActive());
    RunSeconds(.3);
    EXPECT_TRUE(tower->IsActive());
}

TEST_F(SpawnWrittenTest, ObjectsSpawnOnRandomLanes)
{
    const Ref<SceneObject> level = Read(R"(
/Log: { active: no }
/Pool: { BRObjectPool: { m_ObjectPrefab: /Log, m_MaxInstanceAmount: 30 } }
/Lanes: { LanePoolManager: { m_Lanes: [/Lanes/A, /Lanes/B], m_ObjectPools: [/Pool] }, /A: { at: -3 0 9 }, /B: { at: 3 0 9 } }
)");
    const Ref<SceneObject> log = level->transform().Find("Log")->object;
    std::set<float> lanes;
    for (int i = 0; i < 30; ++i)
        lanes.insert(LanePoolManager::Instace()->RentInRandomLane(log)->transform().Position().x);
    EXPECT_EQ(lanes, (std::set<float>{-3, 3}));
    EXPECT_FALSE(LanePoolManager::Instace()->RentInRandomLane(log));
    EXPECT_TRUE(Logged("Rented null!"));
}

namespace {
struct SpawnOfPlayers : PlayersTest {};
}

TEST_F(SpawnOfPlayers, PlayersSpawnEvenIfAllPointsAreOccupied)
{
    first = "/Wall: { BoxCollider: { size: 99 1 99 } }\n  ";
    Join("a"), Join("b");
    Enter("Pong", "ServerPlayerManager", "SpawnInLine: { m_LineLength: 8, m_FreeSpawnPointLayerMask: Default }");
    EXPECT_TRUE(Logged("Picking a random spawn point for SpawnInLine!"));
    for (const char* guid : {"a", "b"})
        EXPECT_NEAR(std::abs(Player(guid).transform().Position().x - 4), 2, .1f) << "players must stand on the line even if it is occupied";
}
