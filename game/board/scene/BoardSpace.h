#pragma once
#include "BoardServerSceneContext.h"
#include "engine/render/Renderer.h"
#include "engine/ui/Label.h"

// The cup at the end of the board: jumps for everybody who gets farther than all before.
class BoardTrophySpace : public BRGameObject {
public:
    void ShowFinish(int index);

private:
    int m_CurrentIndex = -1;

    CLASS(BoardTrophySpace, BRGameObject)
};

// A space of the board, dressed as its tile wants it.
class BoardSpace : public InLevel<BRGameObject, IBoardSceneContextInjector> {
public:
    int BoardIndex() const { return m_BoardIndex; }
    Shared<::BoardTile> BoardTile() const { return m_BoardTile; } // none: the board is shorter
    int GetWinnerOffset() const { return m_BoardIndex - FirstFinishTile; }
    bool IsSpring() const { return m_BoardTile->TileType == EBoardTileType::SPRING; }
    void ChangeShift(); // of a spring that has thrown somebody

    void StepOnSpaceByCharacter();
    void StepOnSpringByCharacter(); // it throws them
    Vector3 ShowFinish();           // rises with whoever arrives: by so much above where it lies

    void OnCreate() override;
    void OnFirstFrame() override { RefreshIconOnSpace(); }

private:
    static constexpr int FirstFinishTile = 30;
    void RefreshIconOnSpace();
    std::string KindOfTile() const;
    bool HasGame() const;
    Ref<Sprite> Picture() const;

    int m_BoardIndex = 0;                   // the first is 0
    Ref<Transform> m_Kinds;                 // below it one thing for each: "GAME", "RANDOM_GAME", "Spring+2" …
    Ref<SpriteRenderer> m_GameIconRenderer; // the game that is played here, or in place of the thing's "Sign"
    Ref<Label> m_TileNameText;              // in place of what nobody has drawn
    Ref<Transform> m_Stand;                 // of a finish space: what rises
    Ref<SceneObject> m_CheckpointSign;      // template

    Shared<::BoardTile> m_BoardTile; // the session's own
    bool m_HasCheckpointSign = false;

    CLASS(BoardSpace, BRGameObject, m_BoardIndex, m_Kinds, m_GameIconRenderer, m_TileNameText, m_Stand, m_CheckpointSign)
};
