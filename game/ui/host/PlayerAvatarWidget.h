#pragma once
#include "engine/animation/Animator.h"
#include "engine/animation/Tween.h"
#include "engine/ui/Label.h"
#include "game/framework/level/SceneContext.h"
#include "game/loc/Localizers.h"
#include "game/session/PlayerData.h"

// Shows one player: face, colour, stars or points. It updates itself when the player's data changes.
class PlayerAvatarWidget : public BRGameObject, public ISceneContextInjector {
public:
    enum class DisplayMode { None, Stars, ScoreNumberSide, ScoreNumberBottom, Ready, Waiting };
    enum class AnimalDisplayMode { Hidden, Shown, ShownRotated };

    Ref<PlayerData> Player() const { return m_Player; }
    void SetPlayer(Ref<PlayerData> player);
    void SetShowPhoto(bool show);
    void SetMode(DisplayMode mode);
    void SetWidgetScale(float scale);
    float WidgetScale() const { return m_WidgetScale; }
    bool ShowName = true, ShowSabotages = false; // nothing reads these two or AnimalMode yet
    AnimalDisplayMode AnimalMode = AnimalDisplayMode::Hidden;

    // Points in quick succession are added up on one floating number, which then flies into the score.
    void UpdateScore(int32_t score);
    void SetShouldUpdateScoreVisual(bool should); // false: ignore changes of the player's points
    bool IsAnimated() const;
    void SetIsAnimated(bool animated);

    void UpdatePhoto(Ref<Texture> photo);
    void ToggleSelfie(bool on);            // asks the player for a photo, but only in the living room
    void ShowWord(const std::string& key); // below the face
    void ShowAvatarMedal(int place);
    void HideAvatarMedal() { m_Medals->SetActive(false); }

    void OnCreate() override;
    void OnFirstFrame() override;
    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    void OnPlayerDataWasUpdated(const OnPlayerDataUpdated& event);
    void UpdateUI();
    bool CanAnimate() const;
    void SetTrigger(const char* name);
    void FinishScoreChange();
    void Bounce();
    Routine AnimateScoreAddition(Ref<Label> label, int32_t scoreAdded, int32_t scoreAfterAdd);

    // Set in the template. The parts for the face, the score and the stars are optional.
    Ref<Rectangle> m_SidePanel; // contains the score
    Ref<SceneObject> m_StarsPanel, m_Medals, m_NoConnection;
    Ref<Rectangle> m_PictureMask;
    Ref<RawImage> m_Picture;
    Ref<Image> m_SelfieOverlay;
    Ref<Label> m_ScoreSideText, m_NewScoreTextTemplate, m_StarsText;
    Ref<BriLocTextLocalizer> m_Word;
    Ref<Rectangle> m_NewScoreContainer, m_MovingScoreContainer; // the floating number's parent while it waits, and while it flies
    std::vector<Ref<Image>> m_ImagesToTint;

    Ref<Animator> m_Animator;
    Ref<PlayerData> m_Player;
    std::string m_PlayerGuid;
    DisplayMode m_DisplayMode = DisplayMode::None;
    bool m_ShowPhoto = true, m_ShouldUpdateScore = true;
    float m_WidgetScale = 1;

    Ref<Label> m_CurrentNewScoreText; // the floating number, while it adds up points
    int32_t m_LastScore = 0, m_NewScoreStartValue = 0;
    double m_FinishScoreChangeTime = Infinity; // game time at which the number flies into the score
    RoutineHandle m_ScoreAdditionRoutine;
    Tween m_Bounce;

    CLASS(PlayerAvatarWidget, BRGameObject, m_SidePanel, m_StarsPanel, m_Medals, m_NoConnection, m_PictureMask, m_Picture, m_SelfieOverlay,
          m_ScoreSideText, m_NewScoreTextTemplate, m_NewScoreContainer, m_MovingScoreContainer, m_StarsText, m_Word, m_ImagesToTint)
};
