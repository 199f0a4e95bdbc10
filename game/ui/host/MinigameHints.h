#pragma once
#include "engine/render/Texture.h"
#include "game/audio/AudioList.h"
#include "game/loc/Localizers.h"

enum class LoadingHintType { GOAL, AVOID, BONUS, TIP };

// What the loading cover tells about a game, in words, in pictures or in both.
struct MinigameHintConfig {
    LoadingHintType HintType = LoadingHintType::GOAL;
    std::string HintTextKey;
    std::vector<Ref<Sprite>> HintImages;

    bool IsTextType() const { return !HintTextKey.empty(); }

    RECORD(HintType, HintTextKey, HintImages)
};

// Shows one of them.
class MinigameHintUI : public BRGameObject {
public:
    void SetTextOrImages(const std::string& textKey, const std::vector<Ref<Sprite>>& images);

private:
    Ref<BriLocTextLocalizer> m_HintText;
    Ref<Transform> m_ImageContainer;
    Ref<SceneObject> m_ImagePrefab; // with an Image

    CLASS(MinigameHintUI, BRGameObject, m_HintText, m_ImageContainer, m_ImagePrefab)
};

void ColorByGame(Image& image); // that is played; between games it keeps its own

// A message over a game.
struct HintSetup {
    enum class HintPosition { CENTER, TOP_CENTER, BOTTOM_CENTER };
    enum class AnimType { FadeInOut, InAndOut };

    std::string titleText, hintText; // without a title there is none
    HintPosition hintPosition = HintPosition::TOP_CENTER;
    bool animated = true;
    AnimType AnimationType = AnimType::InAndOut;
    float stayOnScreenTime = -1; // seconds; not above 0: until somebody hides it
    bool playSound = false;      // when it has come
    AudioList::Sounds soundId = AudioList::Sounds::NONE;
    bool blurEnabled = true; // of the picture behind it

    RECORD(titleText, hintText, hintPosition, animated, AnimationType, stayOnScreenTime, playSound, soundId, blurEnabled)
};
