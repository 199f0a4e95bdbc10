#pragma once
#include "BoardServerSceneContext.h"
#include "engine/render/Renderer.h"
#include "engine/ui/Label.h"

// The trophy at the end of the board. It jumps whenever a player gets further than all players before.
class BoardTrophySpace : public BRGameObject {
public:
    void ShowFinish(int index);

private:
    int m_CurrentIndex = -1;

    CLASS(BoardTrophySpace, BRGameObject)
};

// A space of the board. Its `BoardTile` decides how it looks.
class BoardSpace : public InLevel<BRGameObject, IBoardSceneContextInjector> {
public:
    int BoardIndex() const { return m_BoardIndex; }
    Shared<::BoardTile> BoardTile() const { return m_BoardTile; } // null: the board has fewer spaces
    int GetWinnerOffset() const { return m_BoardIndex - FirstFinishTile; }
    bool IsSpring() const { return m_BoardTile->TileType == EBoardTileType::SPRING; }
    void ChangeShift(); // for when a spring has thrown a piece

    void StepOnSpaceByCharacter();
    void StepOnSpringByCharacter(); // shows that the spring throws a piece
    Vector3 ShowFinish();           // raises a finish space for the arriving piece; returns the offset in metres

    void OnCreate() override;
    void OnFirstFrame() override { RefreshIconOnSpace(); }

private:
    static constexpr int FirstFinishTile = 30;
    void RefreshIconOnSpace();
    std::string KindOfTile() const;
    bool HasGame() const;
    Ref<Sprite> Picture() const;

    int m_BoardIndex = 0;                   // counted from 0
    Ref<Transform> m_Kinds;                 // parent of one model per type: "GAME", "RANDOM_GAME", "Spring+2" …
    Ref<SpriteRenderer> m_GameIconRenderer; // icon of the game or type; replaces the "Sign" of the model
    Ref<Label> m_TileNameText;              // shown if there is no icon or model
    Ref<Transform> m_Stand;                 // the part of a finish space that rises
    Ref<SceneObject> m_CheckpointSign;      // template

    Shared<::BoardTile> m_BoardTile; // from the session's copy of the board
    bool m_HasCheckpointSign = false;

    CLASS(BoardSpace, BRGameObject, m_BoardIndex, m_Kinds, m_GameIconRenderer, m_TileNameText, m_Stand, m_CheckpointSign)
};
