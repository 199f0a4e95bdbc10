#include "UIBoardStarsWidget.h"
#include "engine/data/Resources.h"

REGISTER(UIBoardStarsWidget)

Tween UIBoardStarsWidget::Grow(Transform& what, float size) const
{
    return ScaleTo(what, size, m_PopDuration).SetEase(size > 0 ? Ease::Back : Ease::In).SetClock(Clock::Game);
}

void UIBoardStarsWidget::OnCreate()
{
    BRGameObject::OnCreate();
    m_Number->object->SetActive(false);
}

void UIBoardStarsWidget::OnAfterFrame() { transform().SetRotation(Quaternion(1, 0, 0, 0)); }

// Stars

void UIBoardStarsWidget::InitStar(int starCount)
{
    constexpr float apart = .42f; // metres
    m_StarsLayoutGroup->object->SetActive(true);
    m_Number->object->SetActive(false);
    for (int i = 0; i < starCount; ++i) {
        const Ref<SceneObject> star = Instantiate(m_StarTemplate, m_StarsLayoutGroup);
        star->transform().SetLocalPosition({(i - (starCount - 1) * .5f) * apart, 0, 0});
        star->SetActive(false);
        m_Stars.push_back(star);
    }
}

void UIBoardStarsWidget::ShowStars()
{
    for (const Ref<SceneObject>& star : m_Stars)
        star->SetActive(true);
}

void UIBoardStarsWidget::HideStar()
{
    if (m_Stars.empty())
        return;
    Grow(m_Stars.back()->transform(), 0);
    m_Stars.pop_back();
}

// The number

void UIBoardStarsWidget::InitNumber(int count)
{
    m_StarsLayoutGroup->object->SetActive(false);
    m_Number->object->SetActive(true);
    m_Number->SetLocalScale(Vector3(0));
    Grow(*m_Number, 1);
    m_NumberText->SetText(std::to_string(count));
}

void UIBoardStarsWidget::HideNumber()
{
    const int count = std::atoi(m_NumberText->Text().c_str());
    if (count == 0)
        return;
    Sequence change(this);
    change.Append(Grow(*m_Number, 0));
    change.Call([this, count] { m_NumberText->SetText(count > 1 ? std::to_string(count - 1) : ""); });
    change.Append(Grow(*m_Number, 1));
}

void UIBoardStarsWidget::HideWidget() { ScaleTo(transform(), 0, .5f).SetClock(Clock::Game); }
