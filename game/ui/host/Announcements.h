#pragma once
#include "game/foundation/ObjectPool.h"
#include "game/framework/level/SceneContext.h"
#include "game/loc/Localizers.h"
#include "game/session/PlayerData.h"

class PlayerAvatarView;

// What pops up over a place in the level: "+3", "Stolen!".
enum class FloatingAnnouncementType {
    BongoScore,        // points in bonus time
    BongoCoconutScore, // … with a multiplier too
    CoconutScore,      // … with a multiplier only
    NormalScore,
    NegativeBoomScore, // lost points, in three moods; Ouch is the fourth
    NegativeBustedScore,
    NegativeByeScore,
    TeamGoalScore,
    JustText,
    TeamScore,
    NegativeOuchScore,
    JustTextBig
};

// What one announcement says.
class UIFloatingAnnouncement : public BRGameObject {
public:
    const std::string& OwnTitle() const { return m_OwnTitle; } // a key, for those who give no other
    void SetColor(Color color);
    void SetScoreText(const std::string& text);
    void SetTitleText(const std::string& text);
    void SetIcon(Ref<Sprite> icon); // none: the last one stays
    Ref<PlayerAvatarView> About;    // whom; none: a place

private:
    std::vector<Ref<BriLocTextLocalizer>> m_ScoreLocalizers, m_TitleLocalizers;
    std::string m_OwnTitle;
    Ref<Image> m_Icon;
    bool m_ShouldColorTitle = false;

    CLASS(UIFloatingAnnouncement, BRGameObject, m_ScoreLocalizers, m_TitleLocalizers, m_OwnTitle, m_Icon, m_ShouldColorTitle)
};

// A text that rises, fades and is gone.
class UIFloatingText : public BRGameObject {
public:
    void SetPlayer(Ref<PlayerData> player); // in that player's colour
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

// Keeps announcements of every kind ready: in play there are many.
class UIAnnouncementsManager : public BRGameObject, public ISceneContextInjector {
public:
    struct FloatingAnnouncementConfig {
        FloatingAnnouncementType Type = FloatingAnnouncementType::NormalScore;
        Ref<UIFloatingAnnouncement> Prefab;
        bool HideWithHiddenUI = false;
        std::string AnimationTrigger; // "reset" if there is none
        RECORD(Type, Prefab, HideWithHiddenUI, AnimationTrigger)
    };
    struct Announcement {
        FloatingAnnouncementType type = FloatingAnnouncementType::NormalScore;
        Color color;
        int32_t score = 0;              // 0: no number
        std::string text;               // a key; nothing to say and no number: nothing is shown
        Vector2 offset{0};              // pixels from above the place
        bool randomizeOffset = false;   // in place of the offset
        bool addUIFollower = true;      // false: in the middle of the picture
        bool clampToScreenEdge = false; // a place beyond it is shown at the edge
        Ref<Sprite> customIcon;
        bool showOnlyNumbers = false; // as while the rest of the interface is hidden
    };

    void PreparePools(Transform& parent);
    void ShowFloatingAnnouncement(const Transform& where, const Announcement& what); // for a second; about the player whose part that is
    void HideFloatingAnnouncements() { m_PoolManager->PullBackAllRentedObjects(); }

private:
    static void Follow(SceneObject& shown, Vector3 place, const Announcement& what);
    void FillIn(SceneObject& shown, const Announcement& what) const;

    std::vector<FloatingAnnouncementConfig> m_FloatingAnnouncementConfigs;

    Ref<BRPoolManager> m_PoolManager;

    CLASS(UIAnnouncementsManager, BRGameObject, m_FloatingAnnouncementConfigs)
};
