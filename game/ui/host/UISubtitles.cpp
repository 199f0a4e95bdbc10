#include "UISubtitles.h"
#include "game/session/ServerPrefs.h"

REGISTER(UISubtitles, RemoveVisibleSubtitles, SetSubtitleActive)

void UISubtitles::OnCreate()
{
    BRGameObject::OnCreate();
    m_SubPlayer = object->Get<SubtitlePlayer>();
    m_Canvas = object->Get<Canvas>();
    m_Anchor = m_SubtitlesText->object->Get<Rectangle>();
    SetSubtitlePos(m_SubtitlePos);
    BREvents::AddListener(this, &UISubtitles::OnAudioStarted);
    BREvents::AddListener(this, &UISubtitles::OnAudioStopped);
    BREvents::AddListener(this, &UISubtitles::OnRestartFullGame);
    m_SubPlayer->OnSubtitleStarted.Add({this, &UISubtitles::OnSubtitleStarted});
    m_SubPlayer->OnSubtitleEnded.Add({this, &UISubtitles::OnSubtitleEnded});
    m_Canvas->SetEnabled(false);
}

void UISubtitles::OnSubtitleStarted(int, const std::string& text)
{
    m_Canvas->SetEnabled(ServerPrefs::Instance().UseSubtitles);
    if (m_Canvas->IsEnabled())
        m_SubtitlesText->SetText(text);
}

void UISubtitles::RemoveSpecificSubtitle(const std::string& text)
{
    if (m_SubtitlesText->Text() == text) // a newer subtitle may have replaced this one
        RemoveVisibleSubtitles();
}

void UISubtitles::RemoveVisibleSubtitles()
{
    m_Canvas->SetEnabled(false);
    m_SubtitlesText->SetText("");
}

void UISubtitles::StopSubtitles()
{
    m_SubPlayer->ClearSubtitles();
    RemoveVisibleSubtitles();
}

void UISubtitles::SetSubtitlePos(SubtitlePosition subPos)
{
    m_SubtitlePos = subPos;
    const bool above = subPos == SubtitlePosition::UP;
    m_Anchor->anchorMin.y = m_Anchor->anchorMax.y = m_Anchor->pivot.y = above ? 1 : 0;
    m_Anchor->anchoredPosition.y = above ? -m_OffsetFromEdge : m_OffsetFromEdge;
}
