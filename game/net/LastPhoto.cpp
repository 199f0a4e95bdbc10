#include "LastPhoto.h"
#include "engine/platform/Preferences.h"

using namespace engine;

static constexpr const char* storedPhoto = "Photo";

// Preferences are texts: two letters for each byte, from a to p.
std::vector<uint8_t> LastPhoto::Load()
{
    const std::string text = Preferences::Get(storedPhoto);
    std::vector<uint8_t> photo(text.size() / 2);
    for (size_t i = 0; i < photo.size(); ++i)
        photo[i] = static_cast<uint8_t>((text[2 * i] - 'a') << 4 | ((text[2 * i + 1] - 'a') & 15));
    return photo;
}

void LastPhoto::Save(const std::vector<uint8_t>& photo)
{
    std::string text;
    for (uint8_t byte : photo)
        text += {static_cast<char>('a' + (byte >> 4)), static_cast<char>('a' + (byte & 15))};
    Preferences::Set(storedPhoto, std::move(text));
    Preferences::Save();
}
