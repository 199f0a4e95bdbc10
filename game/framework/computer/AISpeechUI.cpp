#include "AISpeechUI.h"
#include "game/foundation/Extensions.h"

REGISTER(AISpeechUI)

void AISpeechUI::OnCreate() { m_Follow = object->Get<::Follow>(); }

void AISpeechUI::OnFirstFrame()
{
    if (!m_ShowingEmotion.IsActive())
        m_SpeechBubble->SetActive(false);
}

void AISpeechUI::Follow(Ref<Transform> target) { m_Follow->Target = target; }

void AISpeechUI::Show(Emotions emotion, float time)
{
    const Ref<Sprite> picture = PictureFor(emotion);
    if (!picture || m_ShowingEmotion.IsActive())
        return;
    m_Icon->picture = picture;
    m_SpeechBubble->SetActive(true);
    m_ShowingEmotion = StartDelayedAction(*this, [this] { m_SpeechBubble->SetActive(false); }, time);
}

Ref<Sprite> AISpeechUI::PictureFor(Emotions emotion) const
{
    std::vector<IconType> fitting = m_Emoticons;
    std::erase_if(fitting, [=](const IconType& type) { return type.Name != emotion; });
    return RandomOf(RandomOf(fitting, Random::cosmetic).Icons, Random::cosmetic);
}
