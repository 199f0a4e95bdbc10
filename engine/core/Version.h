#pragma once

namespace engine {
// Of the engine, as developers read it on the television. Rises when content that was written for an older one no longer loads.
inline constexpr const char* Version = "1.0";
}
