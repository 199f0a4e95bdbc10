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

// On the root of the board's scene: returns the main parts of the scene with their own types, such as BoardOrangutan.
class BoardServerSceneContext
    : public MinigameSceneContext<::BoardRules, BoardGameState, BoardPlayerManager, BoardServerUI, BoardCameraController> {
public:
    Ref<::BoardRules> BoardRules() { return SpecificRules(); }
    Ref<BoardDiceController> DiceController();
    Ref<::BoardAnnouncements> BoardAnnouncements();
    Ref<BoardOrangutan> Orangutan(); // null on the board for several players

private:
    Ref<BoardDiceController> m_DiceController;
    Ref<::BoardAnnouncements> m_BoardAnnouncements;
    Ref<BoardOrangutan> m_BoardOrangutan;

    CLASS(BoardServerSceneContext, SceneContext)
};
struct IBoardSceneContextInjector {
    Ref<BoardServerSceneContext> BoardSceneContext;
};
