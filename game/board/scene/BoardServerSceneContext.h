#pragma once
#include "game/board/BoardRules.h"
#include "game/framework/level/Minigame.h"

class BoardAnnouncements;
class BoardCameraController;
class BoardDiceController;
class BoardGameState;
class BoardOrangutan;
class BoardPlayerManager;
class BoardServerUI;

// On the root of the board's scene: hands out its parts by their own classes.
class BoardServerSceneContext
    : public MinigameSceneContext<::BoardRules, BoardGameState, BoardPlayerManager, BoardServerUI, BoardCameraController> {
public:
    Ref<::BoardRules> BoardRules() { return SpecificRules(); }
    Ref<BoardDiceController> DiceController();
    Ref<::BoardAnnouncements> BoardAnnouncements();
    Ref<BoardOrangutan> Orangutan(); // none on the party's board

private:
    Ref<BoardDiceController> m_DiceController;
    Ref<::BoardAnnouncements> m_BoardAnnouncements;
    Ref<BoardOrangutan> m_BoardOrangutan;

    CLASS(BoardServerSceneContext, SceneContext)
};
struct IBoardSceneContextInjector {
    Ref<BoardServerSceneContext> BoardSceneContext;
};
