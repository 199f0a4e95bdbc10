#pragma once
#include "game/loc/Localizers.h"
#include "PlayerColored.h"

class ControlUI;

// Something on a menu panel that players choose by touch or by gamepad.
class ControlUIItem : public Selectable {
public:
    float PressTime = 1; // seconds that a player must hold it

    const std::string& ItemId() const { return m_ItemId; }
    void SetItemId(const std::string& itemId); // a new ID ends all holds, which were meant for the old item
    bool ControlInteractable() const { return m_ControlInteractable; }
    virtual void SetControlInteractable(bool interactable); // false also ends all holds on it
    virtual void SetPlayers(const std::vector<PlayerInfo>& players, bool forceRebuild) {}

protected:
    virtual void AdjustInteractivity(bool interactable) {}
    void EndHolds();

    std::string m_ItemId;
    bool m_ControlInteractable = true;

private:
    friend class ControlUI;
    Ref<ControlUI> m_ControlUI; // the menu it is registered with

    CLASS(ControlUIItem, Selectable, m_ItemId, PressTime, m_ControlInteractable)
};

// A button that takes effect after it has been held for a while. Each player who holds it fills a progress frame in their own colour.
class ControlUIButton : public ControlUIItem, public PointerDownHandler, public PointerUpHandler, public SelectHandler {
public:
    Delegate<std::string, bool> OnButtonDown; // item ID, and whether the button is instant
    Delegate<std::string> OnButtonUp;
    bool IsInstant = false; // takes effect at once, without a hold

    struct Face {
        std::string titleKey, textKey;
        Ref<Sprite> icon, disabledIcon;
        Color textTint, imageTint;
    };
    void Configure(const std::string& itemId, const Face& face);

    // A player's progress, 0 … 1. Only players with a progress frame on this button can have any.
    float GetProgress(const std::string& playerGuid) const;
    void SetProgress(const std::string& playerGuid, float progress);
    void ResetAllProgress();

    void SetPlayers(const std::vector<PlayerInfo>& players, bool forceRebuild) override;
    void OnPointerDown(PointerEvent&) override;
    void OnPointerUp(PointerEvent&) override;
    void OnSelect(ControlEvent&) override;

protected:
    void AdjustInteractivity(bool interactable) override;
    void Tint(Color color);

private:
    Ref<Image> MakeFrame(const PlayerInfo& player);
    void ArrangeFrames();

    Ref<BriLocTextLocalizer> m_Title, m_Text;
    Ref<Image> m_Icon;
    Ref<Sprite> m_DisabledSprite; // replaces the icon while the button is disabled
    std::vector<Ref<Image>> m_TintableImagesList;
    Ref<Image> m_PlayerProgressFrameTemplate; // its `fill` is the progress
    Ref<SceneObject> m_Track;                 // shown behind the frames while any of them has progress

    Ref<Sprite> m_NormalSprite;
    std::map<std::string, Ref<Image>> m_PlayerProgressFrames;

    CLASS(ControlUIButton, ControlUIItem, IsInstant, m_Title, m_Text, m_Icon, m_DisabledSprite, m_TintableImagesList,
          m_PlayerProgressFrameTemplate, m_Track)
};

// A slider on a menu panel. No menu has one yet, and the host ignores slider values.
class ControlUISlider : public ControlUIItem {
public:
    Delegate<std::string, float> OnSliderChanged;

    CLASS(ControlUISlider, ControlUIItem)
};
