#pragma once
#include "engine/core/Core.h"
#include "engine/data/Registry.h"

using namespace engine;

// Component of an ape's body: when the ape is frightened, it turns paler and its fur stands on end. Its animation sets `m_Fright`.
class FrightenedFur : public Component {
public:
    void OnAfterFrame() override;

private:
    float m_Fright = 0;    // 0 … 1
    float m_Length = .06f; // metres: length of the fur at full fright
    float m_Pallor = .75f; // how much of the belly's light colour the fur takes on at full fright

    float m_Shown = 0;

    CLASS(FrightenedFur, Component, m_Fright, m_Length, m_Pallor)
};
