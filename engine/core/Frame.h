#pragma once
#include "SceneObject.h"

namespace engine {
// One frame after the other. The loop around it belongs to platform/.
struct Frame {
    static void Run();
    static void Post(std::function<void()> call); // from any thread: runs on the main thread at the start of a frame
    static void Close();                          // the program ends after this frame
    static bool IsClosing();                      // managers make nothing any more

    static void StepHooks(), StepWaits(); // physics/ calls these in each step
};

void Wake(SceneObject& root);                      // brings a tree to life that was built in silence
void SwitchScene(std::vector<SceneObject*> roots); // at the end of this frame; the old scene is gone entirely before the new one wakes

// The parts of a frame that belong to core/, called by Frame::Run alone (and by tests that drive a frame by hand).
struct Life {
    static void RunPosts();
    static void FirstFrameHooks();
    static void FrameHooks();
    static void DelayedCalls();
    static void Routines();
    static void AfterFrameHooks();
    static void EndOfFrameWaits();
    static void Destruction();
    static bool IsSceneDue();
    static void LeaveScene();
    static void EnterScene();
    static void DestroyEverything(); // at the program's end

    // What makes objects live and rest; core/'s own.
    static void Begin(SceneObject& top); // the tree lives from now on, but no hook has run yet
    static void Activate(SceneObject& object);
    static void Deactivate(SceneObject& object);
    static void Create(Component& component);
    static void Enable(Component& component);
    static void Disable(Component& component);
    static void Attach(SceneObject& object, SceneObject* parent, int index = -1);
    static void Detach(SceneObject& object);
    static void StopRoutines(Component& component);
    static void DropCalls(const Component& component);

private:
    static void DestroyAll(std::vector<Object*> targets);
    static void MarkDying(SceneObject& top, std::vector<Object*>& found);
    static void LeaveDyingParents(SceneObject& top);
};
}
