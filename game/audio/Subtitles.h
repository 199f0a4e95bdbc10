#pragma once
#include "game/foundation/BRMonoBehaviour.h"

struct SubtitleItem {
    int Index = 0;                    // the number written in the file
    float StartTime = 0, EndTime = 0; // seconds from the start of the clip; −0.001 when it cannot be read
    std::string Text;
    bool operator==(const SubtitleItem&) const = default;
};

// Reads the common format of subtitles: a number, `00:00:01,000 --> 00:00:02,500`, lines of text, an empty line.
struct SrtParser {
    static std::vector<SubtitleItem> ParseItems(std::string_view data); // throws when a block has no number
};

// Shows and hides the subtitles of one clip. Uses PausableAudioTime, which stops while sound is paused.
class SubtitlePlayer : public BRGameObject {
public:
    Delegate<int, const std::string&> OnSubtitleStarted, OnSubtitleEnded; // the item's index in the list, its text

    void StartSubtitles(std::vector<SubtitleItem> items);
    void ClearSubtitles(); // does not raise OnSubtitleEnded for visible ones

    void OnFrame() override;

private:
    std::vector<SubtitleItem> m_Items;
    std::vector<int> m_VisibleSubtitles;
    size_t m_Index = 0; // next item to show
    float m_StartAudioTime = 0;

    CLASS(SubtitlePlayer, BRGameObject)
};
