#include "Bench.h"
#include "tests/engine/net/Browser.h"

using namespace party;

namespace {
struct Latencies {
    std::vector<double> toHandler; // seconds from the button's call to the host's handler
    int atOnce = 0;                // handled in the first frame that began after the press
};

// Runs a host at 60 frames per second, and a player who presses at random times.
Latencies MeasurePresses(int count, const char* way)
{
    Ref<Television> television = NewTelevision();
    Ref<Phone> phone = NewPhone(television, way);
    Until([&] { return phone->IsClientConnected() && !television->phones.empty(); });

    Latencies latencies;
    double pressed = 0;
    int frames = 0;
    television->whenPressed = [&](ConnectionPtr, int32_t) {
        latencies.toHandler.push_back(Now() - pressed);
        latencies.atOnce += frames == 1;
    };
    Random random(1);
    double nextFrame = Now();
    for (int i = 0; i < count; ++i) {
        const double press = Now() + random.Range(0.f, .98f) * (nextFrame - Now());
        Sleep(press - Now());
        pressed = Now();
        phone->host->Send(Press, Number(i));
        for (frames = 1; static_cast<int>(latencies.toHandler.size()) <= i; ++frames) {
            Sleep(nextFrame - Now());
            NetworkManager::Deliver();
            nextFrame += Time::step;
        }
    }
    Destroy(phone->object);
    Destroy(television->object);
    Frame::Run();
    std::sort(latencies.toHandler.begin(), latencies.toHandler.end());
    return latencies;
}
}

BENCH("a press from a phone program to the host's handler", "8.2 ms, 1 frame")
{
    const Latencies latencies = MeasurePresses(200, party::transports[0]);
    return bench::Milliseconds(latencies.toHandler[100]) + Format(", {0:0.0} % in the next frame", latencies.atOnce / 2.);
}

BENCH("a press from a phone's browser to the host's handler", "8.7 ms, 1 frame")
{
    const Page page;
    const Latencies latencies = MeasurePresses(200, party::transports[1]);
    return bench::Milliseconds(latencies.toHandler[100]) + Format(", {0:0.0} % in the next frame", latencies.atOnce / 2.);
}
