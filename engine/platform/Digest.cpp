#include "Digest.h"
#include "engine/core/Object.h"
#include <openssl/evp.h>
#include <openssl/hmac.h>

namespace engine {
static std::string Hex(const unsigned char* bytes, size_t count)
{
    std::string text;
    for (size_t i = 0; i < count; ++i) {
        text += "0123456789abcdef"[bytes[i] >> 4];
        text += "0123456789abcdef"[bytes[i] & 15];
    }
    return text;
}

std::string Digest::Md5(std::string_view text)
{
    unsigned char result[EVP_MAX_MD_SIZE];
    unsigned length = 0;
    if (!EVP_Digest(text.data(), text.size(), result, &length, EVP_md5(), nullptr))
        throw Error("OpenSSL cannot calculate MD5 hashes on this machine");
    return Hex(result, length);
}

std::string Digest::HmacSha1(std::string_view key, std::string_view text)
{
    unsigned char result[EVP_MAX_MD_SIZE];
    unsigned length = 0;
    if (!HMAC(EVP_sha1(), key.data(), key.size(), reinterpret_cast<const unsigned char*>(text.data()), text.size(), result, &length))
        throw Error("OpenSSL cannot calculate SHA-1 signatures on this machine");
    return Hex(result, length);
}

std::string Digest::Base64(std::string_view bytes)
{
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');
    text.resize(
        EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()), reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size()));
    return text;
}
}
