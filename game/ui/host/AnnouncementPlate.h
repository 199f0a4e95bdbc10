#pragma once
#include "engine/ui/Graphic.h"
#include "game/ui/shared/Followers.h"

class AnnouncementPlacement;
class PlayerAvatarView;

// Marks an object that announcements must not cover, just as they don't cover faces.
class AnnouncementObstacle : public BRGameObject {
public:
    static std::span<const Ref<AnnouncementObstacle>> All() { return s_All; } // the enabled ones

    Rect ScreenRect() const; // pixels from the screen's lower left corner

    void OnEnable() override { s_All.emplace_back(this); }
    void OnDisable() override { std::erase(s_All, this); }

private:
    static inline std::vector<Ref<AnnouncementObstacle>> s_All;

    CLASS(AnnouncementObstacle, BRGameObject)
};

// The plate behind an announcement: as wide as its text, with a tail that points to the ape or place it is about. It follows the ape's
// head, also in flight, but moves aside to keep faces, bodies, scores and the clock visible. The next announcement about the same ape
// replaces it.
class AnnouncementPlate : public BRGameObject {
public:
    static constexpr int order = UIFollower::order + 1; // after UIFollower has positioned it

    Rect ScreenRect() const;                      // pixels from the screen's lower left corner; empty once it was replaced or has faded
    static Ref<PlayerAvatarView> LatestSubject(); // the ape of the latest announcement about an ape; null if there is none

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnAfterFrame() override;

private:
    void FitWords();
    void ColorFace();
    bool IsAboutTheSame(const AnnouncementPlate& other) const;
    const std::string& Words() const; // cached at the first call, because they don't change
    bool Repeats(const AnnouncementPlate& other) const;
    bool IsReplaced() const;
    void FindHome();
    AnnouncementPlacement CollectObstacles() const;
    void MoveAside();
    void PointToPlace();

    Ref<Rectangle> m_Plate, m_Tail;
    Ref<Image> m_Face;           // has a stronger shade of the colour of the edge around it
    float m_Margin = 0;          // pixels between the text and the plate's ends; 0: fixed width
    float m_DecorationWidth = 0; // pixels by which decorations stick out at either end
    Vector2 m_PreferredOffset;   // pixels from the announcement's place; 0: above the ape's head

    Color m_NeutralColor;
    double m_Since = 0; // game time at which the announcement appeared
    bool m_HasPlace = false, m_IsGone = false;
    mutable std::string m_Words;           // empty until Words() is called
    Ref<PlayerAvatarView> m_Owner;         // the ape that the announcement is about; null if it is about a place
    Vector2 m_TailTarget, m_Home, m_Aside; // pixels: the tail's target, the preferred position, and the offset from it
    std::vector<Ref<PlayerAvatarView>> m_Apes;
    static inline std::vector<Ref<AnnouncementPlate>> s_Shown; // the oldest first

    CLASS(AnnouncementPlate, BRGameObject, m_Plate, m_Tail, m_Face, m_Margin, m_DecorationWidth, m_PreferredOffset)
};
