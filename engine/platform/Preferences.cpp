#include "Preferences.h"
#include "engine/core/Log.h"
#include "Installation.h"
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <unistd.h>

namespace engine {
// The file that stores a text. Special characters in the name are escaped, so that no name can lead out of the folder.
static std::string FileOf(const char* kind, std::string_view name)
{
    std::string file = Installation::Folder() + "/" + kind + "/";
    for (const unsigned char c : name)
        if (std::isalnum(c) || c == '_' || c == '-')
            file += c;
        else {
            file += '%';
            file += "0123456789ABCDEF"[c >> 4];
            file += "0123456789ABCDEF"[c & 15];
        }
    return file;
}

static std::map<std::string, std::string, std::less<>> unsaved;

bool Preferences::Has(std::string_view name)
{
    return unsaved.find(name) != unsaved.end() || (!Installation::Folder().empty() && ReadFile(FileOf("preferences", name)));
}

std::string Preferences::Get(std::string_view name)
{
    if (const auto found = unsaved.find(name); found != unsaved.end())
        return found->second;
    return Installation::Folder().empty() ? "" : ReadFile(FileOf("preferences", name)).value_or("");
}

void Preferences::Set(std::string_view name, std::string text) { unsaved.insert_or_assign(std::string(name), std::move(text)); }

bool Preferences::Save()
{
    if (Installation::Folder().empty())
        return unsaved.empty();
    for (auto entry = unsaved.begin(); entry != unsaved.end();) {
        if (!WriteFileAtomically(FileOf("preferences", entry->first), entry->second)) {
            Log::Write(LogKind::Error, "the preference '" + entry->first + "' could not be saved");
            return false;
        }
        entry = unsaved.erase(entry);
    }
    return true;
}

namespace {
constexpr size_t KeySize = 32, NonceSize = 12, TagSize = 16;
using Cipher = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

const unsigned char* Raw(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }
unsigned char* Raw(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }

// One key for this user of this machine, made when it is first needed.
std::optional<std::string> EncryptionKey(bool make)
{
    const char *config = std::getenv("XDG_CONFIG_HOME"), *home = std::getenv("HOME");
    if (!(config && *config) && !(home && *home))
        return {};
    const std::string path = (config && *config ? std::string(config) : std::string(home) + "/.config") + "/going-bananas/key";
    std::optional<std::string> key = ReadFile(path);
    if (key && key->size() == KeySize)
        return key;
    if (!make)
        return {};
    std::string fresh(KeySize, '\0');
    const std::string own = path + " " + std::to_string(getpid());
    if (RAND_bytes(Raw(fresh), KeySize) != 1 || !WriteFileAtomically(own, fresh, true))
        return {};
    if (key) // the existing key is damaged
        unlink(path.c_str());
    // Television and phones may all run for the first time at the same moment. The first key that is written counts for all of them.
    [[maybe_unused]] const int isFirst = link(own.c_str(), path.c_str());
    unlink(own.c_str());
    return EncryptionKey(false);
}
}

std::string Secrets::Get(std::string_view name)
{
    if (Installation::Folder().empty())
        return "";
    const auto sealed = ReadFile(FileOf("secrets", name));
    const auto key = EncryptionKey(false);
    if (!sealed || !key || sealed->size() < NonceSize + TagSize)
        return "";
    const std::string_view nonce = std::string_view(*sealed).substr(0, NonceSize);
    std::string tag = sealed->substr(sealed->size() - TagSize);
    const std::string_view body = std::string_view(*sealed).substr(NonceSize, sealed->size() - NonceSize - TagSize);
    std::string text(body.size(), '\0');
    int length = 0;
    const Cipher cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    // The name is authenticated together with the text, so that one secret cannot be put in another's place.
    const bool isOurs = EVP_DecryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, Raw(std::string_view(*key)), Raw(nonce)) &&
                        EVP_DecryptUpdate(cipher.get(), nullptr, &length, Raw(name), name.size()) &&
                        EVP_DecryptUpdate(cipher.get(), Raw(text), &length, Raw(body), body.size()) &&
                        EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, TagSize, tag.data()) &&
                        EVP_DecryptFinal_ex(cipher.get(), Raw(text) + length, &length);
    return isOurs ? text : "";
}

bool Secrets::Set(std::string_view name, std::string_view text)
{
    if (Installation::Folder().empty())
        return false;
    const std::string file = FileOf("secrets", name);
    if (text.empty())
        return unlink(file.c_str()) == 0 || errno == ENOENT;
    const auto key = EncryptionKey(true);
    std::string nonce(NonceSize, '\0'), body(text.size(), '\0'), tag(TagSize, '\0');
    int length = 0;
    const Cipher cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    return key && RAND_bytes(Raw(nonce), NonceSize) == 1 &&
           EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, Raw(std::string_view(*key)), Raw(nonce)) &&
           EVP_EncryptUpdate(cipher.get(), nullptr, &length, Raw(name), name.size()) &&
           EVP_EncryptUpdate(cipher.get(), Raw(body), &length, Raw(text), text.size()) &&
           EVP_EncryptFinal_ex(cipher.get(), Raw(body) + length, &length) &&
           EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, TagSize, tag.data()) &&
           WriteFileAtomically(file, nonce + body + tag, true);
}
}
