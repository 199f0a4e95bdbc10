#include "Speech.h"
#include <algorithm>
#include <cmath>
#include <cstring>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {
// Runs a program and returns its standard output.
std::string OutputOf(std::vector<std::string> command)
{
    int ends[2];
    if (pipe(ends) != 0)
        throw Mistake("cannot create a pipe to " + command[0]);
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, ends[1], 1);
    posix_spawn_file_actions_addclose(&actions, ends[0]);
    posix_spawn_file_actions_addclose(&actions, ends[1]);
    std::vector<char*> words;
    for (std::string& word : command)
        words.push_back(word.data());
    words.push_back(nullptr);
    pid_t child;
    const int failed = posix_spawnp(&child, words[0], &actions, nullptr, words.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    close(ends[1]);
    std::string output;
    char buffer[65536];
    for (ssize_t count; !failed && (count = read(ends[0], buffer, sizeof buffer)) > 0;)
        output.append(buffer, count);
    close(ends[0]);
    int status = 1;
    if (!failed)
        waitpid(child, &status, 0);
    if (status != 0)
        throw Mistake(command[0] + " has failed: if it is missing, run tools/setup to install it");
    return output;
}

// The length in the WAV header is wrong: the sound lasts until the end of the data.
Track FromWav(const std::string& wav, int& rate)
{
    const size_t data = wav.find("data");
    if (data == wav.npos || data < 28)
        throw Mistake("the output of espeak-ng is not a WAV file");
    std::memcpy(&rate, wav.data() + 24, 4);
    Track track((wav.size() - data - 8) / 2);
    for (size_t i = 0; i < track.size(); ++i) {
        int16_t value;
        std::memcpy(&value, wav.data() + data + 8 + 2 * i, 2);
        track[i] = value / 32768.f;
    }
    return track;
}

void TrimSilence(Track& track)
{
    const auto isHeard = [](float value) { return std::abs(value) > .006f; };
    const auto from = std::find_if(track.begin(), track.end(), isHeard);
    const auto to = std::find_if(track.rbegin(), track.rend(), isHeard).base();
    track = from < to ? Track(from, to) : Track();
}

void FadeEnd(Track& track) // the speech program ends words abruptly
{
    const size_t fade = std::min<size_t>(track.size(), Rate / 25);
    for (size_t i = 0; i < fade; ++i)
        track[track.size() - 1 - i] *= i / float(fade);
}

// The speech program sounds monotonous, so its pitch is bent: a cheer leaps up and falls, a question rises, a plain sentence sinks.
double Melody(char end, double part)
{
    const double hop = .35 * std::sin(part * 14);
    if (end == '?')
        return part < .5 ? -.4 * std::sin(part * 3.14159) : -.4 + 2.6 * (part - .5) + hop;
    if (end == '!')
        return part < .35 ? part / .35 : 1 - 1.7 * (part - .35) / .65 + hop * part;
    return .5 - 1.2 * part + hop;
}

std::string Escaped(const std::string& text)
{
    std::string escaped;
    for (char letter : text)
        escaped += letter == '&' ? "&amp;" : letter == '<' ? "&lt;" : std::string(1, letter);
    return escaped;
}

std::vector<Sentence> Split(const std::string& text)
{
    std::vector<Sentence> sentences;
    for (size_t from = 0; from < text.size();) {
        size_t to = text.find_first_of(".!?", from);
        to = to == text.npos ? text.size() : text.find_first_not_of(".!?", to);
        to = std::min(to, text.size());
        sentences.push_back({text.substr(from, to - from)});
        from = std::min(text.find_first_not_of(' ', to), text.size());
    }
    return sentences;
}
}

Track Speak(const Speaker& speaker, const std::string& text, std::vector<Sentence>* sentences)
{
    Track all;
    std::vector<Sentence> parts = Split(text);
    for (Sentence& sentence : parts) {
        // A larger throat is simulated by playing the speech slower, so the speech program has to speak faster.
        const int speed = std::clamp<int>(speaker.speed * speaker.size, 80, 450);
        int rate;
        Track track = FromWav(
            OutputOf({"espeak-ng", "--stdout", "-v", speaker.voice, "-p", std::to_string(speaker.pitch), "-s", std::to_string(speed), "-a",
                      "100", "-m", "--", "<prosody range=\"200%\">" + Escaped(sentence.text) + "</prosody>"}),
            rate);
        TrimSilence(track);
        const double normal = rate / double(Rate) / speaker.size;
        track =
            Resample(track, [&](double part) { return normal * std::pow(2., speaker.lively * Melody(sentence.text.back(), part) / 12); });
        FadeEnd(track);
        if (!all.empty())
            all.resize(all.size() + Rate / 5);
        sentence.from = all.size() / float(Rate);
        all.insert(all.end(), track.begin(), track.end());
        sentence.to = all.size() / float(Rate);
    }
    if (sentences)
        *sentences = parts;
    return all;
}
