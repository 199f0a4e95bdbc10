#pragma once
#include "engine/physics/Physics.h"
#include "engine/ui/Label.h"
#include "engine/ui/Rectangle.h"

using namespace engine;

// Small words that the whole game uses. What the engine says as well as these would has no word here.

// Lists

Random& ShuffleNumbers(); // of their own: shuffling a list does not change what happens in play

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
T ShuffleStackAndPop(std::vector<T>& stack) // any of them; the rest lies in a new order
{
    Shuffle(stack);
    return PopLast(stack);
}
template<class T>
T RandomOf(const std::vector<T>& list) // an empty list gives an empty value
{
    return list.empty() ? T() : list[Random::game.Range(0, static_cast<int>(list.size()))];
}

// Scene objects

Ref<Transform> FindRecursive(const Transform& top, std::string_view name); // direct children first
std::vector<Ref<Transform>> GetChildren(const Transform& parent, bool onlyActive = false);
void CopyLocalValuesTo(const Transform& from, Transform& to);
void SetWorldScale(Transform& target, Vector3 worldScale);

// How an object stands, to be put back later. The size is always the local one; a world snapshot does not bring it back.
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

// Interface

void StretchToFull(Rectangle& target);                   // fills its parent
inline void BringToFront(const Ref<SceneObject>& widget) // of its siblings
{
    widget->transform().SetSiblingIndex(std::numeric_limits<int>::max());
}
Rect CalcScreenRect(const Rectangle& element);     // of its picture, where that keeps its proportions
Rect FitAspectRatio(Rect rect, float aspectRatio); // keeps the centre

// Text

std::string ReplaceNewlinesWith(std::string text, std::string_view replacement);
std::string HTMLBold(const std::string& text);
std::string HTMLColored(const std::string& text, Color color);
std::string HTMLCapitalized(const std::string& text, bool makeUppercase = false); // small capitals
std::string HTMLTitle(const std::string& text);                                   // the first letter large, the others small capitals
Color ColorFromHex(std::string_view text);                                        // cyan when it cannot be read

// Runs a number up or down on a label. The last one shown can pass the end by a step; from a value to itself it never ends.
Routine AnimateTextCount(Ref<Label> label, float from, float to, float duration, bool useUnscaledTime);

// Calls that come later, and end with the component

RoutineHandle StartDelayedAction(Component& on, Callback<void()> action, float delay);
RoutineHandle StartRealtimeDelayedAction(Component& on, Callback<void()> action, float delay);

// Vectors and hits

Vector3 GetZeroYNormalizedVector(Vector3 v);
bool IsCloseToZeroVector(Vector3 v);                                   // each part below 0.01
bool IsWithinAngleFromNormal(const RayHit& hit, float angleTolerance); // of what was hit: its upper side
bool IsWithinSqrDistanceFromPoint(const RayHit& hit, Vector3 point, float squaredDistance);
