#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <span>
#include <vector>

// The perceived loudness of a sound at 48 kHz: its loudest tenth of a second, in decibels below full scale. Frequencies are weighted as in
// broadcasting (ITU-R BS.1770); without that, booms would be too soft and hisses too loud.
class Loudness {
public:
    explicit Loudness(int channels) : m_Filters(2 * channels) {}

    // One value for each channel.
    void Add(std::span<const float> frame)
    {
        double power = 0;
        for (size_t i = 0; i < frame.size(); ++i) {
            const double value = m_Filters[2 * i + 1](m_Filters[2 * i](frame[i], Treble), Bass);
            power += value * value / frame.size();
            m_Peak = std::max(m_Peak, std::abs(frame[i]));
        }
        m_Sum += power;
        m_All += power;
        ++m_Frames;
        if (m_Window.size() < Length)
            m_Window.push_back(power);
        else {
            m_Sum -= m_Window[m_At];
            m_Window[m_At] = power;
            m_At = (m_At + 1) % Length;
        }
        m_Loudest = std::max(m_Loudest, m_Sum);
    }
    double Momentary() const { return m_Sum / Length; } // the power of the last tenth of a second
    // average over the whole sound, for music
    float Mean() const { return 10 * std::log10(m_All / std::max<int64_t>(1, m_Frames) + 1e-12); }
    float Decibels() const { return 10 * std::log10(m_Loudest / Length + 1e-12); }
    float Peak() const { return 20 * std::log10(m_Peak + 1e-6f); }

private:
    struct Weights {
        double b0, b1, b2, a1, a2;
    };
    static constexpr Weights Treble{1.53512485958697, -2.69169618940638, 1.19839281085285, -1.69065929318241, .73248077421585};
    static constexpr Weights Bass{1, -2, 1, -1.99004745483398, .99007225036621};
    struct Filter {
        double one = 0, two = 0;
        double operator()(double in, const Weights& weights)
        {
            const double out = weights.b0 * in + one;
            one = weights.b1 * in - weights.a1 * out + two;
            two = weights.b2 * in - weights.a2 * out;
            return out;
        }
    };
    static constexpr size_t Length = 4800;

    std::vector<Filter> m_Filters;
    std::vector<double> m_Window;
    size_t m_At = 0;
    double m_Sum = 0, m_Loudest = 0, m_All = 0;
    int64_t m_Frames = 0;
    float m_Peak = 0;
};
