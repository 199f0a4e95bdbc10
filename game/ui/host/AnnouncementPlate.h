#pragma once
#include "engine/ui/Graphic.h"
#include "game/ui/shared/Followers.h"

class PlayerAvatarView;

// On what is seen and no words may cover, as they cover no face.
class FreeOfWords : public BRGameObject {
public:
    Rect InPicture() const; // pixels from its lower left corner

    CLASS(FreeOfWords, BRGameObject)
};

// What an announcement stands on: as wide as its words, with a tail to where it belongs. It moves aside from there, so that faces, scores,
// clock and earlier ones stay free.
class AnnouncementPlate : public BRGameObject {
public:
    static constexpr int order = UIFollower::order + 1; // after it was put over its place

    Rect InPicture() const; // pixels from its lower left corner

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnAfterFrame() override;

private:
    void FitWords();
    void ColorFace();
    void MoveAside();
    void PointToPlace();

    Ref<Rectangle> m_Plate, m_Tail;
    Ref<Image> m_Face;  // in the colour of the edge around it, but strong
    float m_Margin = 0; // pixels from the words to the plate's ends; 0: it keeps its width
    float m_Rises = 0;  // pixels a second: off whoever it is about
    Vector2 m_Beside;   // pixels from there to where it would like to stand

    Color m_NobodysColor;
    bool m_HasPlace = false;
    std::vector<Ref<PlayerAvatarView>> m_Faces;
    std::vector<Ref<FreeOfWords>> m_Things;
    static inline std::vector<Ref<AnnouncementPlate>> s_Shown; // the oldest first

    CLASS(AnnouncementPlate, BRGameObject, m_Plate, m_Tail, m_Face, m_Margin, m_Rises, m_Beside)
};
