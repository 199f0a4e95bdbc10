#pragma once
#include "engine/ui/Graphic.h"
#include "game/foundation/Motion.h"

// Moods of AI players.
enum class Emotions { Happy, Mad, VolleyBall, Banana, Competitive, Weird };

struct IconType {
    Emotions Name = Emotions::Happy;
    std::vector<Ref<Sprite>> Icons;
    RECORD(Name, Icons)
};

// A speech bubble with an icon, which floats beside an AI player.
class AISpeechUI : public BRGameObject {
public:
    void Show(Emotions emotion, float time); // time in seconds; ignored while a bubble is visible
    void Follow(Ref<Transform> target);

    void OnCreate() override;
    void OnFirstFrame() override;

private:
    Ref<Sprite> PictureFor(Emotions emotion) const;

    Ref<SceneObject> m_SpeechBubble;
    Ref<Image> m_Icon;
    std::vector<IconType> m_Emoticons;

    Ref<::Follow> m_Follow;
    RoutineHandle m_ShowingEmotion;

    CLASS(AISpeechUI, BRGameObject, m_SpeechBubble, m_Icon, m_Emoticons)
};
