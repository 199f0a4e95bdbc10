#include "GenericPlayerSpeechBubble.h"
#include "engine/render/Camera.h"
#include "game/loc/BriLoc.h"

REGISTER(GenericPlayerSpeechBubble, ShowMessage, HideMessage)

void GenericPlayerSpeechBubble::OnFirstFrame()
{
    BRGameObject::OnFirstFrame();
    HideMessage();
}

// Parallel to the picture, not towards the camera: words at its edge stay upright.
void GenericPlayerSpeechBubble::OnFrame()
{
    const Ref<Camera> camera = m_LookAtCamera ? Camera::Main() : Ref<Camera>();
    if (camera)
        transform().LookAt(transform().Position() + camera->transform().Forward(), camera->transform().Up());
}

void GenericPlayerSpeechBubble::ShowMessage(const std::string& message, float delay)
{
    m_Bubble->SetActive(true);
    m_Message->rightToLeft = BriLoc::Instance().CurrentLanguageConfig().IsRightToLeft;
    m_Message->SetText(message);
    if (delay > 0)
        CallLater(delay, {this, &GenericPlayerSpeechBubble::HideMessage});
}
