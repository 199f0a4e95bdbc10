#include "Frame.h"

namespace engine {
namespace {
// Components that receive a hook, sorted by their class's order, then by age.
class HookList {
public:
    void Add(Component& component) { m_Added.push_back({component.type.order, component.id, &component}); }

    void Remove(const Component& component)
    {
        const Entry wanted{component.type.order, component.id, nullptr};
        const auto found = std::lower_bound(m_Entries.begin(), m_Entries.end(), wanted);
        if (found != m_Entries.end() && found->id == component.id && found->component) {
            found->component = nullptr;
            m_HasGaps = true;
            return;
        }
        for (size_t i = m_Added.size(); i-- > 0;)
            if (m_Added[i].id == component.id) {
                m_Added.erase(m_Added.begin() + i);
                return;
            }
    }

    // Components added during a run wait for the next one. Components removed during it are skipped.
    void Run(const char* name, void (Component::*hook)())
    {
        if (m_IsRunning) // a hook is running a nested frame
            return;
        if (m_HasGaps)
            std::erase_if(m_Entries, [](const Entry& entry) { return !entry.component; });
        m_HasGaps = false;
        if (!m_Added.empty()) {
            std::sort(m_Added.begin(), m_Added.end());
            const size_t middle = m_Entries.size();
            m_Entries.insert(m_Entries.end(), m_Added.begin(), m_Added.end());
            std::inplace_merge(m_Entries.begin(), m_Entries.begin() + middle, m_Entries.end());
            m_Added.clear();
        }
        m_IsRunning = true;
        for (const Entry& entry : m_Entries)
            if (Component* component = entry.component)
                Guard(component, name, [&] { (component->*hook)(); });
        m_IsRunning = false;
    }

private:
    struct Entry {
        int order;
        uint64_t id;
        Component* component;
        bool operator<(const Entry& other) const { return order != other.order ? order < other.order : id < other.id; }
    };
    std::vector<Entry> m_Entries, m_Added;
    bool m_HasGaps = false, m_IsRunning = false;
};

HookList stepHooks, frameHooks, afterFrameHooks;
std::vector<Ref<Component>> awaitingFirstFrame; // waiting for OnFirstFrame, in the order in which they were enabled

std::vector<SceneObject*> roots;
std::vector<SceneObject*> nextScene;
bool isSceneSwitchPending = false;

struct DelayedDestruction {
    double time;
    Ref<Object> target;
};
std::vector<DelayedDestruction> delayedDestructions;
std::vector<Ref<Object>> pendingDestructions;

Lock postLock;
auto& posts = *new std::vector<std::function<void()>>; // never freed: other threads may still post while the program exits
bool isClosing = false;
}

std::span<SceneObject* const> SceneRoots() { return roots; }

// Activation and deactivation

void Lifecycle::Attach(SceneObject& object, SceneObject* parent, int index)
{
    object.m_Parent = parent;
    if (!parent && !object.m_IsInScene)
        return;
    std::vector<SceneObject*>& siblings = parent ? parent->m_Children : roots;
    const size_t place = index < 0 ? siblings.size() : std::min<size_t>(index, siblings.size());
    siblings.insert(siblings.begin() + place, &object);
}

void Lifecycle::Detach(SceneObject& object)
{
    std::vector<SceneObject*>& siblings = object.m_Parent ? object.m_Parent->m_Children : roots;
    const auto found = std::find(siblings.rbegin(), siblings.rend(), &object); // from the end: removed objects are mostly new
    if (found != siblings.rend())
        siblings.erase(std::next(found).base());
    object.m_Parent = nullptr;
}

void Lifecycle::AddToScene(SceneObject& top)
{
    if (top.m_IsInScene)
        return;
    top.m_IsInScene = true;
    if (!top.m_Parent)
        roots.push_back(&top);
    for (SceneObject* child : top.m_Children)
        AddToScene(*child);
}

void Wake(SceneObject& root)
{
    Lifecycle::AddToScene(root);
    if (root.IsActive())
        Lifecycle::Activate(root);
}

void Lifecycle::Create(Component& component)
{
    if (component.m_WasCreated || component.m_IsDying)
        return;
    component.m_WasCreated = true;
    Guard(&component, "OnCreate", [&] { component.OnCreate(); });
}

void Lifecycle::Enable(Component& component)
{
    if (component.m_IsOn || component.m_IsDying)
        return;
    component.m_IsOn = true;
    const ComponentType& type = component.type;
    if (!component.m_WasStarted) {
        if (type.firstFrame)
            awaitingFirstFrame.push_back(component);
        else
            component.m_WasStarted = true;
    }
    if (type.physicsStep)
        stepHooks.Add(component);
    if (type.frame)
        frameHooks.Add(component);
    if (type.afterFrame)
        afterFrameHooks.Add(component);
    Guard(&component, "OnEnable", [&] { component.OnEnable(); });
}

void Lifecycle::Disable(Component& component)
{
    if (!component.m_IsOn)
        return;
    component.m_IsOn = false;
    const ComponentType& type = component.type;
    if (type.physicsStep)
        stepHooks.Remove(component);
    if (type.frame)
        frameHooks.Remove(component);
    if (type.afterFrame)
        afterFrameHooks.Remove(component);
    Guard(&component, "OnDisable", [&] { component.OnDisable(); });
}

// Hooks may change the tree while they run. So collect its components first, and check before each hook that the component still exists.
static std::vector<Ref<Component>> ComponentsBelow(const SceneObject& top)
{
    std::vector<Ref<Component>> all;
    const auto walk = [&](const auto& self, const SceneObject& at) -> void {
        for (Component* component : at.Components())
            all.push_back(component);
        for (const SceneObject* child : at.Children())
            if (child->OwnActive())
                self(self, *child);
    };
    walk(walk, top);
    return all;
}

void Lifecycle::Activate(SceneObject& object)
{
    for (const Ref<Component>& ref : ComponentsBelow(object)) {
        Component* component = ref.Get();
        if (!component || !component->object->IsActive())
            continue;
        Create(*component);
        if (component->m_IsEnabled && component->object->IsActive())
            Enable(*component);
    }
}

void Lifecycle::Deactivate(SceneObject& object)
{
    for (const Ref<Component>& ref : ComponentsBelow(object)) {
        Component* component = ref.Get();
        if (!component || component->object->IsActive())
            continue;
        Disable(*component);
        StopRoutines(*component);
    }
}

// The frame

void Frame::Post(std::function<void()> call)
{
    LockGuard locked(postLock);
    posts.push_back(std::move(call));
}

void Frame::Close() { isClosing = true; }
bool Frame::IsClosing() { return isClosing; }

void Lifecycle::RunPostedCalls()
{
    std::vector<std::function<void()>> due;
    {
        LockGuard locked(postLock);
        due.swap(posts);
    }
    for (const auto& call : due)
        Guard(nullptr, "Post", call);
}

void Lifecycle::RunFirstFrameHooks()
{
    for (size_t i = 0; i < awaitingFirstFrame.size(); ++i) { // hooks may wake more components, which this loop handles too
        Component* component = awaitingFirstFrame[i].Get();
        if (!component || !component->m_IsOn || component->m_WasStarted)
            continue; // a disabled component is added again when it is enabled
        component->m_WasStarted = true;
        Guard(component, "OnFirstFrame", [&] { component->OnFirstFrame(); });
    }
    awaitingFirstFrame.clear();
}

void Lifecycle::RunFrameHooks() { frameHooks.Run("OnFrame", &Component::OnFrame); }
void Lifecycle::RunAfterFrameHooks() { afterFrameHooks.Run("OnAfterFrame", &Component::OnAfterFrame); }
void Frame::RunPhysicsStepHooks()
{
    Lifecycle::RunFirstFrameHooks();
    stepHooks.Run("OnPhysicsStep", &Component::OnPhysicsStep);
}

// Destruction

void Destroy(Ref<Object> target, float afterSeconds)
{
    if (!target)
        return;
    if (target->isFromFile) {
        Log::Write(LogKind::Error, ClassName(*target) + " is not destroyed, because it was loaded from a file and is shared", target.Get());
        return;
    }
    if (afterSeconds > 0) {
        delayedDestructions.push_back({Time::game + afterSeconds, target});
        return;
    }
    if (auto object = target.As<SceneObject>()) {
        if (object->m_IsDestroyed)
            return;
        object->m_IsDestroyed = true;
    } else if (target.As<Transform>())
        throw Error("a Transform cannot be destroyed alone: destroy its object");
    pendingDestructions.push_back(target);
}

void Lifecycle::DetachSurvivors(SceneObject& top)
{
    std::vector<SceneObject*> leaving;
    top.Walk(true, [&](SceneObject& at) {
        if (&at != &top && at.outlivesParent && !at.m_IsDestroyed)
            leaving.push_back(&at);
        return true;
    });
    for (SceneObject* object : leaving)
        if (object->m_Parent && object->m_Parent->IsDestroyed())
            object->m_Transform->SetParent(nullptr);
}

void Lifecycle::MarkDying(SceneObject& top, std::vector<Object*>& found)
{
    if (!top.m_IsDying) {
        top.m_IsDying = true;
        found.push_back(&top);
    }
    for (Component* component : top.m_Components)
        if (!component->m_IsDying) {
            component->m_IsDying = true;
            found.push_back(component);
        }
    for (SceneObject* child : top.m_Children)
        MarkDying(*child, found);
}

// Runs the hooks of the newest components first, so that settings that several components have changed are restored in the right order.
void Lifecycle::DestroyAll(std::vector<Object*> targets)
{
    std::vector<SceneObject*> tops;
    std::vector<Component*> components;
    std::vector<Object*> assets;
    for (Object* target : targets)
        if (auto object = dynamic_cast<SceneObject*>(target))
            tops.push_back(object);
        else if (auto component = dynamic_cast<Component*>(target))
            components.push_back(component);
        else
            assets.push_back(target);

    std::vector<Object*> all;
    for (size_t done = 0;;) {
        for (SceneObject* top : tops)
            MarkDying(*top, all);
        for (Component* component : components)
            if (!component->m_IsDying) {
                component->m_IsDying = true;
                all.push_back(component);
            }
        if (done == all.size())
            break;
        // Children that hooks add to a dying object are handled in the next round.
        const size_t end = all.size();
        std::sort(all.begin() + done, all.begin() + end, [](const Object* a, const Object* b) { return a->id > b->id; });
        for (size_t i = done; i < end; ++i)
            if (auto component = dynamic_cast<Component*>(all[i])) {
                Disable(*component);
                StopRoutines(*component);
            }
        for (size_t i = done; i < end; ++i)
            if (auto component = dynamic_cast<Component*>(all[i]); component && component->m_WasCreated)
                Guard(component, "OnDestroy", [&] { component->OnDestroy(); });
        done = end;
    }
    for (Object* asset : assets)
        Guard(asset, "OnDestroy", [&] { asset->OnDestroy(); });

    for (Object* object : all)
        if (auto component = dynamic_cast<Component*>(object))
            CancelCalls(*component);
    for (Object* object : all)
        object->InvalidateReferences();
    for (Object* asset : assets)
        asset->InvalidateReferences();

    for (Component* component : components)
        if (std::erase(component->object->m_Components, component))
            delete component;
    std::vector<SceneObject*> highest; // deleting these also deletes the other `tops`, which are below them
    for (SceneObject* top : tops)
        if (std::none_of(tops.begin(), tops.end(),
                         [&](SceneObject* other) { return other != top && top->m_Transform->IsBelow(*other->m_Transform); }))
            highest.push_back(top);
    for (SceneObject* top : highest)
        delete top;
    for (Object* asset : assets)
        delete asset;
    ++Transform::changes;
}

void Lifecycle::DestroyPending()
{
    for (size_t i = 0; i < delayedDestructions.size();)
        if (delayedDestructions[i].time <= Time::game) {
            const Ref<Object> target = delayedDestructions[i].target;
            delayedDestructions.erase(delayedDestructions.begin() + i);
            engine::Destroy(target);
        } else
            ++i;

    // Hooks may destroy further objects, which are deleted in the same frame.
    while (!pendingDestructions.empty()) {
        std::vector<Ref<Object>> now;
        now.swap(pendingDestructions);
        for (const Ref<Object>& target : now)
            if (auto object = target.As<SceneObject>())
                DetachSurvivors(*object);
        std::vector<Object*> targets;
        for (const Ref<Object>& target : now)
            if (Object* found = target.Get(); found && !Contains(targets, found))
                targets.push_back(found);
        // Skip components whose object is destroyed as well: they are deleted with it.
        std::erase_if(targets, [](Object* target) {
            auto component = dynamic_cast<Component*>(target);
            return component && component->object->IsDestroyed();
        });
        DestroyAll(std::move(targets));
    }
}

void SwitchScene(std::vector<SceneObject*> scene)
{
    for (SceneObject* unused : nextScene)
        delete unused;
    nextScene = std::move(scene);
    isSceneSwitchPending = true;
}

bool Lifecycle::IsSceneSwitchPending() { return isSceneSwitchPending; }

void Lifecycle::LeaveScene()
{
    std::vector<Object*> leaving;
    for (SceneObject* root : roots)
        if (!root->m_SurvivesScenes)
            leaving.push_back(root);
    DestroyAll(std::move(leaving));
    DestroyPending(); // deletes what the old scene's hooks have destroyed
}

void Lifecycle::EnterScene()
{
    isSceneSwitchPending = false;
    Time::sinceSceneStart = 0;
    std::vector<Ref<SceneObject>> scene;
    for (SceneObject* root : nextScene)
        scene.push_back(root);
    nextScene.clear();
    for (const Ref<SceneObject>& root : scene)
        AddToScene(*root);
    for (const Ref<SceneObject>& root : scene)
        if (root && root->OwnActive())
            Activate(*root);
}

void Lifecycle::DestroyEverything()
{
    isClosing = true;
    std::vector<Object*> all(roots.begin(), roots.end());
    DestroyAll(std::move(all));
    DestroyPending();
    awaitingFirstFrame.clear();
    delayedDestructions.clear();
}
}
