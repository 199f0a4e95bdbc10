#pragma once
#include "engine/core/Standard.h"

namespace engine {
// Hashes and encodings for signed requests.
struct Digest {
    static std::string Md5(std::string_view text);                            // lower-case hex
    static std::string HmacSha1(std::string_view key, std::string_view text); // lower-case hex
    static std::string Base64(std::string_view bytes);
};
}
