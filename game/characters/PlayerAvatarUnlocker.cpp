#include "PlayerAvatarUnlocker.h"
#include "game/foundation/D.h"
#include "game/foundation/Extensions.h"
#include "game/net/ClientPrefs.h"

REGISTER(PlayerAvatarUnlocker)

void PlayerAvatarUnlocker::OnCreate()
{
    BRGameObject::OnCreate();
    if (s_Instance)
        return Destroy(object);
    s_Instance = this;
}

bool PlayerAvatarUnlocker::AreAllItemsUnlocked() const
{
    const size_t all = m_PropsList->GetAllAvailableProps().size(), unlocked = ClientPrefs::Instance().UnlockedPropIds.size();
    D::UILogFormat("Items {0} - {1}", all, unlocked);
    return unlocked >= all;
}

int32_t PlayerAvatarUnlocker::UnlockRandomItem(bool onlyFemale, bool onlyMale)
{
    ClientPrefs& prefs = ClientPrefs::Instance();
    std::map<EAvatarPropType, int> counts;
    for (int32_t id : prefs.UnlockedPropIds)
        if (const AvatarProp* prop = m_PropsList->GetProp(static_cast<EAvatarPropId>(id)))
            ++counts[prop->Part];

    std::vector<EAvatarPropType> slots{EAvatarPropType::HEAD, EAvatarPropType::BODY, EAvatarPropType::FEET};
    Shuffle(slots);
    std::stable_sort(slots.begin(), slots.end(), [&](EAvatarPropType a, EAvatarPropType b) { return counts[a] < counts[b]; });
    for (EAvatarPropType slot : slots) {
        std::vector<AvatarProp> props = m_PropsList->GetPropsByType(slot);
        std::erase_if(props, [&](const AvatarProp& prop) {
            const auto& unlocked = prefs.UnlockedPropIds;
            return (onlyFemale && !prop.ForFemaleGubbo) || (!onlyFemale && onlyMale && prop.ForFemaleGubbo) ||
                   Contains(unlocked, static_cast<int32_t>(prop.Id));
        });
        if (props.empty())
            continue;
        Shuffle(props);
        const auto id = static_cast<int32_t>(props.back().Id);
        prefs.UnlockedPropIds.push_back(id);
        prefs.WrappedPropIds.push_back(id);
        return id;
    }
    return -1;
}
