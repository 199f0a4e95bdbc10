#include "Spectrum.h"
#include "engine/audio/SoundReader.h"
#include "engine/data/Files.h"
#include "Strip.h"
#include <complex>

using namespace engine;

// Fast Fourier transform for power-of-two sizes.
static void FindFrequencies(std::vector<std::complex<float>>& values)
{
    const size_t count = values.size();
    for (size_t i = 1, j = 0; i < count; ++i) {
        size_t bit = count / 2;
        for (; j & bit; bit /= 2)
            j ^= bit;
        j ^= bit;
        if (i < j)
            std::swap(values[i], values[j]);
    }
    for (size_t length = 2; length <= count; length *= 2) {
        const std::complex<float> turn = std::polar(1.f, -2 * glm::pi<float>() / length);
        for (size_t at = 0; at < count; at += length) {
            std::complex<float> factor = 1;
            for (size_t i = 0; i < length / 2; ++i, factor *= turn) {
                const auto even = values[at + i], odd = values[at + i + length / 2] * factor;
                values[at + i] = even + odd;
                values[at + i + length / 2] = even - odd;
            }
        }
    }
}

namespace sheets {
void Dot(Bitmap& picture, int x, int y, Color color)
{
    if (x < 0 || y < 0 || x >= picture.width || y >= picture.height)
        return;
    uint8_t* to = picture.At(x, y);
    for (float part : {color.r, color.g, color.b, 1.f})
        *to++ = 255 * Clamp01(part);
}

void PaintSpectrum(Bitmap& picture, const Samples& sound, Area area)
{
    constexpr float lowest = 40, highest = 16000;
    const int64_t frames = sound.Frames();
    const int length = frames < MixRate * 3 ? 1024 : 4096; // short sounds need a finer time resolution
    std::vector<std::complex<float>> values(length);
    for (int x = 0; x < area.width; ++x) {
        const int64_t middle = frames * (x + .5) / area.width;
        for (int i = 0; i < length; ++i) {
            const int64_t at = middle - length / 2 + i;
            const float window = .5f - .5f * std::cos(2 * glm::pi<float>() * i / length);
            values[i] = at < 0 || at >= frames ? 0 : window * (sound[at * sound.channels] + sound[(at + 1) * sound.channels - 1]) / 2;
        }
        FindFrequencies(values);
        for (int y = 0; y < area.height; ++y) {
            const auto bin = [&](float row) { return lowest * std::pow(highest / lowest, 1 - row / area.height) * length / MixRate; };
            const int from = bin(y + 1), to = std::max<int>(from + 1, bin(y));
            float power = 0;
            for (int i = from; i < to; ++i)
                power = std::max(power, std::norm(values[i]));
            const float heat = Clamp01((20 * std::log10(4 * std::sqrt(power) / length + 1e-6f) + 70) / 65);
            Dot(picture, area.x + x, area.y + y, {heat * 1.8f, heat * 2 - .8f, heat < .5f ? heat : heat * 4 - 3});
        }
    }
    for (float line : {100.f, 1000.f, 2000.f, 5000.f, 10000.f})
        for (int x = 0; x < area.width; x += 4)
            Dot(picture, area.x + x, area.y + area.height * (1 - std::log(line / lowest) / std::log(highest / lowest)), {.5f, .6f, .5f});
}
}

// Spectrograms of clips, four in a row: `./test sheet spectrum GEN_Hit-1 GEN_Jump-1`. A single clip, such as a song, fills the whole image.
SHEET("spectrum")
{
    constexpr int width = 1600, height = 280;
    const int count = words.size() - 1, columns = std::clamp(count, 1, 4);
    Bitmap picture(width, (count + columns - 1) / columns * height, {.2f, .2f, .2f, 1});
    for (int i = 0; i < count; ++i) {
        std::shared_ptr<const Samples> sound;
        for (const char* bundle : {"AudioServer", "AudioServer_en-gb"})
            if (const std::string path = Files::Find("Bundles/" + std::string(bundle) + "/" + words[i + 1] + ".ogg"); !path.empty())
                sound = DecodeSound(path);
        if (!sound)
            throw Error("there is no sound clip '" + words[i + 1] + "'");
        const int share = width / columns;
        sheets::PaintSpectrum(picture, *sound, {i % columns * share, i / columns * height, share - 4, height - 4});
    }
    sheets::Save("spectrum " + words[1], picture);
}
