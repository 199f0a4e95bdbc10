#pragma once
#include "engine/ui/Canvas.h"
#include "game/audio/VorkaleeAudio.h"
#include "game/loc/Localizers.h"
#include "game/session/SessionEvents.h"

// Shows subtitles for speech on the television, one sentence at a time, if they are enabled in the options.
class UISubtitles : public BRGameObject {
public:
    enum class SubtitlePosition { UP, DOWN };

    void RemoveSpecificSubtitle(const std::string& text); // does nothing if another one is shown
    void RemoveVisibleSubtitles();
    void SetSubtitleActive(bool active) { m_Canvas->SetEnabled(active); }
    void SetSubtitlePos(SubtitlePosition subPos);

    void OnCreate() override;

private:
    void OnAudioStarted(const OnSubtitledAudioStarted& event) { m_SubPlayer->StartSubtitles(event.Items); }
    void OnAudioStopped(const OnSubtitledAudioStopped&) { StopSubtitles(); }
    void OnRestartFullGame(const RestartFullGameStartedEvent&) { StopSubtitles(); }
    void StopSubtitles();
    void OnSubtitleStarted(int index, const std::string& text);
    void OnSubtitleEnded(int, const std::string& text) { RemoveSpecificSubtitle(text); }

    Ref<BriLocTextLocalizer> m_SubtitlesText;
    SubtitlePosition m_SubtitlePos = SubtitlePosition::DOWN;
    float m_OffsetFromEdge = 100; // canvas units

    Ref<SubtitlePlayer> m_SubPlayer;
    Ref<Canvas> m_Canvas;
    Ref<Rectangle> m_Anchor; // the text's rectangle

    CLASS(UISubtitles, BRGameObject, m_SubtitlesText, m_SubtitlePos, m_OffsetFromEdge)
};
