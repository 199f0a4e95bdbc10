#pragma once
#include "game/foundation/BRMonoBehaviour.h"

// Computer players go for things of their own level, for lower ones only where they are allowed to see them, and never for higher ones.
struct IAILevel {
    virtual ~IAILevel() = default;
    virtual int32_t AILevelValue() const = 0;
    virtual void SetAILevelValue(int32_t level) = 0;
    virtual void RestoreAILevel() = 0; // as it was when the level started
};

// On things in a level: what has none is for everybody.
class AILevel : public BRGameObject, public IAILevel {
public:
    int32_t AILevelValue() const override { return m_AILevelValue; }
    void SetAILevelValue(int32_t level) override { m_AILevelValue = level; }
    void RestoreAILevel() override { m_AILevelValue = m_OriginalAILevel; }

    void OnCreate() override;

private:
    int32_t m_AILevelValue = 0;
    int32_t m_OriginalAILevel = 0;

    CLASS(AILevel, BRGameObject, m_AILevelValue)
};
