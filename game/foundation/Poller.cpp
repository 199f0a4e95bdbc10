#include "Poller.h"

Ref<Poller> Poller::Instance()
{
    static Ref<Poller> instance;
    if (!instance) {
        const auto holder = New<SceneObject>("Time Poller holder");
        holder->SurviveScenes();
        instance = holder->Add<Poller>();
    }
    return instance;
}

bool Poller::IsActionTime(float period)
{
    Period& asked = m_Periods[period];
    if (Time::game - asked.restartedAt > period)
        asked.hasPassed = true;
    return asked.hasPassed;
}

void Poller::OnFrame()
{
    for (auto& [length, period] : m_Periods)
        if (std::exchange(period.hasPassed, false))
            period.restartedAt = Time::game;
}

static Routine RunOneCR(Ref<Component> runner, CoroutineBarrier::Factory factory, std::shared_ptr<int> finishedCount)
{
    Log::Write(LogKind::Log, "Routine started!");
    co_await runner->StartRoutine(factory());
    Log::Write(LogKind::Log, "Routine finished!");
    ++*finishedCount;
    co_await NextFrame();
}

Routine CoroutineBarrier::RunMultiple(Ref<Component> runner, std::vector<Factory> factories)
{
    const auto finishedCount = std::make_shared<int>(0);
    const int totalCount = static_cast<int>(factories.size());
    for (const Factory& factory : factories)
        runner->StartRoutine(RunOneCR(runner, factory, finishedCount));
    while (*finishedCount < totalCount)
        co_await NextFrame();
    co_await NextFrame();
}
