#pragma once
#include "SceneObject.h"

namespace engine {
// Runs one frame at a time. The main loop that calls it is in platform/.
struct Frame {
    static void Run();
    static void Post(std::function<void()> call); // callable from any thread; `call` runs on the main thread at the start of a frame
    static void Close();                          // the program ends after this frame
    static bool IsClosing();                      // true after Close: managers then create no more objects

    static void RunPhysicsStepHooks(), ResumeAtPhysicsStep(); // physics/ calls these in each step
};

void Wake(SceneObject& root); // adds a tree from SceneObject::MakeDormant to the scene and runs its first hooks
// At the end of this frame, destroys the old scene completely, then starts the new one. Takes ownership of `roots`, which are dormant.
void SwitchScene(std::vector<SceneObject*> roots);

// The parts of a frame that belong to core/. Only Frame::Run calls them (and tests that run a frame step by step).
struct Lifecycle {
    static void RunPostedCalls();
    static void RunFirstFrameHooks();
    static void RunFrameHooks();
    static void RunDelayedCalls();
    static void ResumeRoutines();
    static void RunAfterFrameHooks();
    static void ResumeAtEndOfFrame();
    static void DestroyPending();
    static bool IsSceneSwitchPending();
    static void LeaveScene();
    static void EnterScene();
    static void DestroyEverything(); // at the program's end

    // Life cycle of objects; called only within core/.
    static void AddToScene(SceneObject& top); // adds the tree to the scene, but runs no hook yet
    static void Activate(SceneObject& object);
    static void Deactivate(SceneObject& object);
    static void Create(Component& component);
    static void Enable(Component& component);
    static void Disable(Component& component);
    static void Attach(SceneObject& object, SceneObject* parent, int index = -1);
    static void Detach(SceneObject& object);
    static void StopRoutines(Component& component);
    static void CancelCalls(const Component& component);

private:
    static void DestroyAll(std::vector<Object*> targets);
    static void MarkDying(SceneObject& top, std::vector<Object*>& found);
    static void DetachSurvivors(SceneObject& top);
};
}
