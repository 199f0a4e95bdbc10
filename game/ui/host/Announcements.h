#pragma once
#include "game/foundation/ObjectPool.h"
#include "game/framework/level/SceneContext.h"
#include "game/loc/Localizers.h"
#include "game/session/PlayerData.h"

class PlayerAvatarView;

// Kinds of announcements that pop up over a place in the level, such as "+3" or "Stolen!".
enum class FloatingAnnouncementType {
    BongoScore,        // points in bonus time
    BongoCoconutScore, // points in bonus time, with a multiplier
    CoconutScore,      // points with a multiplier
    NormalScore,
    NegativeBoomScore, // lost points: this, the next two and NegativeOuchScore differ in their text
    NegativeBustedScore,
    NegativeByeScore,
    TeamGoalScore,
    JustText,
    TeamScore,
    NegativeOuchScore,
    JustTextBig
};

// The texts and the icon of one announcement.
class UIFloatingAnnouncement : public BRGameObject {
public:
    const std::string& OwnTitle() const { return m_OwnTitle; } // localisation key, used if the caller gives no text
    void SetColor(Color color);
    void SetScoreText(const std::string& text);
    void SetTitleText(const std::string& text);
    void SetIcon(Ref<Sprite> icon); // null: keep the previous icon
    Ref<PlayerAvatarView> About;    // the ape that the announcement is about; null if it is about a place

private:
    std::vector<Ref<BriLocTextLocalizer>> m_ScoreLocalizers, m_TitleLocalizers;
    std::string m_OwnTitle;
    Ref<Image> m_Icon;
    bool m_ShouldColorTitle = false;

    CLASS(UIFloatingAnnouncement, BRGameObject, m_ScoreLocalizers, m_TitleLocalizers, m_OwnTitle, m_Icon, m_ShouldColorTitle)
};

// A text that rises, fades out and is destroyed.
class UIFloatingText : public BRGameObject {
public:
    void SetPlayer(Ref<PlayerData> player); // uses the player's colour
    void SetText(const std::string& text) { m_Localizer->SetText(text); }
    void SetFontSize(float size) { m_ScoreText->size = size; }
    void SetTextColor(Color color);
    Color TextColor() const { return m_textColor; }
    void StartAnimate() { StartRoutine(Animate()); }

    void OnCreate() override { m_textColor = m_ScoreText->color; }

private:
    Routine Animate();

    Ref<Label> m_ScoreText;
    Ref<BriLocTextLocalizer> m_Localizer;
    float m_Duration = 1; // seconds; 0: it jumps up and stays
    float m_YOffset = 50;

    Color m_textColor;

    CLASS(UIFloatingText, BRGameObject, m_ScoreText, m_Localizer, m_Duration, m_YOffset)
};

// Shows announcements. They are pooled, because many of them appear during play.
class UIAnnouncementsManager : public BRGameObject, public ISceneContextInjector {
public:
    struct FloatingAnnouncementConfig {
        FloatingAnnouncementType Type = FloatingAnnouncementType::NormalScore;
        Ref<UIFloatingAnnouncement> Prefab;
        bool HideWithHiddenUI = false;
        std::string AnimationTrigger; // empty: "reset"
        RECORD(Type, Prefab, HideWithHiddenUI, AnimationTrigger)
    };
    struct Announcement {
        FloatingAnnouncementType type = FloatingAnnouncementType::NormalScore;
        Color color;
        int32_t score = 0;              // 0: no number
        std::string text;               // localisation key; if it is empty and the score is 0, nothing is shown
        Vector2 offset{0};              // pixels, from the usual position above the object or point
        bool randomizeOffset = false;   // use a random offset instead
        bool addUIFollower = true;      // false: show it in the middle of the screen
        bool clampToScreenEdge = false; // show it at the edge if the place is off the screen
        Ref<Sprite> customIcon;
        bool showOnlyNumbers = false; // set while the rest of the interface is hidden
    };

    void PreparePools(Transform& parent);
    // Visible for one second. If `where` is part of a player, the announcement is about that player.
    void ShowFloatingAnnouncement(const Transform& where, const Announcement& what);
    void HideFloatingAnnouncements() { m_PoolManager->PullBackAllRentedObjects(); }

private:
    static void Follow(SceneObject& shown, Vector3 place, const Announcement& what);
    void FillIn(SceneObject& shown, const Announcement& what) const;

    std::vector<FloatingAnnouncementConfig> m_FloatingAnnouncementConfigs;

    Ref<BRPoolManager> m_PoolManager;

    CLASS(UIAnnouncementsManager, BRGameObject, m_FloatingAnnouncementConfigs)
};
