#pragma once
#include "engine/data/Resources.h"
#include "tests/game/WrittenFiles.h"

// Levels that a test writes as their authors do.
struct WrittenTest : GameTest, WrittenFiles {
    Ref<SceneObject> level;

    Ref<SceneObject> Read(const std::string& text)
    {
        const std::string name = "Written " + Random::NewGuid();
        Write("templates/" + name, text);
        return Instantiate(Resources::Load<SceneObject>(name));
    }
    void Build(const std::string& text) { level = Read(text); }
    Ref<SceneObject> The(const char* name) const // of what was built, while it is there
    {
        const Ref<Transform> found = level->transform().Find(name);
        return found ? found->object : nullptr;
    }
};
