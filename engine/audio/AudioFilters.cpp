#include "AudioFilters.h"

namespace engine {
REGISTER(LowPassFilter)
REGISTER(HighPassFilter)
REGISTER(ChorusFilter)
REGISTER(DistortionFilter)
REGISTER(EchoFilter)
REGISTER(ReverbFilter)
}
