#include "Blinker.h"

namespace engine {
REGISTER(Blinker)

void Blinker::OnEnable() { StartRoutine(Blink()); }

void Blinker::OnDisable()
{
    StopRoutines();
    transform().SetLocalScale(Vector3(1));
}

Routine Blinker::Blink()
{
    Random random(Random::NewSeed()); // of its own: no blink may change the game
    while (true) {
        co_await Seconds(random.Range(least, most));
        transform().SetLocalScale({1.04f, .08f, 1});
        co_await Seconds(.1f);
        transform().SetLocalScale(Vector3(1));
    }
}
}
