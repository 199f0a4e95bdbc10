#include "game/level/spawns/SpawnManager.h"
#include "tests/game/Fixture.h"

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

TEST_F(GameTest, ALineHasAPlaceForEachItem)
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

TEST_F(GameTest, PlacesWhereSomethingStandsAreLeftOut)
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

TEST_F(GameTest, ASeatIsTakenUntilItIsGivenBack)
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
