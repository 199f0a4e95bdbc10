#pragma once
#include "engine/animation/Animator.h"
#include "game/characters/PlayerAvatarUnlocker.h"
#include "game/loc/Localizers.h"

// A button for something to wear, with the number of presents or new things on it.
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

    Ref<SceneObject> m_PropIconsObject; // an icon built from objects

    CLASS(ClientCustomizationButton, BRGameObject, m_NotificationTexts, m_NotificationPanel, m_GiftIcon, m_MainIcon)
};

// The phone's stars: fills one star at a time up to the next present. With everything unlocked it only counts.
class GubboClientTopBar : public BRGameObject {
public:
    Delegate<> TierCrossedEvent; // the bar is full: time to show the present

    void SetTiers(std::vector<int32_t> tiers); // stars for each present, over and over
    void SetTotalPointsWithoutAnimate(int points);
    void AddPointsAndAnimateBar(int points);
    int TiersCompletedBy(int points) const; // more
    void SetAllItemsUnlocked();
    void RefreshUnlockedItems(bool vibrate);
    int PointsAfterUnlock() const { return m_PointsAfterUnlockAll; }

    void OnCreate() override;
    void OnFirstFrame() override;
    void OnDisable() override;

private:
    struct Place {
        int points = 0, required = 0; // in a tier; no tiers: an empty bar
        int tiersBefore = 0;
        float Share() const { return required > 0 ? static_cast<float>(points) / required : 0; }
    };
    Place PlaceOf(int points) const;
    Routine FillCR();
    bool TakeStar(); // true: it completed a tier, which FinishTier is for
    void FinishTier();
    void SetPointsAfterUnlock(int points);
    void SetProgressBarVisual(float share);
    void ShowText(const std::string& text);
    void UpdateCurrentVisuals();
    void UpdateBarTextUnlocked();

    Ref<ClientCustomizationButton> m_CustomizationButton;
    Ref<Rectangle> m_ProgressBar;
    Vector2 m_minMaxBarSize; // widths of the empty and the full one
    Ref<Animator> m_StarAnimator;
    Ref<SceneObject> m_BarHolder; // goes when there is nothing left to win: star and number then stand side by side
    std::vector<Ref<BriLocTextLocalizer>> m_TierRequirementTexts;

    std::vector<int32_t> m_Tiers;
    int m_Points = 0, m_ShownPoints = 0; // the second one runs after the first
    int m_PointsAfterUnlockAll = 0;
    bool m_IsTierFull = false; // its present is still to be shown
    bool m_IsComplete = false; // nothing is left to win
    RoutineHandle m_FillCR;

    CLASS(GubboClientTopBar, BRGameObject, m_CustomizationButton, m_ProgressBar, m_minMaxBarSize, m_StarAnimator, m_BarHolder,
          m_TierRequirementTexts)
};
