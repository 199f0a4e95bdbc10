#pragma once
#include "engine/ui/Label.h"
#include "game/foundation/BRMonoBehaviour.h"

// Hangs over a character and says something, always facing the picture.
class GenericPlayerSpeechBubble : public BRGameObject {
public:
    void ShowMessage(const std::string& message, float delay = 0); // seconds of game time until it hides; 0: until it is hidden
    void HideMessage() { m_Bubble->SetActive(false); }

    void OnFirstFrame() override;
    void OnFrame() override;

private:
    bool m_LookAtCamera = true;
    Ref<Label> m_Message;
    Ref<SceneObject> m_Bubble;

    CLASS(GenericPlayerSpeechBubble, BRGameObject, m_LookAtCamera, m_Message, m_Bubble)
};
