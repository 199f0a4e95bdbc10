#pragma once
#include "BoardServerSceneContext.h"
#include "engine/render/Renderer.h"
#include "game/audio/AudioHelper.h"
#include "game/foundation/BRFiniteStateMachine.h"

// The board's die: hangs above the player who may roll it, spins, and shows the players the result.
class BoardDiceController : public InLevel<BRFiniteStateMachine, IBoardSceneContextInjector> {
public:
    using ETheDieFaces = BoardGameConfig::ETheDieFaces;
    using TheDieConfig = BoardGameConfig::TheDieConfig;
    enum class EDiceState { IDLE, ROLLING, WAITING, SHOW_TO_CAMERA };

    void Show(const TheDieConfig& theDieConfig); // with its faces, in its theme's colour
    const TheDieConfig& CurrentConfig() const { return m_TheDieConfig; }
    Color BodyColor() const { return m_TheDieRenderer->materials().front()->color; }
    void MoveToPosition(Vector3 pos) { transform().SetPosition(pos); }
    void RollDice(); // if it is already rolling, it starts again
    ETheDieFaces LastDiceValue() const { return m_LastDiceFace; }
    bool WasRolledBefore() const { return !IsInState(EDiceState::IDLE); }
    bool IsInRolling() const { return IsInState(EDiceState::ROLLING); }

    void OnCreate() override;
    void OnDestroy() override;

private:
    struct FaceTextureConfig {
        ETheDieFaces Face = ETheDieFaces::NONE;
        Ref<Mesh> Sign;
        RECORD(Face, Sign)
    };
    struct ThemeTextureConfig {
        ETheme Theme = ETheme::UNIVERSAL;
        Ref<Material> Body;
        RECORD(Theme, Body)
    };

    void RollingOnEnter(FSMState*);
    void RollingOnUpdate();
    void WaitingOnEnter(FSMState*);
    Routine ShowToCameraOnEnterCR(FSMState*);
    ETheDieFaces DrawFace() const;
    void TurnToFace(ETheDieFaces face);

    std::vector<Ref<MeshRenderer>> m_FacesRenderers; // in the order of `TheDieConfig::Faces`; each faces along its own z axis
    std::vector<FaceTextureConfig> m_FacesTextures;
    Ref<MeshRenderer> m_TheDieRenderer;
    std::vector<ThemeTextureConfig> m_ThemeTextures;
    Ref<Transform> m_Middle; // the whole die rotates about it

    TheDieConfig m_TheDieConfig;
    ETheDieFaces m_LastDiceFace = ETheDieFaces::NONE;
    float m_RollingTime = 0; // seconds left
    AudioClipHandle m_DiceShakeClip;

    CLASS(BoardDiceController, BRFiniteStateMachine, m_FacesRenderers, m_FacesTextures, m_TheDieRenderer, m_ThemeTextures, m_Middle)
};
