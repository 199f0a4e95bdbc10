#include "engine/data/Registry.h"
#include <gtest/gtest.h>

using namespace engine;

// Objects are created when a file is read, long before they become active, so their constructors must touch nothing else.
TEST(EveryClass, EveryClassIsCreatedWithoutSideEffects)
{
    std::string heard;
    const auto hear = [&](const LogLine& line) { heard += line.text + "\n"; };
    const Callback<void(const LogLine&)> listener(hear);
    Log::lines.Add(listener);
    for (const Class* type : Class::All())
        for (int round = 0; round < 2; ++round) { // the first round may fill tables that are kept
            const size_t objects = Object::Count(), roots = SceneRoots().size();
            const uint64_t next = Random(Random::game).Next();
            if (type->component && type->component->make) {
                SceneObject& object = SceneObject::MakeDormant("Object");
                object.Add(*type->component);
                delete &object;
            } else if (type->make)
                delete type->New().Get();
            if (round == 0)
                continue;
            EXPECT_EQ(Object::Count(), objects) << type->name;
            EXPECT_EQ(SceneRoots().size(), roots) << type->name;
            EXPECT_EQ(Random(Random::game).Next(), next) << type->name << " uses one of the game's random numbers";
        }
    Log::lines.Remove(listener);
    EXPECT_EQ(heard, "");
}
