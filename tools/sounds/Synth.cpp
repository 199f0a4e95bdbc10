#include "Synth.h"
#include <algorithm>
#include <cmath>

namespace {
constexpr double TwoPi = 6.283185307179586;

// Struck sounds start abruptly and decay, swelling ones rise and fall, flat ones only fade in and out.
float ShapeAt(Shape shape, float part, float seconds)
{
    const float now = part * seconds, left = seconds - now;
    const float edge = std::min(1.f, std::min(now / .002f, left / .008f));
    if (shape == Shape::Hit)
        return edge * std::exp(-6 * part);
    if (shape == Shape::Swell)
        return std::pow(std::sin(3.14159265f * part), 2.f);
    return std::min(1.f, std::min(now / .012f, left / .03f));
}

// The frequency of a glide after `part` of its duration. Interpolates the pitch, because ears hear steps of pitch, not of frequency.
double GlideAt(const std::vector<float>& glide, double part)
{
    if (glide.size() == 1)
        return glide[0];
    const double place = std::clamp(part, 0., 1.) * (glide.size() - 1);
    const size_t step = std::min<size_t>(place, glide.size() - 2);
    return glide[step] * std::pow(glide[step + 1] / glide[step], place - step);
}

// Smooths the corners of saw and pulse waves. Without this, aliasing makes them sound like a bad telephone.
double Corner(double phase, double step)
{
    if (phase < step) {
        const double t = phase / step;
        return t + t - t * t - 1;
    }
    if (phase > 1 - step) {
        const double t = (phase - 1) / step;
        return t * t + t + t + 1;
    }
    return 0;
}

double WaveAt(Wave wave, double phase, double step)
{
    switch (wave) {
    case Wave::Sine:
        return std::sin(phase * TwoPi);
    case Wave::Triangle: // its first four partials
        return .81 * (std::sin(phase * TwoPi) - std::sin(3 * phase * TwoPi) / 9 + std::sin(5 * phase * TwoPi) / 25 -
                      std::sin(7 * phase * TwoPi) / 49);
    case Wave::Saw:
        return .6 * (2 * phase - 1 - Corner(phase, step));
    case Wave::Pulse: {
        const double other = std::fmod(phase + .7, 1.);
        return .5 * ((phase < .3 ? 1 : -1) + Corner(phase, step) - Corner(other, step) + .4);
    }
    }
    return 0;
}

// Wanders between −1 and 1.
class Wander {
public:
    Wander(Chance& chance, float perSecond) : m_Chance(chance), m_Step(perSecond / Rate) {}
    float operator()()
    {
        m_At += m_Step;
        if (m_At >= 1) {
            m_At -= 1;
            m_From = m_To;
            m_To = m_Chance.Range(-1, 1);
        }
        const float smooth = m_At * m_At * (3 - 2 * m_At);
        return m_From + (m_To - m_From) * smooth;
    }

private:
    Chance& m_Chance;
    const float m_Step;
    float m_At = 1, m_From = 0, m_To = 0;
};

// Blends the samples beyond the end into the beginning, so that the loop is seamless.
void MakeSeamless(Track& track, size_t loopFrames)
{
    const size_t beyond = track.size() - loopFrames;
    for (size_t i = 0; i < beyond; ++i) {
        const float part = (i + .5f) / beyond;
        track[i] = track[i] * std::sin(part * 1.5707963f) + track[loopFrames + i] * std::cos(part * 1.5707963f);
    }
    track.resize(loopFrames);
}
}

Chance::Chance(std::string_view name) : m_State(14695981039346656037u)
{
    for (unsigned char letter : name)
        m_State = (m_State ^ letter) * 1099511628211u;
}

float Chance::Value()
{
    m_State += 0x9E3779B97F4A7C15u;
    uint64_t mixed = m_State;
    mixed = (mixed ^ mixed >> 30) * 0xBF58476D1CE4E5B9u;
    mixed = (mixed ^ mixed >> 27) * 0x94D049BB133111EBu;
    return ((mixed ^ mixed >> 31) >> 40) / float(1 << 24);
}

float FromDecibels(float decibels) { return std::pow(10.f, decibels / 20); }

LowPass::LowPass(float frequency) : m_G(std::tan(3.14159265f * std::min(frequency, 22000.f) / Rate)), m_A(1 / (1 + m_G * (m_G + 1.4142f)))
{
}

float LowPass::operator()(float in)
{
    const float difference = in - low, newBand = m_A * (band + m_G * difference), newLow = low + m_G * newBand;
    band = 2 * newBand - band;
    low = 2 * newLow - low;
    return newLow;
}

Track MakeTone(const Layer& layer, float shift, float stretch, size_t loopFrames, Chance& chance)
{
    const float seconds = loopFrames ? loopFrames / float(Rate) : layer.time * stretch;
    const double pitch = std::pow(2., shift / 12);
    Track track(seconds * Rate);
    Wander wander(chance, 22);
    LowPass soft(layer.soft > 0 ? layer.soft * pitch : 22000);

    // A loop must contain a whole number of vibrato periods.
    const double rate = loopFrames ? std::max(1.f, std::round(layer.rate * seconds)) / seconds : layer.rate;
    double whole = 1;
    if (loopFrames) {
        double swings = 0;
        for (size_t i = 0; i < track.size(); ++i)
            swings += GlideAt(layer.glide, i / double(track.size())) * pitch *
                      std::pow(2., layer.vibrato * std::sin(i * rate * TwoPi / Rate) / 12) / Rate;
        whole = std::round(swings) / swings;
    }

    double phase = 0;
    for (size_t i = 0; i < track.size(); ++i) {
        const double part = i / double(track.size());
        const double bend = layer.vibrato * std::sin(i * rate * TwoPi / Rate) + (layer.wobble > 0 ? layer.wobble * wander() : 0);
        const double step = GlideAt(layer.glide, part) * pitch * whole * std::pow(2., bend / 12) / Rate;
        float value = WaveAt(layer.wave, phase, step);
        if (layer.soft > 0)
            value = soft(value);
        track[i] = loopFrames ? value : value * ShapeAt(layer.shape, part, seconds);
        phase += step;
        phase -= std::floor(phase);
    }
    return track;
}

Track MakeNoise(const Layer& layer, float shift, float stretch, size_t loopFrames, Chance& chance)
{
    const float seconds = loopFrames ? loopFrames / float(Rate) : layer.time * stretch;
    const size_t beyond = loopFrames ? std::min<size_t>(loopFrames / 2, Rate / 2) : 0;
    const double pitch = std::pow(2., shift / 12);
    const float width = std::max(.1f, layer.width), damping = 2 * std::sinh(width * .34657f); // damping for a band of `width` octaves
    Track track(seconds * Rate + beyond);
    float one = 0, two = 0, oneMore = 0, twoMore = 0;
    Wander wander(chance, layer.flutter);
    float flutter = 0, g = 0;
    const float flutterStep = (loopFrames ? std::round(layer.flutter * seconds) / seconds : layer.flutter) / Rate;

    for (size_t i = 0; i < track.size(); ++i) {
        const double part = i / double(track.size() - beyond);
        if (i % 32 == 0)
            g = std::tan(3.14159265f * std::min(20000., GlideAt(layer.glide, part) * pitch) / Rate);
        // Two band-passes in a row: one alone lets too much hiss through.
        const auto band = [&](float in, float& memory, float& other) {
            const float a = 1 / (1 + g * (g + damping)), middle = a * (memory + g * (in - other)), low = other + g * middle;
            memory = 2 * middle - memory;
            other = 2 * low - other;
            return middle * damping;
        };
        float value = band(band(chance.Range(-1, 1), one, two), oneMore, twoMore) / std::sqrt(g * width + .002f);
        if (layer.flutter > 0) { // each click is a little louder or softer than the last
            flutter += flutterStep;
            flutter -= std::floor(flutter);
            value *= std::exp(-5 * flutter) * (loopFrames ? 1 : 1 + .4f * wander());
        }
        track[i] = loopFrames ? value : value * ShapeAt(layer.shape, part, seconds);
    }
    if (loopFrames)
        MakeSeamless(track, loopFrames);
    return track;
}

Track Resample(const Track& track, const std::function<double(double part)>& speed)
{
    const auto at = [&](int64_t i) { return i >= 0 && i < int64_t(track.size()) ? track[i] : 0.f; };
    Track result;
    for (double place = 0; place < track.size(); place += speed(place / track.size())) {
        const int64_t frame = place;
        const float t = place - frame, a = at(frame - 1), b = at(frame), c = at(frame + 1), d = at(frame + 2);
        result.push_back(b + .5f * t * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a))));
    }
    return result;
}

Track Resample(const Track& track, double speed)
{
    return speed == 1 ? track : Resample(track, [=](double) { return speed; });
}
