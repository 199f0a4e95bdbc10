#pragma once
#include "BoardServerSceneContext.h"

class BoardPlayer;

struct TriggerAnnouncementEvent : BRBaseEvent { // something is to be said. The sender: where it floats
    EAnnouncementType Type = EAnnouncementType::START_BOARD_GAME;
    Ref<BoardPlayer> Player; // whom it is about
    std::string LevelName;   // … which game
    int32_t TheDieValue = 0; // … what was rolled; 0: nothing
    ETheme Theme = ETheme::UNIVERSAL;
    std::vector<Ref<ServerPlayer>> BoxWithPlayers; // whose faces whirl by
};
struct HideAnnouncementEvent : BRBaseEvent {};

// Says on the television what happens on the board, as the rules' table has it. One thing at a time: a new one takes the last one's place.
class BoardAnnouncements : public InLevel<BRGameObject, IBoardSceneContextInjector> {
public:
    Routine WaitForCompletion(); // of what is being said; 2 s of what would stay

    void OnCreate() override;

private:
    using AnnouncementSetup = BoardRules::AnnouncementSetup;

    void TriggerAnnouncement(const TriggerAnnouncementEvent& e);
    void HideAnnouncement(const HideAnnouncementEvent&) { Hide(); }
    void Hide();
    Routine ShowAnnouncement(TriggerAnnouncementEvent e, AnnouncementSetup setup);
    void ShowHint(const TriggerAnnouncementEvent& e, const std::string& key) const;
    std::string HintText(const TriggerAnnouncementEvent& e, const std::string& key) const;
    void Float(const TriggerAnnouncementEvent& e, const AnnouncementSetup& setup) const;

    RoutineHandle m_Current; // says it, and ends when it has been seen
    bool m_ShowingSomeAnct = false;
    bool m_StaysUntilHidden = false;

    CLASS(BoardAnnouncements, BRGameObject)
};
