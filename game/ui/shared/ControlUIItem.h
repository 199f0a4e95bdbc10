#pragma once
#include "game/loc/Localizers.h"
#include "PlayerColored.h"

class ControlUI;

// Something on a menu panel that players choose, by finger or by pad.
class ControlUIItem : public Selectable {
public:
    float PressTime = 1; // seconds that it is held

    const std::string& ItemId() const { return m_ItemId; }
    void SetItemId(const std::string& itemId); // what was held was another one: such holds end
    bool ControlInteractable() const { return m_ControlInteractable; }
    virtual void SetControlInteractable(bool interactable); // false ends its holds too
    virtual void SetPlayers(const std::vector<PlayerInfo>& players, bool forceRebuild) {}

protected:
    virtual void AdjustInteractivity(bool interactable) {}
    void EndHolds();

    std::string m_ItemId;
    bool m_ControlInteractable = true;

private:
    friend class ControlUI;
    Ref<ControlUI> m_ControlUI; // that it is registered with

    CLASS(ControlUIItem, Selectable, m_ItemId, PressTime, m_ControlInteractable)
};

// A button that acts when it has been held for a while. Everybody who holds it fills a frame of their own colour on it.
class ControlUIButton : public ControlUIItem, public PointerDownHandler, public PointerUpHandler, public SelectHandler {
public:
    Delegate<std::string, bool> OnButtonDown; // its item, and whether it is instant
    Delegate<std::string> OnButtonUp;
    bool IsInstant = false; // acts at once, without a hold

    struct Face {
        std::string titleKey, textKey;
        Ref<Sprite> icon, disabledIcon;
        Color textTint, imageTint;
    };
    void Configure(const std::string& itemId, const Face& face);

    // How far a player has filled it, 0 … 1. Only those who have a frame on it can.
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
    Ref<Sprite> m_DisabledSprite; // in place of the icon while it cannot be used
    std::vector<Ref<Image>> m_TintableImagesList;
    Ref<Image> m_PlayerProgressFrameTemplate; // its `fill` is the progress
    Ref<SceneObject> m_Track;                 // below the frames, while somebody holds

    Ref<Sprite> m_NormalSprite;
    std::map<std::string, Ref<Image>> m_PlayerProgressFrames;

    CLASS(ControlUIButton, ControlUIItem, IsInstant, m_Title, m_Text, m_Icon, m_DisabledSprite, m_TintableImagesList,
          m_PlayerProgressFrameTemplate, m_Track)
};

// A value on a menu panel. No menu has one yet, and the host takes no values.
class ControlUISlider : public ControlUIItem {
public:
    Delegate<std::string, float> OnSliderChanged;

    CLASS(ControlUISlider, ControlUIItem)
};
