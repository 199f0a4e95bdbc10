#include "GubboRagdolControl.h"
#include "game/framework/players/ServerPlayer.h"

REGISTER(GubboMuscleGroupRagdollWeights)
REGISTER(GubboBoneRagdollWeights)
REGISTER(GubboRagdolControl)

// Weights of a state

template<class Key>
std::map<Key, Vector2> RagdollWeights<Key>::AsMap() const
{
    std::map<Key, Vector2> map;
    for (size_t i = 0; i < m_Keys.size(); ++i)
        map[m_Keys[i]] = m_Weights.at(i);
    return map;
}

template<class Key>
void RagdollWeights<Key>::SetWeight(Key key, Vector2 weight)
{
    const size_t place = std::find(m_Keys.begin(), m_Keys.end(), key) - m_Keys.begin();
    if (place == m_Keys.size()) {
        m_Keys.push_back(key);
        m_Weights.push_back(weight);
    }
    m_Weights[place] = weight;
}

template<class Key>
void RagdollWeights<Key>::Remove(Key key)
{
    const auto found = std::find(m_Keys.begin(), m_Keys.end(), key);
    if (found == m_Keys.end())
        return;
    m_Weights.erase(m_Weights.begin() + (found - m_Keys.begin()));
    m_Keys.erase(found);
}

template<class Key>
void RagdollWeights<Key>::Replace(Key original, Key replacement)
{
    const auto found = std::find(m_Keys.begin(), m_Keys.end(), original);
    if (found != m_Keys.end() && !Contains(m_Keys, replacement))
        *found = replacement;
}

template class RagdollWeights<RagdollMuscleGroup>;
template class RagdollWeights<AvatarSkeletonInfo::SkeletonBones>;

// From state to state

template<>
auto GubboRagdolControl::ChangeOf() -> Change<RagdollMuscleGroup>&
{
    return m_Groups;
}
template<>
auto GubboRagdolControl::ChangeOf() -> Change<AvatarSkeletonInfo::SkeletonBones>&
{
    return m_Bones;
}

template<class Key>
void GubboRagdolControl::Watch(const Weights<Key>& weights)
{
    weights->StateEnteredEvent.Remove(this, &GubboRagdolControl::OnEntered<Key>); // may already be registered
    weights->StateEnteredEvent.Add(this, &GubboRagdolControl::OnEntered<Key>);
    weights->StateExitedEvent.Remove(this, &GubboRagdolControl::OnLeft<Key>);
    weights->StateExitedEvent.Add(this, &GubboRagdolControl::OnLeft<Key>);
}

void GubboRagdolControl::Init(Ref<Animator> animator, Ref<ServerPlayer> player)
{
    m_Player = player;
    for (const auto& weights : animator->Behaviours<GubboMuscleGroupRagdollWeights>())
        Watch<RagdollMuscleGroup>(weights);
    for (const auto& weights : animator->Behaviours<GubboBoneRagdollWeights>())
        Watch<AvatarSkeletonInfo::SkeletonBones>(weights);
}

void GubboRagdolControl::OnStateUpdate(Animator&, const StateInfo&, int)
{
    if (!m_Player || !m_Entered || !m_Left)
        return; // no player controls this ape, or no state change has been completed
    if (m_Entered != m_Left) {
        BasePuppetBehaviour& puppet = *m_Player->Puppet;
        const auto restore = [&](auto& change, auto set) {
            if (!change.left || !change.left->RestoreAfterExit())
                return;
            (puppet.*set)(change.saved[change.left]);
            change.saved.erase(change.left);
        };
        const auto save = [&](auto& change, auto get) {
            if (change.entered && change.entered->RestoreAfterExit())
                change.saved[change.entered] = (puppet.*get)();
        };
        const auto apply = [&](auto& change, auto set) {
            if (change.entered)
                (puppet.*set)(change.entered->AsMap());
        };
        using Puppet = BasePuppetBehaviour;
        restore(m_Groups, &Puppet::SetBulkMuscleGroupWeights);
        restore(m_Bones, &Puppet::SetBulkBoneWeights);
        save(m_Groups, &Puppet::GetAllMuscleGroupWeights);
        save(m_Bones, &Puppet::GeAllBoneWeights);
        apply(m_Groups, &Puppet::SetBulkMuscleGroupWeights);
        apply(m_Bones, &Puppet::SetBulkBoneWeights);
    }
    m_Entered = m_Left = {};
    m_Groups.entered = m_Groups.left = {};
    m_Bones.entered = m_Bones.left = {};
}
