#include "Samples.h"

namespace engine {
// The last moments of a loop go over into what precedes its start.
void CloseLoop(Samples& samples)
{
    constexpr int64_t blend = 512;
    std::vector<int16_t>& values = samples.values;
    const int64_t first = LoopMargin * samples.channels, last = values.size() - first, count = blend * samples.channels;
    for (int64_t i = 0; i < count; ++i)
        values[last - count + i] += (values[first - count + i] - values[last - count + i]) * (i / samples.channels + 1) / blend;
    values.resize(last);
    values.erase(values.begin(), values.begin() + first);
}
}
