#pragma once
#include "AvatarCustomizeProps.h"
#include "game/foundation/BRMonoBehaviour.h"

// Chooses the next prop that a phone unlocks. It arrives as a present, still wrapped.
class PlayerAvatarUnlocker : public BRGameObject {
public:
    static Ref<PlayerAvatarUnlocker> Instance() { return s_Instance; }

    // Chooses from the body part with the fewest unlocked props. Returns −1 if nothing is left. The caller must save the preferences.
    int32_t UnlockRandomItem(bool onlyFemale, bool onlyMale);
    bool AreAllItemsUnlocked() const;

    void OnCreate() override;

private:
    static inline Ref<PlayerAvatarUnlocker> s_Instance;

    Ref<AvatarCustomizeProps> m_PropsList;

    CLASS(PlayerAvatarUnlocker, BRGameObject, m_PropsList)
};
