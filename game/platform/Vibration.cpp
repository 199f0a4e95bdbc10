#include "Vibration.h"
#include "game/foundation/D.h"
#include <numeric>

REGISTER(Vibration)
REGISTER(DummyPatternVibrator)
REGISTER(PhoneVibrator)

int64_t Vibration::GetMillisecondsFromDurationEnum(EVibrationDurations duration)
{
    switch (duration) {
    case EVibrationDurations::BRIEF:
        return 25;
    case EVibrationDurations::VERY_SHORT:
        return 250;
    case EVibrationDurations::SHORT:
        return 500;
    case EVibrationDurations::LONG:
        return 2000;
    case EVibrationDurations::VERY_LONG:
        return 4000;
    default:
        return 1000;
    }
}

Ref<Vibration> Vibration::Instance()
{
    static Ref<Vibration> instance;
    if (!instance && !Frame::IsClosing()) {
        const Ref<SceneObject> holder = New<SceneObject>("VibrationManager");
        holder->SurviveScenes();
        instance = holder->Add<Vibration>();
    }
    return instance;
}

void Vibration::OnCreate()
{
    if (Device::canVibrate)
        m_Vibrator = object->Add<PhoneVibrator>().Get();
    else
        m_Vibrator = object->Add<DummyPatternVibrator>().Get();
}

void Vibration::Vibrate(int64_t milliseconds)
{
    D::CoreLog("Vibrating for " + std::to_string(milliseconds) + "milliseconds");
    m_Vibrator->Vibrate(milliseconds);
}
void Vibration::Vibrate(std::vector<int64_t> pattern, int repeat)
{
    D::CoreLog("Vibrating with pattern repeatedly");
    m_Vibrator->Vibrate(std::move(pattern), repeat);
}
void Vibration::Cancel()
{
    D::CoreLog("Cancelling vibration");
    m_Vibrator->Cancel();
}

void DummyPatternVibrator::Vibrate(std::vector<int64_t> pattern, int repeat)
{
    Cancel();
    for (int64_t& milliseconds : pattern) // limited, because the values come from the network
        milliseconds = std::clamp<int64_t>(milliseconds, 0, 60000);
    if (repeat >= 0 && std::accumulate(pattern.begin(), pattern.end(), int64_t(0)) == 0)
        return; // it would loop forever without waiting
    repeat = std::min(repeat, static_cast<int>(pattern.size()) - 1);
    m_VibrateCR = StartRoutine(PlayCR(std::move(pattern), repeat));
}

void DummyPatternVibrator::Cancel()
{
    if (m_VibrateCR.IsActive())
        D::CoreLog("VIBRATE - Cancelling vibration");
    m_VibrateCR.Stop();
}

void DummyPatternVibrator::Shake(int64_t milliseconds) { D::CoreLogFormat("VIBRATE - Would vibrate for {0} ms", milliseconds); }

void PhoneVibrator::Cancel()
{
    DummyPatternVibrator::Cancel();
    Device::Vibrate(0);
}

Routine DummyPatternVibrator::PlayCR(std::vector<int64_t> pattern, int repeat)
{
    for (size_t i = 0; i < pattern.size(); ++i) {
        if (i % 2 == 1)
            Shake(pattern[i]);
        if (i > 0 || pattern[i] > 0) // skip an initial pause of 0, because each wait takes at least a frame
            co_await Seconds(pattern[i] / 1000.f);
        if (i + 1 == pattern.size() && repeat >= 0)
            i = repeat - size_t(1); // the loop adds one
    }
}
