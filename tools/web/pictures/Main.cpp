// pictures FOLDER FILE…: renders the models and faces that these content files name, because phones have no models. Images among the files
// are photos, and are packed as such.
#include "engine/data/Mesh.h"
#include "engine/data/Resources.h"
#include "engine/platform/Installation.h"
#include "engine/render/Display.h"
#include "engine/render/Texture.h"

using namespace engine;

// Finds names such as `model:props/Gift`, up to the end of the value.
static void FindNames(std::string_view text, std::set<std::string>& names)
{
    for (const std::string_view start : {"model:", "face:"})
        for (size_t at = text.find(start); at != text.npos; at = text.find(start, at + 1)) {
            const std::string_view name = text.substr(at, text.find_first_of(",}]\n\"'#", at) - at);
            if (name.size() > start.size() && name[start.size()] != ' ') // `model: ` with a space is a keyword, not a picture's name
                names.emplace(name.substr(0, name.find_last_not_of(' ') + 1));
        }
}

// Gives mostly transparent pixels the colour of their neighbours: a colour edge there would take more bytes than the rest.
static void SpreadColors(Bitmap& picture, int minOpacity = 128)
{
    if (picture.width < 2 || picture.height < 2)
        return;
    Bitmap coarse = picture.Scaled(picture.width / 2, picture.height / 2);
    SpreadColors(coarse, 1);
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x)
            if (uint8_t* spot = picture.At(x, y); spot[3] < minOpacity)
                std::copy_n(coarse.At(std::min(x / 2, coarse.width - 1), std::min(y / 2, coarse.height - 1)), 3, spot);
}

// Takes a third of the size of a PNG: the colours, and below them the opacity.
static Bytes Pack(Bitmap picture)
{
    SpreadColors(picture);
    Bitmap both(picture.width, picture.height * 2);
    for (size_t i = 0; i < picture.pixels.size(); i += 4) {
        uint8_t *color = &both.pixels[i], *opacity = &both.pixels[picture.pixels.size() + i];
        for (int c = 0; c < 3; ++c) {
            color[c] = picture.pixels[i + c];
            opacity[c] = picture.pixels[i + 3];
        }
        color[3] = opacity[3] = 255;
    }
    return both.ToJpeg(85);
}

static bool Write(const std::string& path, const Bytes& file)
{
    return WriteFileAtomically(path, {reinterpret_cast<const char*>(file.data()), file.size()});
}

static int Fail(const std::string& problem)
{
    std::fprintf(stderr, "error: %s\n", problem.c_str());
    return 1;
}

int main(int count, char** words)
{
    const std::string folder = std::string(words[1]) + "/";
    std::set<std::string> names;
    for (int i = 2; i < count; ++i) {
        const std::string path = words[i], file = ReadFile(path).value_or("");
        if (path.ends_with(".png")) { // becomes a JPEG, but keeps its name: readers ignore the extension
            const auto picture = Bitmap::Decode({reinterpret_cast<const uint8_t*>(file.data()), file.size()});
            if (!picture)
                return Fail(path + " is not a PNG image");
            if (!Write(folder + path, picture->ToJpeg(85)))
                return Fail(folder + path + " cannot be written");
        } else
            FindNames(file, names);
    }
    Display::Open({.title = "Pictures", .isHidden = true});
    Display::quality = Display::Quality::Full; // rendered only once, so there is time even without a GPU
    Mesh::levelOfDetail = 1;
    for (const std::string& name : names) {
        const Ref<Sprite> picture = Resources::Load<Sprite>(name);
        if (!picture)
            continue; // whatever uses the name reports that it is missing
        picture->Prepare();
        if (const std::string path = folder + "portraits/" + name + ".jpg"; !Write(path, Pack(picture->texture->Read())))
            return Fail(path + " cannot be written");
    }
    return 0;
}
