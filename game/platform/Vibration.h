#pragma once
#include "engine/data/Registry.h"
#include "engine/platform/Device.h"
#include "game/net/WireMessages.h"

// The phone's vibrator. A pattern is a list of durations in milliseconds: pause, vibration, pause, vibration and so on.
class IVibrator {
public:
    virtual void Vibrate(int64_t milliseconds) = 0;
    virtual void Vibrate(std::vector<int64_t> pattern, int repeat) = 0; // `repeat`: index from which it repeats until cancelled; −1: once
    virtual void Cancel() = 0;
};

// Vibrates the phone for a given time or in a pattern. A new call replaces the running vibration.
class Vibration : public Component {
public:
    static Ref<Vibration> Instance(); // made on first use

    static int64_t GetMillisecondsFromDurationEnum(EVibrationDurations duration);
    void VibrateDefault() { Vibrate(int64_t(500)); }
    void Vibrate(EVibrationDurations duration) { Vibrate(GetMillisecondsFromDurationEnum(duration)); }
    void Vibrate(int64_t milliseconds);
    void Vibrate(std::vector<int64_t> pattern, int repeat);
    void Cancel();

    void OnCreate() override;

private:
    IVibrator* m_Vibrator = nullptr; // on the same object

    CLASS(Vibration, Component)
};

// Replaces the vibrator on machines that have none: keeps the pattern's timing and logs what it would do.
class DummyPatternVibrator : public Component, public IVibrator {
public:
    void Vibrate(int64_t milliseconds) override { Vibrate({milliseconds}, -1); }
    void Vibrate(std::vector<int64_t> pattern, int repeat) override;
    void Cancel() override;

protected:
    virtual void Shake(int64_t milliseconds);

private:
    Routine PlayCR(std::vector<int64_t> pattern, int repeat);

    RoutineHandle m_VibrateCR;

    CLASS(DummyPatternVibrator, Component)
};

// Uses the phone's real vibrator.
class PhoneVibrator : public DummyPatternVibrator {
public:
    using DummyPatternVibrator::Vibrate;
    void Vibrate(int64_t milliseconds) override { Vibrate({0, milliseconds}, -1); }
    void Cancel() override;

protected:
    void Shake(int64_t milliseconds) override { Device::Vibrate(static_cast<int>(milliseconds)); }

    CLASS(PhoneVibrator, DummyPatternVibrator)
};
