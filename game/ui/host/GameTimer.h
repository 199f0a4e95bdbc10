#pragma once
#include "engine/animation/Animator.h"
#include "engine/ui/Canvas.h"
#include "game/framework/level/SceneContext.h"
#include "game/loc/Localizers.h"

// Shows a game's remaining time: minutes and seconds, then the last ten seconds in large numbers and with sounds.
class UIServerGameTimer : public Component, public ISceneContextInjector {
public:
    static constexpr int LastSeconds = 10; // shown in large numbers and with sounds

    void ShowGameTimer(bool show);
    void ShowLastBall(bool show, const std::string& textKey); // replaces the time by a text, such as "Last ball!" in overtime
    Routine ShowRoundStart();                                 // shows how many points earn one, two and three stars
    float RoundStartDuration() const;
    void HideAllParts();

    // For animation clips to call
    void MoveToCenter();
    void MoveBack();
    void OnMovedToCenter();

    void OnCreate() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnAfterFrame() override;

private:
    void ShowSeconds(int seconds);

    Ref<Label> m_NormalTimerText, m_WarningTimerText;
    Ref<SceneObject> m_RoundStart, m_LastBall;
    Ref<Label> m_Star1ValueText, m_Star2ValueText, m_Star3ValueText;
    float m_RoundStartDuration = 1.8f, m_TeamRoundStartDuration = 1.8f; // seconds; team games show "VS" before it

    Ref<WidgetGroup> m_Group;
    Ref<Animator> m_Animator, m_WarningTimerTextAnim;
    bool m_IsShowing = false;
    int m_LastSeconds = 0;

    CLASS(UIServerGameTimer, Component, m_NormalTimerText, m_WarningTimerText, m_RoundStart, m_LastBall, m_Star1ValueText, m_Star2ValueText,
          m_Star3ValueText, m_RoundStartDuration, m_TeamRoundStartDuration)
};

// Shows the game's name and goal.
class GameTitle : public BRGameObject, public ISceneContextInjector {
public:
    void OnCreate() override;

private:
    Ref<BriLocTextLocalizer> m_Name, m_Goal;

    CLASS(GameTitle, BRGameObject, m_Name, m_Goal)
};

// A countdown: a dial while players have to act, or large numbers and "GO" before a round.
class CountdownUI : public BRGameObject {
public:
    enum class CountdownStyle { CLOCK, GO, READY_GO };
    struct HideCountdownEvent : BRBaseEvent {}; // stops all countdowns

    bool PlayCountdownSound = false, CameraShake = true;
    float ScaleFactor = 1; // of the dial

    // Calls `onFinished` when the dial has run out. Pass it only with CLOCK: the large numbers restart the countdown every second, which
    // discards the callback.
    void ShowCountdownWithSeconds(int seconds, CountdownStyle style, const std::string& title = {}, bool shake = false,
                                  Callback<void()> onFinished = {});
    void StopCountdown();
    void SetClockColor(Color color, bool keepAlpha);
    Color GetClockColor() const { return m_ClockBG->color; }
    void AddCountdownFinishedCallback(Callback<void()> action) { m_OnFinishedCountdown.Add(action); }
    void RemoveCountdownFinishedCallback(Callback<void()> action) { m_OnFinishedCountdown.Remove(action); }
    void EndOfCountdownAnimationLoop(); // called by the clip of the large text

    void OnCreate() override;
    void OnFrame() override;

private:
    void StartDial();
    void ShowNumber();
    void ShowTitle(const std::string& title);
    void ShowText(const std::string& text, const std::string& clip);
    void StartTimer(float duration);
    void CameraShakeAndPlaySound(int value);
    void OnHideCountdown(const HideCountdownEvent&) { StopCountdown(); }

    Ref<SceneObject> m_GoPanel, m_ClockStyleCountdown, m_Header;
    Ref<Image> m_GoFrame, m_ClockBG, m_HeaderFrame;
    Ref<BriLocTextLocalizer> m_GoText;
    Ref<Label> m_HeaderText;
    Ref<Animator> m_ClockAnimator;

    Ref<Animator> m_Animator;
    Delegate<> m_OnFinishedCountdown;
    CountdownStyle m_Style = CountdownStyle::GO;
    std::string m_TitleText;
    int m_SecondsBack = 0; // the large number that is shown now; in style CLOCK, the dial's duration
    bool m_TimerActive = false;
    float m_Timer = 0, m_TimerDuration = 0; // seconds of game time
    int m_LastIntVal = 0;                   // the last second that was handled

    CLASS(CountdownUI, BRGameObject, m_GoPanel, m_GoFrame, m_GoText, m_ClockStyleCountdown, m_ClockBG, m_ClockAnimator, m_Header,
          m_HeaderFrame, m_HeaderText, PlayCountdownSound, CameraShake, ScaleFactor)
};
