#include "MessageWidget.h"
#include "game/audio/AudioHelper.h"
#include "game/foundation/Extensions.h"

REGISTER(UIServerMessageWidget, HideHint)

void UIServerMessageWidget::OnCreate()
{
    m_Animator = object->Get<Animator>();
    transform().SetLocalPosition(Vector3(0));
    transform().SetLocalScale(Vector3(1));
    m_Title.Frame->SetActive(false);
    m_TitleBig.Frame->SetActive(false);
    object->Get<WidgetGroup>()->alpha = 0;
    if (const Ref<Camera> camera = Camera::Main())
        m_CameraEffectsController = camera->object->Get<CameraEffectsController>();
    BREvents::AddListener(this, &UIServerMessageWidget::OnShowHint);
    BREvents::AddListener(this, &UIServerMessageWidget::OnHideHint);
}

void UIServerMessageWidget::ShowHint(Shared<HintSetup> setup)
{
    if (!object->IsActive())
        return;
    EndBlur();
    m_HintSetup = setup;
    if (!setup)
        return;
    m_Panel->SetParent(m_Places.at(static_cast<size_t>(setup->hintPosition)), false);
    m_Animator->SetBool("NoAnims", !setup->animated);
    m_Animator->SetInteger("AnimType", static_cast<int>(setup->AnimationType));
    m_Animator->SetBool("Shown", true);
    m_Sound.Stop(); // the previous hint may have been replaced before its sound played
    if (setup->playSound)
        m_Sound = StartRoutine(PlaySoundWhenShownCR());
    m_CurrentHintSequence.Kill();
    if (setup->stayOnScreenTime > 0) {
        Sequence hiding(this);
        hiding.Wait(setup->stayOnScreenTime).Call({this, &UIServerMessageWidget::HideHint}).SetClock(Clock::Game);
        m_CurrentHintSequence = hiding;
    }

    ShowTitle();
    m_IsBlurring = m_CameraEffectsController && setup->blurEnabled;
    if (m_IsBlurring)
        m_CameraEffectsController->SetBlurEnabled(true);
    const bool hasTitle = !setup->titleText.empty(), hasText = !setup->hintText.empty();
    m_DescriptionTextWithTitle->transform().Parent()->object->SetActive(hasText && hasTitle);
    m_DescriptionTextWithoutTitle->transform().Parent()->object->SetActive(hasText && !hasTitle);
    m_DescriptionTextWithTitle->SetText(WithLineBreaks(setup->hintText));
    m_DescriptionTextWithoutTitle->SetText(setup->hintText);
    transform().SetSiblingIndex(transform().Parent()->ChildCount() - 1); // in front of the other widgets
}

void UIServerMessageWidget::ShowTitle()
{
    m_Title.Frame->SetActive(false);
    m_TitleBig.Frame->SetActive(false);
    constexpr ptrdiff_t firstLongOne = 14; // letters from which on a title counts as long
    const std::string& text = m_HintSetup->titleText;
    if (text.empty())
        return;
    const auto letters = std::ranges::count_if(text, [](char c) { return (c & 0xc0) != 0x80; });
    const Title& title = letters < firstLongOne ? m_Title : m_TitleBig;
    title.Frame->SetActive(true);
    title.Text->SetText(GenTitleText());
    ColorByGame(*title.Frame->transform().Child(0)->object->Get<Image>());
}

std::string UIServerMessageWidget::GenTitleText() const { return HTMLTitle(m_HintSetup->titleText); }

std::string UIServerMessageWidget::WithLineBreaks(std::string text)
{
    constexpr std::string_view written = "\\n";
    for (size_t at = text.find(written); at != text.npos; at = text.find(written, at))
        text.replace(at, written.size(), "\n");
    return text;
}

Routine UIServerMessageWidget::PlaySoundWhenShownCR()
{
    const Shared<HintSetup> setup = m_HintSetup;
    while (!m_Animator->Current().Is("Shown"))
        co_await NextFrame();
    AudioHelper::PlayAudio(setup->soundId);
}

void UIServerMessageWidget::HideHint()
{
    m_Animator->SetBool("Shown", false);
    m_Sound.Stop();
    EndBlur();
}

void UIServerMessageWidget::EndBlur()
{
    if (std::exchange(m_IsBlurring, false) && m_CameraEffectsController)
        m_CameraEffectsController->SetBlurDisabled();
}
