#include "GenericPlayerSpeechBubble.h"
#include "engine/render/Camera.h"
#include "game/loc/BriLoc.h"

REGISTER(GenericPlayerSpeechBubble, ShowMessage, HideMessage)

void GenericPlayerSpeechBubble::OnFirstFrame()
{
    BRGameObject::OnFirstFrame();
    HideMessage();
}

// Parallel to the image plane instead of facing the camera, so that text at the edge of the screen stays upright.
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
