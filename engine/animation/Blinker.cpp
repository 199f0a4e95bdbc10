#include "Blinker.h"

namespace engine {
REGISTER(Blinker)

void Blinker::OnEnable() { StartRoutine(Blink()); }

void Blinker::OnDisable()
{
    StopRoutines();
    Open(true);
}

void Blinker::Open(bool open)
{
    const Vector3 shut = lashes ? Vector3(.5f, .01f, .5f) : Vector3(1.04f, .08f, 1); // without lashes, the flattened eyes form the line
    transform().SetLocalScale(open ? Vector3(1) : shut);
    if (lashes)
        lashes->SetActive(!open);
}

Routine Blinker::Blink()
{
    Random random(Random::NewSeed()); // its own generator, so that blinking doesn't change the game's random numbers
    while (true) {
        co_await Seconds(random.Range(least, most));
        Open(false);
        co_await Seconds(.1f);
        Open(true);
    }
}
}
