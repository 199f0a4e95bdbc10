#pragma once
#include "engine/render/Texture.h"
#include "game/audio/AudioList.h"
#include "game/loc/Localizers.h"

enum class LoadingHintType { GOAL, AVOID, BONUS, TIP };

// A hint about a game on the loading cover: text, images or both.
struct MinigameHintConfig {
    LoadingHintType HintType = LoadingHintType::GOAL;
    std::string HintTextKey;
    std::vector<Ref<Sprite>> HintImages;

    bool IsTextType() const { return !HintTextKey.empty(); }

    RECORD(HintType, HintTextKey, HintImages)
};

// Shows one hint.
class MinigameHintUI : public BRGameObject {
public:
    void SetTextOrImages(const std::string& textKey, const std::vector<Ref<Sprite>>& images);

private:
    Ref<BriLocTextLocalizer> m_HintText;
    Ref<Transform> m_ImageContainer;
    Ref<SceneObject> m_ImagePrefab; // with an Image

    CLASS(MinigameHintUI, BRGameObject, m_HintText, m_ImageContainer, m_ImagePrefab)
};

void ColorByGame(Image& image); // sets the current game's colour; between games, the image keeps its own

// A message over a game.
struct HintSetup {
    enum class HintPosition { CENTER, TOP_CENTER, BOTTOM_CENTER };
    enum class AnimType { FadeInOut, InAndOut };

    std::string titleText, hintText; // empty ones are not shown
    HintPosition hintPosition = HintPosition::TOP_CENTER;
    bool animated = true;
    AnimType AnimationType = AnimType::InAndOut;
    float stayOnScreenTime = -1; // seconds; 0 or less: until HideHint is called
    bool playSound = false;      // once the message has fully appeared
    AudioList::Sounds soundId = AudioList::Sounds::NONE;
    bool blurEnabled = true; // blurs the game behind the message

    RECORD(titleText, hintText, hintPosition, animated, AnimationType, stayOnScreenTime, playSound, soundId, blurEnabled)
};
