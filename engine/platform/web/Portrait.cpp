// The phones' page contains no 3D models. It shows images of them, which were rendered when the page was built (tools/web/pictures).
#include "engine/core/Core.h"
#include "engine/data/AssetFolder.h"
#include "engine/render/Texture.h"
#include "PackedFiles.h"

namespace engine {
namespace {
// The upper half of the file's image holds the colours, the lower half their opacity.
class PackedPortrait : public Sprite {
public:
    explicit PackedPortrait(std::string_view file) : m_File(file) {}
    void Prepare() override
    {
        if (texture)
            return;
        const Bitmap both = Bitmap::Decode({reinterpret_cast<const uint8_t*>(m_File.data()), m_File.size()}).value_or(Bitmap(1, 2));
        Bitmap picture = both.Part(0, 0, both.width, both.height / 2);
        constexpr int nothing = 8, all = 247; // opacities that count as 0 and 255, because compression leaves artefacts
        for (size_t i = 0; i < picture.pixels.size(); i += 4) {
            const int seen = both.pixels[picture.pixels.size() + i];
            picture.pixels[i + 3] = std::clamp((seen - nothing) * 255 / (all - nothing), 0, 255);
        }
        texture = New<Texture>(picture);
    }

private:
    std::string_view m_File;
};

Sprite* FindPortrait(std::string_view name)
{
    const auto file = PackedFiles::Find("portraits/" + std::string(name) + ".jpg");
    return file ? new PackedPortrait(*file) : nullptr;
}
const AssetFolder<Sprite> portraits("portraits", FindPortrait);
}
}
