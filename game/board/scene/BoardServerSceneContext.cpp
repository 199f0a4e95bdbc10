#include "BoardServerSceneContext.h"
#include "BoardAnnouncements.h"
#include "BoardCameraController.h"
#include "BoardDiceController.h"
#include "BoardGameState.h"
#include "BoardOrangutan.h"
#include "BoardPlayer.h"
#include "BoardServerUI.h"

REGISTER(BoardServerSceneContext)

template<class T>
static Ref<T> Part(const SceneObject& scene, Ref<T>& part) // finds inactive parts, too
{
    if (!part)
        part = scene.InChildren<T>(true);
    return part;
}

Ref<BoardDiceController> BoardServerSceneContext::DiceController() { return Part(*object, m_DiceController); }
Ref<BoardAnnouncements> BoardServerSceneContext::BoardAnnouncements() { return Part(*object, m_BoardAnnouncements); }
Ref<BoardOrangutan> BoardServerSceneContext::Orangutan() { return Part(*object, m_BoardOrangutan); }
