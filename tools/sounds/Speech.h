#pragma once
#include "Synth.h"

struct Sentence {
    std::string text;
    float from = 0, to = 0; // seconds
};

// Says the text sentence by sentence.
Track Speak(const Speaker& speaker, const std::string& text, std::vector<Sentence>* sentences = nullptr);
