#pragma once

namespace engine {
// Engine version, shown to developers on the television. Increase it when content written for an older version no longer loads.
inline constexpr const char* Version = "1.0";
}
