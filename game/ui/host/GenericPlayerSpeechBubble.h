#pragma once
#include "engine/ui/Label.h"
#include "game/foundation/BRMonoBehaviour.h"

// A speech bubble over a character, always parallel to the screen.
class GenericPlayerSpeechBubble : public BRGameObject {
public:
    void ShowMessage(const std::string& message, float delay = 0); // delay: seconds of game time until it hides; 0: it stays
    void HideMessage() { m_Bubble->SetActive(false); }

    void OnFirstFrame() override;
    void OnFrame() override;

private:
    bool m_LookAtCamera = true;
    Ref<Label> m_Message;
    Ref<SceneObject> m_Bubble;

    CLASS(GenericPlayerSpeechBubble, BRGameObject, m_LookAtCamera, m_Message, m_Bubble)
};
