#pragma once
#include "engine/ui/Canvas.h"
#include "game/foundation/ObjectPool.h"
#include "game/framework/level/SceneContext.h"
#include "game/loc/Localizers.h"
#include "game/session/PlayerData.h"

class FreePlaces;
class PlayerAvatarView;
class ServerPlayer;
class UITeamScore;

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

// The words and the number of one announcement, on a plate whose tail points to whom they belong.
class UIFloatingAnnouncement : public BRGameObject {
public:
    void SetColor(Color color);
    void SetScoreText(const std::string& text);
    void SetTitleText(const std::string& text);
    void SetIsLoss(bool isLoss);
    void SetIcon(Ref<Sprite> icon);           // before the number: what it is for; none: it says nothing about that
    void PointTo(std::optional<Vector2> tip); // of its tail, pixels from its middle; none: it has no tail
    Vector2 Size() const;                     // of all that is seen

    std::string Words; // a key: what its kind says when nobody says anything else

private:
    float TextWidth() const;
    void Fit();

    std::vector<Ref<BriLocTextLocalizer>> m_ScoreLocalizers, m_TitleLocalizers;
    Ref<Image> m_Icon;
    Ref<SceneObject> m_Thorns; // of what may be a gain too: only a loss has them
    Ref<Rectangle> m_Plate, m_Tail;
    float m_Margin = 0; // pixels from the text to the plate's ends; 0: the plate keeps its width
    bool m_ShouldColorTitle = false;

    CLASS(UIFloatingAnnouncement, BRGameObject, Words, m_ScoreLocalizers, m_TitleLocalizers, m_Icon, m_Thorns, m_Plate, m_Tail, m_Margin,
          m_ShouldColorTitle)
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

// On what is seen and no words may cover, as they cover no face.
class FreeOfWords : public BRGameObject {
public:
    Rect InPicture() const; // pixels from its middle

    CLASS(FreeOfWords, BRGameObject)
};

// Keeps announcements of every kind ready: in play there are many. What belongs to an ape is in its colour, points to it and stays above
// its head, or near it: inside the picture, clear of scores and clock, of faces and of each other. An ape has one gain, one loss and one
// word at a time, above each other; what one team gains in one place is one number too.
class UIAnnouncementsManager : public BRGameObject, public ISceneContextInjector {
public:
    static constexpr int order = 300; // after the cameras

    struct FloatingAnnouncementConfig {
        FloatingAnnouncementType Type = FloatingAnnouncementType::NormalScore;
        Ref<UIFloatingAnnouncement> Prefab;
        bool HideWithHiddenUI = false;
        std::string AnimationTrigger; // "reset" if there is none
        float Duration = 1;           // seconds, as long as its animation
        bool EachHasWords = false;    // else only the first of several losses at once
        RECORD(Type, Prefab, HideWithHiddenUI, AnimationTrigger, Duration, EachHasWords)
    };
    struct Announcement {
        FloatingAnnouncementType type = FloatingAnnouncementType::NormalScore;
        Color color;                          // of what belongs to nobody: an ape's are in its own
        int32_t score = 0;                    // 0: no number
        std::string text;                     // a key; nothing to say and no number: nothing is shown
        Vector2 offset{0};                    // pixels from the place
        bool follows = true;                  // it is where it happened; else the offset is from the picture's middle
        bool randomizeOffset = false;         // in place of the offset
        EPlayerTeam team = EPlayerTeam::None; // whose points they are: they wear its colours and go into its score
        Ref<ServerPlayer> player;             // … for places that belong to no ape
        Ref<Sprite> icon;                     // what the points are for: only those for the same are added up
        float smaller = 0;                    // by this part, for games that score all the time
        bool showOnlyNumbers = false;         // as while the rest of the interface is hidden
    };

    void PreparePools(Transform& parent);
    void ShowFloatingAnnouncement(const Transform& where, const Announcement& announcement);
    void ClearAnnouncements(const ServerPlayer& ape); // what still stands over it is no longer true

    void OnAfterFrame() override;

private:
    struct Shown {
        Ref<UIFloatingAnnouncement> words;
        Ref<ServerPlayer> ape; // which it follows; none: it belongs to a place
        Vector3 place;
        Vector2 offset;
        double since, began; // game time; points that joined it began earlier
        double until;
        Ref<ServerPlayer> owner = {}; // whose points they are …
        Ref<UITeamScore> team = {};   // … or which team's
        FloatingAnnouncementType type = {};
        int32_t points = 0;
        Ref<Sprite> icon = {};
        std::string text = {};
        std::optional<Vector2> staysAt = {}; // in the picture: after a goal the camera goes on to those who cheer
        std::optional<Vector2> aside = {};   // pixels from where it belongs, so that faces are free; none: not placed yet
        float smaller = 0;                   // than others, by this part
        bool keepsWords = false;             // though another one says the same
        bool isBanner = false;               // it belongs to no place in the level
        bool pointsToApe = false;            // with its tail

        bool Replaces(const Shown&earlier) const, IsSoonAfter(const Shown&earlier) const;
    };
    void FillIn(Shown& now, const Announcement& announcement) const;
    void KeepTrackOf(Shown& now, Ref<UITeamScore> team);
    void Join(Shown& now);
    Ref<UITeamScore> ScoreOf(EPlayerTeam team) const;
    void Forget(const std::function<bool(const Shown&)>& condition);
    static Vector2 HomeOf(const Shown& shown, const Shown* below);
    void Place(Shown& shown, const Shown* below, FreePlaces& places) const;
    bool TailCoversWords(const Shown& shown) const;

    std::vector<FloatingAnnouncementConfig> m_FloatingAnnouncementConfigs;

    Ref<BRPoolManager> m_PoolManager;
    std::vector<Shown> m_Shown; // the oldest first
    std::vector<Ref<PlayerAvatarView>> m_Faces;
    std::vector<Ref<FreeOfWords>> m_FreeOfWords;

    CLASS(UIAnnouncementsManager, BRGameObject, m_FloatingAnnouncementConfigs)
};
