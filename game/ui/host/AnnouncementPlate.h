#pragma once
#include "engine/ui/Graphic.h"
#include "game/ui/shared/Followers.h"

class FreePlaces;
class PlayerAvatarView;

// On what is seen and no words may cover, as they cover no face.
class FreeOfWords : public BRGameObject {
public:
    static std::span<const Ref<FreeOfWords>> All() { return s_All; } // that are there now

    Rect InPicture() const; // pixels from its lower left corner

    void OnEnable() override { s_All.emplace_back(this); }
    void OnDisable() override { std::erase(s_All, this); }

private:
    static inline std::vector<Ref<FreeOfWords>> s_All;

    CLASS(FreeOfWords, BRGameObject)
};

// What an announcement stands on: as wide as its words, with a tail to whom it is about. It stays above that ape's head, also when the ape
// flies on, and moves aside from there so that faces, bodies, scores and clock stay free. What is said next about the same ape takes its
// place.
class AnnouncementPlate : public BRGameObject {
public:
    static constexpr int order = UIFollower::order + 1; // after it was put over its place

    Rect InPicture() const;                  // pixels from its lower left corner; nothing once it has given way
    static Ref<PlayerAvatarView> SpokenOf(); // whom the latest of them is about; none: nobody

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnAfterFrame() override;

private:
    void FitWords();
    void ColorFace();
    bool IsAboutTheSame(const AnnouncementPlate& other) const;
    const std::string& Words() const; // as they were when they were first asked for: they stay the same
    bool Repeats(const AnnouncementPlate& other) const;
    bool IsFollowed() const;
    void FindHome();
    FreePlaces FindFreePlaces() const;
    void MoveAside();
    void PointToPlace();

    Ref<Rectangle> m_Plate, m_Tail;
    Ref<Image> m_Face;  // in the colour of the edge around it, but strong
    float m_Margin = 0; // pixels from the words to the plate's ends; 0: it keeps its width
    float m_Beyond = 0; // pixels that its ornaments stand out at either end
    Vector2 m_Beside;   // pixels from its place to where it would like to stand; none: above its ape's head

    Color m_NobodysColor;
    double m_Since = 0; // game time
    bool m_HasPlace = false, m_HasGivenWay = false;
    mutable std::string m_Words;     // none: nobody has asked for them
    Ref<PlayerAvatarView> m_Owner;   // none: it is about a place
    Vector2 m_Told, m_Home, m_Aside; // what the tail points to, where it would stand, and how far it is from there: pixels
    std::vector<Ref<PlayerAvatarView>> m_Apes;
    static inline std::vector<Ref<AnnouncementPlate>> s_Shown; // the oldest first

    CLASS(AnnouncementPlate, BRGameObject, m_Plate, m_Tail, m_Face, m_Margin, m_Beyond, m_Beside)
};
