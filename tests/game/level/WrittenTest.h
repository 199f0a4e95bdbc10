#pragma once
#include "engine/data/Resources.h"
#include "tests/game/WrittenFiles.h"

// Levels that a test writes in the same format as level authors.
struct WrittenTest : GameTest, WrittenFiles {
    Ref<SceneObject> level;

    Ref<SceneObject> Read(const std::string& text)
    {
        const std::string name = "Written " + Random::NewGuid();
        Write("templates/" + name, text);
        return Instantiate(Resources::Load<SceneObject>(name));
    }
    void Build(const std::string& text) { level = Read(text); }
    Ref<SceneObject> The(const char* name) const // an object of the built level; null when it is gone
    {
        const Ref<Transform> found = level->transform().Find(name);
        return found ? found->object : nullptr;
    }
};
