#include "Sheet.h"
#include "tests/watch/ListenToSounds.h"

// ./test sheet sounds [WORD …]: loudness, length and loop seam of every sound, or of those whose names contain a word.
SHEET("sounds")
{
    std::printf("%-52s %8s %8s %6s %6s %6s %6s %6s %6s %5s\n", "", "seconds", "loudness", "mean", "peak", "onset", "harsh", "deep", "end",
                "seam");
    int faulty = 0;
    for (const HeardSound& sound : ListenToSounds()) {
        const bool isWanted = words.size() < 2 || std::any_of(
                                                      words.begin() + 1, words.end(),
                                                      [&](const std::string& word) { return sound.clip.find(word) != std::string::npos; });
        if (!isWanted)
            continue;
        const std::string faults = sound.Faults();
        faulty += !faults.empty();
        std::printf("%-52s %8.3f %8.1f %6.1f %6.1f %6.3f %6.2f %6.1f %6.0f %5s%s%s\n", sound.clip.c_str(), sound.Seconds(), sound.loudness,
                    sound.mean, sound.peak, sound.onset, sound.harsh, sound.deep, sound.end,
                    sound.loops ? std::to_string(sound.seam).substr(0, 4).c_str() : "",
                    faults.empty() ? "" : "  <- out of range:", faults.c_str());
    }
    std::printf("%d sounds are out of range\n", faulty);
}
