#pragma once
#include "engine/animation/Animator.h"
#include "game/characters/PlayerAvatarUnlocker.h"
#include "game/loc/Localizers.h"

// A button for clothes, with a badge that shows the number of presents or new items.
class ClientCustomizationButton : public BRGameObject {
public:
    bool GiftIconVisible() const { return m_GiftIcon && m_GiftIcon->OwnActive(); }
    void SetGiftIconVisible(bool visible);
    void SetUnopenedGiftCount(int count);
    void SetPropImage(Ref<Sprite> sprite);
    void SetPropPrefabImage(Ref<SceneObject> prefab);

private:
    std::vector<Ref<BriLocTextLocalizer>> m_NotificationTexts;
    Ref<SceneObject> m_NotificationPanel, m_GiftIcon;
    Ref<Image> m_MainIcon;

    Ref<SceneObject> m_PropIconsObject; // icon made from a prefab instead of a sprite

    CLASS(ClientCustomizationButton, BRGameObject, m_NotificationTexts, m_NotificationPanel, m_GiftIcon, m_MainIcon)
};

// The phone's star bar. It fills one star at a time, up to the next present. Once everything is unlocked, it only counts stars.
class GubboClientTopBar : public BRGameObject {
public:
    Delegate<> TierCrossedEvent; // the bar is full: time to show the present

    void SetTiers(std::vector<int32_t> tiers); // stars needed for each present; repeats after the last one
    void SetTotalPointsWithoutAnimate(int points);
    void AddPointsAndAnimateBar(int points);
    int TiersCompletedBy(int points) const; // tiers that `points` more stars would complete
    void SetAllItemsUnlocked();
    void RefreshUnlockedItems(bool vibrate);
    int PointsAfterUnlock() const { return m_PointsAfterUnlockAll; }

    void OnCreate() override;
    void OnFirstFrame() override;
    void OnDisable() override;

private:
    struct Place {
        int points = 0, required = 0; // stars won and needed for the next present; both 0 if there are no tiers
        int tiersBefore = 0;
        float Share() const { return required > 0 ? static_cast<float>(points) / required : 0; }
    };
    Place PlaceOf(int points) const;
    Routine FillCR();
    bool TakeStar(); // true if the star completed a tier: then call FinishTier
    void FinishTier();
    void SetPointsAfterUnlock(int points);
    void SetProgressBarVisual(float share);
    void ShowText(const std::string& text);
    void UpdateCurrentVisuals();
    void UpdateBarTextUnlocked();

    Ref<ClientCustomizationButton> m_CustomizationButton;
    Ref<Rectangle> m_ProgressBar;
    Vector2 m_minMaxBarSize; // x: width of the empty bar, y: of the full one
    Ref<Animator> m_StarAnimator;
    Ref<SceneObject> m_BarHolder; // hidden when there is nothing left to win; star and number are then side by side
    std::vector<Ref<BriLocTextLocalizer>> m_TierRequirementTexts;

    std::vector<int32_t> m_Tiers;
    int m_Points = 0, m_ShownPoints = 0; // m_ShownPoints catches up with m_Points while the bar fills
    int m_PointsAfterUnlockAll = 0;
    bool m_IsTierFull = false; // the present for it has not been shown yet
    bool m_IsComplete = false; // nothing is left to win
    RoutineHandle m_FillCR;

    CLASS(GubboClientTopBar, BRGameObject, m_CustomizationButton, m_ProgressBar, m_minMaxBarSize, m_StarAnimator, m_BarHolder,
          m_TierRequirementTexts)
};
