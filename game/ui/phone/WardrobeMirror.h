#pragma once
#include "engine/render/Camera.h"
#include "engine/ui/Graphic.h"
#include "game/characters/PlayerAvatarFactory.h"

// The mirror in the wardrobe: the player's ape in what it wears. It shows off whatever it has just put on, and turns round in it.
class WardrobeMirror : public BRGameObject {
public:
    void Show(const std::vector<int32_t>& worn);
    void LookAt(std::optional<EAvatarPropType> place) { m_Place = place; } // from near by; none: at all of it

    void OnEnable() override;
    void OnDisable() override;
    void OnFrame() override;

private:
    struct Sight {
        float from = 0;             // metres above the ground, up to the top of its hat
        float width = 1;            // metres, at least
        float angle = 20, down = 4; // degrees: the wider, the larger is what comes near; the camera looks so far down
        RECORD(from, width, angle, down)
    };
    Routine PrepareCR();
    void PutOn(EAvatarPropId id);
    void TakeOff(AvatarPropContainer& thing);
    void MeasureHat();
    void FitPicture();
    void Look();
    void Turn();

    Ref<RawImage> m_Picture;
    float m_MostPixels = 2e6f;         // of its picture: phones have small screens with many
    std::vector<Sight> m_Sights;       // all of it, head, body, feet
    float m_GlideTime = .2f;           // seconds that the view takes from one to the other, about
    float m_Sway = 24, m_SwayTime = 7; // degrees to each side; seconds there and back
    float m_FrontTime = 2;             // seconds in which it shows what is new, before it turns round
    float m_RoundEvery = 9;            // seconds

    Ref<PlayerAvatarFactory> m_Factory; // a template: nothing here needs a living one
    Ref<SceneObject> m_Room, m_Ape;     // as long as somebody looks
    Ref<Transform> m_Head;
    float m_HatTop = 0; // metres above the head's joint
    Ref<Camera> m_Camera;
    std::vector<Ref<AvatarPropContainer>> m_Worn;
    std::optional<EAvatarPropType> m_Place;
    bool m_IsDressed = false; // what it wore when it came is nothing new
    bool m_IsReady = false, m_IsSeen = false;
    Vector3 m_Part{0}, m_PartSpeed{0}; // how high its top is, and how much below it is seen: metres
    Vector3 m_Lens{0}, m_LensSpeed{0}; // angle and how far down
    double m_Begin = 0, m_NextRound = 0;
    float m_Angle = 0, m_AngleSpeed = 0, m_Rounds = 0; // degrees; whole rounds that it has begun

    CLASS(WardrobeMirror, BRGameObject, m_Picture, m_MostPixels, m_Sights, m_GlideTime, m_Sway, m_SwayTime, m_FrontTime, m_RoundEvery)
};
