#include "Fixture.h"

using namespace engine;

// Every hook and routine creates, destroys, moves, switches, starts and stops at random. Each component's calls must still follow
// create, (enable, disable) …, destroy; and the same seed must give the same calls.
namespace {
struct World {
    Random random;
    std::vector<Ref<SceneObject>> objects;
    uint64_t calls = 0, hash = 14695981039346656037ull;
    int depth = 0;
    std::vector<std::string> faults;

    explicit World(uint64_t seed) : random(seed) {}
    void Heard(const char* hook, int number)
    {
        ++calls;
        for (const char* c = hook; *c; ++c)
            hash = (hash ^ *c) * 1099511628211ull;
        hash = (hash ^ number) * 1099511628211ull;
    }
    void Act();
};
World* world;
int nextNumber;

struct Creature : Component {
    enum { Unborn, Off, On, Gone } state = Unborn;
    const int number = nextNumber++;
    bool started = false;

    void Say(const char* hook, bool isRight)
    {
        world->Heard(hook, number);
        if (!isRight)
            world->faults.push_back(std::string(hook) + " in state " + std::to_string(state));
    }
    void OnCreate() override { Say("create", state == Unborn), state = Off, world->Act(); }
    void OnEnable() override { Say("enable", state == Off), state = On, world->Act(); }
    void OnFirstFrame() override { Say("first", state == On && !started), started = true, world->Act(); }
    void OnPhysicsStep() override { Say("step", state == On && started), world->Act(); }
    void OnFrame() override { Say("frame", state == On && started), world->Act(); }
    void OnAfterFrame() override { Say("after", state == On && started), world->Act(); }
    void OnDisable() override { Say("disable", state == On), state = Off, world->Act(); }
    void OnDestroy() override { Say("destroy", state == Off), state = Gone, world->Act(); }

    Routine Live(int kind)
    {
        const Ref<Creature> self = *this;
        for (int i = 0; i < 20; ++i) {
            Say("routine", self && state != Gone);
            world->Act();
            switch ((kind + i) % 6) {
            case 0:
                co_await NextFrame();
                break;
            case 1:
                co_await EndOfFrame();
                break;
            case 2:
                co_await PhysicsStep();
                break;
            case 3:
                co_await Seconds(.02f);
                break;
            case 4:
                co_await Live(kind + 1 + i * 7);
                break;
            case 5:
                co_await StartRoutine(Live(kind + 3));
                break;
            }
            if (world->random.Range(0, 3) == 0)
                co_return;
        }
    }
};

void World::Act()
{
    if (depth > 3 || random.Range(0, 3))
        return;
    ++depth;
    const auto any = [&] { return objects.empty() ? Ref<SceneObject>() : objects[random.Range(0, static_cast<int>(objects.size()))]; };
    const Ref<SceneObject> one = any(), other = any();
    switch (random.Range(0, 10)) {
    case 0:
    case 1:
        if (objects.size() < 300) {
            objects.push_back(New<SceneObject>("o", one ? Ref<Transform>(one->transform()) : Ref<Transform>()));
            objects.back()->Add<Creature>();
        }
        break;
    case 2:
        Destroy(one);
        break;
    case 3:
        if (one && other && !other->transform().IsBelow(one->transform()))
            one->transform().SetParent(other->transform(), random.Range(0, 2));
        break;
    case 4:
        if (one)
            one->SetActive(!one->OwnActive());
        break;
    case 5:
        if (one)
            if (auto creature = one->Get<Creature>())
                creature->SetEnabled(!creature->IsEnabled());
        break;
    case 6:
    case 7:
        if (one && one->IsActive())
            if (auto creature = one->Get<Creature>())
                creature->StartRoutine(creature->Live(random.Range(0, 100)));
        break;
    case 8:
        if (one)
            if (auto creature = one->Get<Creature>())
                creature->StopRoutines();
        break;
    case 9:
        if (one && one->GetAll<Creature>().size() < 4)
            one->Add<Creature>();
        else if (one)
            Destroy(one->Get<Creature>());
        break;
    }
    std::erase_if(objects, [](const Ref<SceneObject>& object) { return !object; });
    --depth;
}
}

struct RandomLife : CoreTest {
    std::pair<uint64_t, uint64_t> Simulate(uint64_t seed, uint64_t calls)
    {
        World here(seed);
        world = &here;
        nextNumber = 0;
        for (int frame = 0; here.calls < calls && frame < 200000; ++frame) {
            if (here.objects.size() < 20) {
                here.objects.push_back(New<SceneObject>("o"));
                here.objects.back()->Add<Creature>();
            }
            now += 1 / 60.;
            Frame::RunPhysicsStepHooks();
            Frame::ResumeAtPhysicsStep();
            Frame::Run();
        }
        here.depth = 100; // no more random changes: all objects are destroyed now
        for (SceneObject* root : std::vector(SceneRoots().begin(), SceneRoots().end()))
            Destroy(root);
        Run();
        EXPECT_EQ(here.faults, std::vector<std::string>());
        return {here.calls, here.hash};
    }
};

TEST_F(RandomLife, HooksKeepTheirOrderDespiteRandomChanges)
{
    for (uint64_t seed = 1; seed <= 4; ++seed)
        Simulate(seed, 200000);
    EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(RandomLife, SameSeedGivesSameCalls) { EXPECT_EQ(Simulate(7, 50000), Simulate(7, 50000)); }
