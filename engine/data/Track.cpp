#include "Track.h"
#include <charconv>

namespace engine {
std::vector<std::string_view> SplitWords(std::string_view text)
{
    std::vector<std::string_view> words;
    for (size_t at = 0; (at = text.find_first_not_of(" \t\n", at)) != text.npos;) {
        const bool isQuoted = text[at] == '"';
        at += isQuoted;
        const size_t end = std::min(isQuoted ? text.find('"', at) : text.find_first_of(" \t\n", at), text.size());
        words.push_back(text.substr(at, end - at));
        at = end + isQuoted;
    }
    return words;
}

std::optional<float> ParseNumber(std::string_view word)
{
    float number = 0;
    if (word.starts_with('+'))
        word.remove_prefix(1);
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
    if (error != std::errc() || end != word.data() + word.size() || !std::isfinite(number))
        return {};
    return number;
}

std::optional<Ease> ParseEase(std::string_view word)
{
    static constexpr std::pair<std::string_view, Ease> eases[] = {{"smooth", Ease::Smooth}, {"linear", Ease::Linear},
                                                                  {"in", Ease::In},         {"out", Ease::Out},
                                                                  {"inOut", Ease::InOut},   {"inOutQuint", Ease::InOutQuint},
                                                                  {"back", Ease::Back},     {"spring", Ease::Spring},
                                                                  {"bounce", Ease::Bounce}, {"step", Ease::Step}};
    for (const auto& [name, ease] : eases)
        if (name == word)
            return ease;
    return {};
}

static TrackKey ReadTrackKey(std::string_view text)
{
    TrackKey key;
    key.value = SplitWords(text);
    std::vector<std::string_view>& words = key.value;
    if (words.empty())
        throw Error("a key is missing between two commas");
    const auto seconds = [](std::string_view word) {
        const auto number = ParseNumber(word);
        if (!number || *number < 0)
            throw Error("'" + std::string(word) + "' is not a time in seconds");
        return *number;
    };
    if (words[0] == "hold") {
        if (words.size() != 2)
            throw Error("'hold' needs a time, such as 'hold .2'");
        key.seconds = seconds(words[1]);
        words.clear();
        return key;
    }
    // True also for a misspelt time, such as "1s", so that the error names it.
    const auto isTime = [](std::string_view word) { return ParseNumber(word) || word.find_first_of(".0123456789") == 0; };
    // "in .5 in": the ease may have the same name as the word before the time.
    for (size_t i = words.size(); i-- > 1;)
        if (words[i] == "in" && i + 1 < words.size() && isTime(words[i + 1])) {
            key.seconds = seconds(words[i + 1]);
            if (i + 2 < words.size()) {
                const auto ease = ParseEase(words[i + 2]);
                if (!ease || i + 3 < words.size())
                    throw Error("'" + std::string(words.back()) + "' is not an ease such as 'linear'");
                key.ease = *ease;
            }
            words.resize(i);
            break;
        }
    if (words.back() == "in")
        throw Error("'in' needs a time, such as 'in .5'");
    return key;
}

std::vector<TrackKey> ReadTrack(std::string_view text)
{
    std::vector<TrackKey> keys;
    for (size_t at = 0; at <= text.size();) {
        const size_t end = std::min(text.find(',', at), text.size());
        keys.push_back(ReadTrackKey(text.substr(at, end - at)));
        at = end + 1;
    }
    if (keys.front().value.empty())
        throw Error("a track cannot begin with 'hold'");
    return keys;
}

ValueCurve ReadCurve(std::string_view text)
{
    ValueCurve curve;
    float time = 0;
    for (const TrackKey& key : ReadTrack(text)) {
        time += key.seconds;
        const float value = key.value.empty() ? curve.keys.back().value : ParseSingleValue(key, ParseNumber, "number");
        curve.keys.push_back({time, value, 0, 0, key.ease});
    }
    curve.SmoothSlopes();
    return curve;
}
}
