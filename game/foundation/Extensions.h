#pragma once
#include "engine/physics/Physics.h"
#include "engine/ui/Label.h"
#include "engine/ui/Rectangle.h"

using namespace engine;

// Small helper functions for the whole game. They do not repeat what the engine offers.

// Lists

Random& ShuffleNumbers(); // a separate generator, so that shuffling a list does not change the random numbers of the gameplay

template<class T>
void Shuffle(std::vector<T>& list)
{
    for (size_t i = list.size(); i >= 2; --i)
        std::swap(list[ShuffleNumbers().Range(0, static_cast<int>(i))], list[i - 1]);
}
template<class T>
T PopFirst(std::vector<T>& list)
{
    if (list.empty())
        throw Error("List is empty!");
    T first = std::move(list.front());
    list.erase(list.begin());
    return first;
}
template<class T>
T PopLast(std::vector<T>& list)
{
    if (list.empty())
        throw Error("List is empty!");
    T last = std::move(list.back());
    list.pop_back();
    return last;
}
template<class T>
T ShuffleStackAndPop(std::vector<T>& stack) // returns a random element and shuffles the rest
{
    Shuffle(stack);
    return PopLast(stack);
}
template<class T>
T RandomOf(const std::vector<T>& list, Random& numbers = Random::game) // returns a default value if the list is empty
{
    return list.empty() ? T() : list[numbers.Range(0, static_cast<int>(list.size()))];
}

// Scene objects

Ref<Transform> FindRecursive(const Transform& top, std::string_view name); // direct children first
std::vector<Ref<Transform>> GetChildren(const Transform& parent, bool onlyActive = false);
void CopyLocalValuesTo(const Transform& from, Transform& to);
void SetWorldScale(Transform& target, Vector3 worldScale);

// Snapshot of a transform, to restore it later. Scale is always the local one, and `SetFromWorldTransformValues` does not restore it.
struct TransformValues {
    std::string Name;
    Vector3 Position;
    Quaternion Rotation{1, 0, 0, 0};
    Vector3 Scale{1};
};
TransformValues LocalTransformValues(const Transform& from);
TransformValues WorldTransformValues(const Transform& from);
void SetFromLocalTransformValues(Transform& to, const TransformValues& values);
void SetFromWorldTransformValues(Transform& to, const TransformValues& values);

// A new object with that component, which survives scene changes.
template<class T>
Ref<T> CreateInvincibleInstance(const std::string& name = "")
{
    const auto holder = New<SceneObject>(name.empty() ? std::string(Class::Of<T>().name) : name);
    holder->SurviveScenes();
    return holder->Add<T>();
}

// User interface

void StretchToFull(Rectangle& target);                   // fills its parent
inline void BringToFront(const Ref<SceneObject>& widget) // in front of its siblings
{
    widget->transform().SetSiblingIndex(std::numeric_limits<int>::max());
}
Rect CalcScreenRect(const Rectangle& element);     // if the element's image keeps its aspect ratio: only the image's area
Rect FitAspectRatio(Rect rect, float aspectRatio); // keeps the centre

// Text

std::string ReplaceNewlinesWith(std::string text, std::string_view replacement);
std::string HTMLBold(const std::string& text);
std::string HTMLColored(const std::string& text, Color color);
std::string HTMLCapitalized(const std::string& text, bool makeUppercase = false); // first letter of each word large, the others at 75 %
std::string HTMLTitle(const std::string& text);                                   // the first letter large, the others small capitals
Color ColorFromHex(std::string_view text); // "#RGB" or "#RRGGBB", also with alpha, or a name; otherwise cyan

// Counts up or down on a label. The last number shown can overshoot `to` by one step. If `from` equals `to`, the routine never ends.
Routine AnimateTextCount(Ref<Label> label, float from, float to, float duration, bool useUnscaledTime);

// Delayed calls (in seconds), which are dropped when the component's routines stop

RoutineHandle StartDelayedAction(Component& on, Callback<void()> action, float delay);
RoutineHandle StartRealtimeDelayedAction(Component& on, Callback<void()> action, float delay);

// Vectors and hits

Vector3 GetZeroYNormalizedVector(Vector3 v);
bool IsCloseToZeroVector(Vector3 v);                                   // each component below 0.01
bool IsWithinAngleFromNormal(const RayHit& hit, float angleTolerance); // the surface faces along the object's up axis, ± so many degrees
bool IsWithinSqrDistanceFromPoint(const RayHit& hit, Vector3 point, float squaredDistance);
