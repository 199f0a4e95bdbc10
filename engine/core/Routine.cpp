#include "Routine.h"
#include "Frame.h"

namespace engine {
using Part = std::coroutine_handle<Routine::promise_type>;

// One started routine and the nested routines that it awaits, the innermost last.
// A plain loop resumes the innermost, so nested routines that never wait use no call stack, however many there are.
struct detail::RoutineRun {
    uint64_t number = 0, owner = 0;
    Component* component = nullptr;
    std::vector<Part> parts;
    Wait wait;
    int requestedInFrame = 0;
    uint64_t requestedInPass = 0;
    bool isRunning = false, isStopped = false;
};
using detail::RoutineRun;
using detail::WaitKind;

namespace {
// Sorted by start, which is also the order of resuming.
// Never freed: at exit, that would release the objects that routines hold after everything else is gone.
auto& runs = *new std::vector<std::unique_ptr<RoutineRun>>;
uint64_t lastRun = 0, pass = 0;
int passDepth = 0;
int waitingForOthers = 0;

RoutineRun* FindRun(uint64_t number)
{
    const auto found = std::lower_bound(runs.begin(), runs.end(), number, [](const auto& run, uint64_t n) { return run->number < n; });
    return found != runs.end() && (*found)->number == number ? found->get() : nullptr;
}

void DestroyParts(RoutineRun& run)
{
    if (run.wait.kind == WaitKind::Other)
        --waitingForOthers;
    run.wait = {};
    while (!run.parts.empty()) {
        const Part part = run.parts.back();
        run.parts.pop_back();
        part.destroy();
    }
}

void End(RoutineRun& run)
{
    const bool wasStopped = run.isStopped;
    run.isStopped = true;
    if (!wasStopped && Object::Exists(run.owner))
        --run.component->routineCount;
    DestroyParts(run);
}

bool IsMethodOwnerDestroyed(const Part part)
{
    const auto& promise = part.promise();
    return promise.isMethod && !Object::Exists(promise.methodOwner);
}

void Resume(RoutineRun& run)
{
    if (run.wait.kind == WaitKind::Other)
        --waitingForOthers;
    run.wait = {};
    run.isRunning = true;
    while (!run.parts.empty()) {
        const Part part = run.parts.back();
        std::exception_ptr error;
        if (IsMethodOwnerDestroyed(part))
            error = std::make_exception_ptr(Error("this routine has ended, because the object whose method it is was destroyed"));
        else {
            part.resume();
            if (run.parts.back() != part)
                continue; // the part has called a nested routine, which runs next
            if (!part.done())
                break; // the part waits
            error = part.promise().error;
        }
        const bool isMethodOwnerDestroyed = IsMethodOwnerDestroyed(part);
        run.parts.pop_back();
        part.destroy();
        if (!run.parts.empty())
            run.parts.back().promise().error = error;
        else if (error && !isMethodOwnerDestroyed)
            Guard(Object::Exists(run.owner) ? run.component : nullptr, "Routine", [&] { std::rethrow_exception(error); });
    }
    run.isRunning = false;
    if (run.parts.empty())
        End(run);
    else if (run.isStopped)
        DestroyParts(run);
}

bool IsDue(const RoutineRun& run, bool atEndOfFrame)
{
    switch (run.wait.kind) {
    case WaitKind::Frame:
        return !atEndOfFrame && Time::frame > run.requestedInFrame;
    case WaitKind::Game:
        return !atEndOfFrame && Time::frame > run.requestedInFrame && Time::game >= run.wait.until;
    case WaitKind::Real:
        return !atEndOfFrame && Time::frame > run.requestedInFrame && Time::real >= run.wait.until;
    case WaitKind::End:
        return atEndOfFrame && run.requestedInPass < pass;
    case WaitKind::Other:
        return !run.wait.isActive(run.wait.what);
    default:
        return false;
    }
}

// Resumes all waiting routines that are due, in one pass. Routines started meanwhile are appended to the list.
template<class Due>
bool ResumeDue(Due due)
{
    bool any = false;
    ++passDepth;
    for (size_t i = 0; i < runs.size(); ++i) {
        RoutineRun& run = *runs[i];
        if (run.isRunning || run.isStopped || !due(run))
            continue;
        any = true;
        Resume(run);
    }
    if (--passDepth == 0)
        std::erase_if(runs, [](const auto& run) { return run->isStopped && !run->isRunning; });
    return any;
}

void RunPass(bool atEndOfFrame)
{
    ++pass;
    bool any = ResumeDue([=](const RoutineRun& run) { return IsDue(run, atEndOfFrame); });
    // Routines that wait for something that ended in this pass resume in the same pass.
    while (any && waitingForOthers > 0)
        any = ResumeDue([](const RoutineRun& run) { return run.wait.kind == WaitKind::Other && !run.wait.isActive(run.wait.what); });
}
}

void detail::RoutinePromise::Suspend(Wait wait) const
{
    run->wait = wait;
    run->requestedInFrame = Time::frame;
    run->requestedInPass = pass;
    if (wait.kind == WaitKind::Other)
        ++waitingForOthers;
}

Routine::promise_type::Part::~Part()
{
    if (handle)
        handle.destroy();
}
void Routine::promise_type::Part::await_suspend(std::coroutine_handle<>)
{
    if (!handle)
        throw Error("a Routine can be awaited only once");
    handle.promise().run = caller.run;
    caller.run->parts.push_back(std::exchange(handle, nullptr));
}
void Routine::promise_type::Part::await_resume()
{
    if (caller.error)
        std::rethrow_exception(std::exchange(caller.error, nullptr));
}

bool RoutineHandle::IsActive() const
{
    const RoutineRun* run = FindRun(m_Run);
    return run && !run->isStopped;
}

void RoutineHandle::Stop() const
{
    RoutineRun* run = FindRun(m_Run);
    if (!run || run->isStopped)
        return;
    if (run->isRunning) { // called by the routine itself: its coroutines are still running, so Resume destroys them later
        run->isStopped = true;
        if (Object::Exists(run->owner))
            --run->component->routineCount;
    } else
        End(*run);
}

RoutineHandle Component::StartRoutine(Routine routine)
{
    const Part part = routine.Release();
    if (!part)
        return {};
    if (m_IsDying || !object->IsInScene() || !object->IsActive()) {
        part.destroy();
        Log::Write(LogKind::Warning, "a routine of " + ClassName(*this) + " cannot start: '" + object->name + "' is inactive", this);
        return {};
    }
    auto& run = *runs.emplace_back(std::make_unique<RoutineRun>());
    run.number = ++lastRun;
    run.owner = id;
    run.component = this;
    run.parts.push_back(part);
    part.promise().run = &run;
    ++routineCount;
    const RoutineHandle handle(run.number);
    ++passDepth; // keeps ended routines in the list during this call
    Resume(run);
    --passDepth;
    return handle;
}

void Component::StopRoutines() { Lifecycle::StopRoutines(*this); }

void Lifecycle::StopRoutines(Component& component)
{
    for (size_t i = 0; component.routineCount > 0 && i < runs.size(); ++i)
        if (runs[i]->owner == component.id)
            RoutineHandle(runs[i]->number).Stop();
}

void Lifecycle::ResumeRoutines() { RunPass(false); }
void Lifecycle::ResumeAtEndOfFrame() { RunPass(true); }
void Frame::ResumeAtPhysicsStep()
{
    const uint64_t now = ++pass;
    ResumeDue([=](const RoutineRun& run) { return run.wait.kind == WaitKind::Step && run.requestedInPass < now; });
}

// Delayed calls

namespace {
struct DelayedCall {
    uint64_t owner;
    double time;
    Callback<void()> call;
    float every;
    int requestedInFrame;
    bool isOver = false;
};
std::vector<DelayedCall> calls; // in the order in which they were requested
}

void Component::CallLater(float seconds, Callback<void()> call, float every)
{
    calls.push_back({id, Time::game + std::max(0.f, seconds), std::move(call), every, Time::frame});
}

void Component::CancelCalls() { Lifecycle::CancelCalls(*this); }

void Lifecycle::CancelCalls(const Component& component)
{
    for (DelayedCall& call : calls)
        if (call.owner == component.id)
            call.isOver = true;
}

void Lifecycle::RunDelayedCalls()
{
    // Runs the calls that are due in the order of their times, then of their requests. A call may cancel or request others, so search again
    // after each one.
    for (;;) {
        size_t next = calls.size();
        for (size_t i = 0; i < calls.size(); ++i)
            if (!calls[i].isOver && calls[i].requestedInFrame < Time::frame && calls[i].time <= Time::game &&
                (next == calls.size() || calls[i].time < calls[next].time))
                next = i;
        if (next == calls.size())
            break;
        const DelayedCall due = calls[next];
        if (due.every > 0)
            calls[next].time += std::max(due.every, .001f);
        else
            calls[next].isOver = true;
        if (!Object::Exists(due.owner))
            calls[next].isOver = true;
        else
            Guard(nullptr, "CallLater", [&] { due.call(); });
    }
    std::erase_if(calls, [](const DelayedCall& call) { return call.isOver; });
}
}
