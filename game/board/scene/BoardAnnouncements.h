#pragma once
#include "BoardServerSceneContext.h"

class BoardPlayer;

struct TriggerAnnouncementEvent : BRBaseEvent { // requests an announcement. Floating text appears at `sender`
    EAnnouncementType Type = EAnnouncementType::START_BOARD_GAME;
    Ref<BoardPlayer> Player; // the player it is about
    std::string LevelName;   // the game it is about
    int32_t TheDieValue = 0; // the number that was rolled; 0: none
    ETheme Theme = ETheme::UNIVERSAL;
    std::vector<Ref<ServerPlayer>> BoxWithPlayers; // players whose faces are on the reel
};
struct HideAnnouncementEvent : BRBaseEvent {};

// Announces on the television what happens on the board, as defined by the table in `BoardRules`. A new announcement replaces the previous
// one.
class BoardAnnouncements : public InLevel<BRGameObject, IBoardSceneContextInjector> {
public:
    Routine WaitForCompletion(); // of the current announcement; at most 2 seconds if it has no end of its own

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

    RoutineHandle m_Current; // shows the announcement, and ends when its time is over
    bool m_ShowingSomeAnct = false;
    bool m_StaysUntilHidden = false;

    CLASS(BoardAnnouncements, BRGameObject)
};
