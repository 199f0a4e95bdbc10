#pragma once

namespace engine {
class Mixer;

// The machine's sound output: asks the mixer for more on a thread of its own.
struct Device {
    static bool Open(Mixer& mixer); // false: there is none
    static void Close();
};
}
