#pragma once
#include "engine/core/Core.h"
#include "engine/data/Registry.h"

using namespace engine;

// On an ape's body. Frightened, it turns paler and its fur stands on end. Its animation says how much.
class FrightenedFur : public Component {
public:
    void OnAfterFrame() override;

private:
    float m_Fright = 0;    // 0 … 1
    float m_Length = .06f; // metres, of the fur
    float m_Pallor = .75f; // light that it gets

    float m_Shown = 0;

    CLASS(FrightenedFur, Component, m_Fright, m_Length, m_Pallor)
};
