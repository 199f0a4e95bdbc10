#pragma once
#include "engine/data/Registry.h"

using namespace engine;

// For developers: goes through the game's languages while it runs.
class LanguageChooser : public Component {
public:
    void ChooseNext();

    CLASS(LanguageChooser, Component)
};
