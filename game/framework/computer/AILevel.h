#pragma once
#include "game/foundation/BRMonoBehaviour.h"

// AI players go for objects of their own AI level. They go for lower levels only if their `CanSeeLowerAILevel` is set, and never for higher
// ones.
struct IAILevel {
    virtual ~IAILevel() = default;
    virtual int32_t AILevelValue() const = 0;
    virtual void SetAILevelValue(int32_t level) = 0;
    virtual void RestoreAILevel() = 0; // back to the value at creation
};

// Limits which AI players go for an object and its children. Objects without an AI level attract all AI players.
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
