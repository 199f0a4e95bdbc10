#pragma once
#include "BasePuppetBehaviour.h"
#include "engine/animation/StateBehaviour.h"

class ServerPlayer;

// Belongs to a state of an animator controller: how stiff an ape is during that state. It holds pairs of muscle and pin weights, for groups
// of muscles or for single bones. They only affect apes that are thrown, hang or wobble: all others follow their animation exactly.
template<class Key>
class RagdollWeights : public StateBehaviour {
public:
    Delegate<Ref<RagdollWeights>, const StateInfo&> StateEnteredEvent, StateExitedEvent;

    const std::vector<Vector2>& GetWeights() const { return m_Weights; }
    bool RestoreAfterExit() const { return m_RestoreAfterExit; } // restores the previous weights when the state is left
    std::map<Key, Vector2> AsMap() const;
    void SetWeight(Key key, Vector2 weight);

    void OnStateEnter(Animator&, const StateInfo& state, int) override { StateEnteredEvent(this, state); }
    void OnStateExit(Animator&, const StateInfo& state, int) override { StateExitedEvent(this, state); }

protected:
    void Remove(Key key);
    void Replace(Key original, Key replacement); // keeps the weight

    std::vector<Key> m_Keys;
    std::vector<Vector2> m_Weights; // one for each key
    bool m_RestoreAfterExit = false;
};

class GubboMuscleGroupRagdollWeights : public RagdollWeights<RagdollMuscleGroup> {
public:
    const std::vector<RagdollMuscleGroup>& GetMuscles() const { return m_Keys; }
    void RemoveMuscle(RagdollMuscleGroup group) { Remove(group); }
    void ReplaceMuscle(RagdollMuscleGroup original, RagdollMuscleGroup replacement) { Replace(original, replacement); }

private:
    CLASS(GubboMuscleGroupRagdollWeights, StateBehaviour, m_Keys, m_Weights, m_RestoreAfterExit)
};

class GubboBoneRagdollWeights : public RagdollWeights<AvatarSkeletonInfo::SkeletonBones> {
public:
    const std::vector<AvatarSkeletonInfo::SkeletonBones>& GetBones() const { return m_Keys; }
    void RemoveBone(AvatarSkeletonInfo::SkeletonBones bone) { Remove(bone); }
    void ReplaceBone(AvatarSkeletonInfo::SkeletonBones original, AvatarSkeletonInfo::SkeletonBones replacement)
    {
        Replace(original, replacement);
    }

private:
    CLASS(GubboBoneRagdollWeights, StateBehaviour, m_Keys, m_Weights, m_RestoreAfterExit)
};

// Belongs under `every:` of a layer: applies the weights of each new state to the player's puppet. If the state that was left has
// `m_RestoreAfterExit`, the weights from before that state are restored first.
class GubboRagdolControl : public StateBehaviour {
public:
    void Init(Ref<Animator> animator, Ref<ServerPlayer> player);

    void OnStateEnter(Animator&, const StateInfo& state, int) override { m_Entered = state.hash; }
    void OnStateExit(Animator&, const StateInfo& state, int) override { m_Left = state.hash; }
    void OnStateUpdate(Animator&, const StateInfo&, int) override;

private:
    template<class Key>
    using Weights = Ref<RagdollWeights<Key>>;
    template<class Key>
    struct Change { // the weights of one kind that are involved in the current state change
        Weights<Key> entered, left;
        std::map<Weights<Key>, std::map<Key, Vector2>> saved; // the weights before each state
    };
    template<class Key>
    Change<Key>& ChangeOf();
    template<class Key>
    void Watch(const Weights<Key>& weights);
    template<class Key>
    void OnEntered(Weights<Key> weights, const StateInfo&)
    {
        ChangeOf<Key>().entered = weights;
    }
    template<class Key>
    void OnLeft(Weights<Key> weights, const StateInfo&)
    {
        ChangeOf<Key>().left = weights;
    }

    // State hashes. A state change is complete when both are set. Initially 0, because no state is left when the first one begins.
    std::optional<int> m_Entered = 0, m_Left = 0;
    Change<RagdollMuscleGroup> m_Groups;
    Change<AvatarSkeletonInfo::SkeletonBones> m_Bones;
    Ref<ServerPlayer> m_Player;

    CLASS(GubboRagdolControl, StateBehaviour)
};
