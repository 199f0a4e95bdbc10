#pragma once
#include "AvatarCustomizeProps.h"
#include "game/foundation/BRMonoBehaviour.h"

// Decides what a phone's player may wear next. What is unlocked comes as a present, still wrapped.
class PlayerAvatarUnlocker : public BRGameObject {
public:
    static Ref<PlayerAvatarUnlocker> Instance() { return s_Instance; }

    int32_t UnlockRandomItem(bool onlyFemale, bool onlyMale); // where there is least so far; −1: nothing is left. The caller saves
    bool AreAllItemsUnlocked() const;

    void OnCreate() override;

private:
    static inline Ref<PlayerAvatarUnlocker> s_Instance;

    Ref<AvatarCustomizeProps> m_PropsList;

    CLASS(PlayerAvatarUnlocker, BRGameObject, m_PropsList)
};
