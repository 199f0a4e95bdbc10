#include "DebugControls.h"
#include "engine/animation/Tween.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/Version.h"
#include "game/foundation/BRTimeManager.h"
#include "game/foundation/RididiEnvironment.h"
#include "game/loc/BriLoc.h"
#include "game/session/FlowManager.h"
#include "game/session/ServerPrefs.h"
#include "game/session/TarvoxenSettings.h"
#include "game/ui/host/UIServerGeneric.h"
#include "ShortcutController.h"

REGISTER(DebugControls)

void DebugControls::OnCreate()
{
    m_instance = this;
    object->SurviveScenes();
    SetEnabledHUD(false);
}

void DebugControls::SetEnabledHUD(bool enabled)
{
    m_EnabledHUD = enabled;
    for (const Ref<SceneObject>& part : m_HUDObjects)
        part->SetActive(enabled);
}

void DebugControls::SetEnabledServerUI(bool enabled)
{
    m_EnabledServerUI = enabled;
    if (const auto interface = Find<UIServerGeneric>())
        interface->HideServerUI(!enabled);
}

void DebugControls::SetAllPlayersHaveCorrectVersion(bool correct)
{
    m_AllPlayersHaveCorrectVersion = correct;
    RefreshDebugText();
}

// Debug text

std::string DebugControls::GetFastFlowDetail(int fastFlow)
{
    static constexpr const char* names[] = {"SKIP_SCORING, ", "SKIP_READY, ", "SKIP_INTROS, "};
    std::string detail;
    for (size_t i = 0; i < std::size(names); ++i)
        if (fastFlow >> i & 1)
            detail += names[i];
    return detail;
}

void DebugControls::RefreshDebugText()
{
    if (!m_EnabledHUD)
        return;
    std::string text = std::string("UI: ") + (m_EnabledServerUI ? "On" : "Off") + " | " +
                       GetFastFlowDetail(TarvoxenSettings::DebugConfig()->FastFlowSetting) +
                       " | Lang: " + BriLoc::Instance().CurrentLangCode() +
                       " | BoardGamePlayed: " + (ServerPrefs::Instance().BoardGamePlayed ? "Yes" : "No");
    if (!m_AllPlayersHaveCorrectVersion)
        text += " | Wrong clients!";
    m_DebugText->SetText(text + " | v" + std::to_string(RididiEnvironment::BuildNumber()) + " | u" + Version);
}

void DebugControls::ShowFrameRate()
{
    m_DeltaTime = Lerp(m_DeltaTime, Time::realDelta, .15f);
    if (m_EnabledHUD)
        m_FpsText->SetText(Format("{0:F1}fps | {1:0.00} | TP: {2}", 1 / m_DeltaTime, Time::scale, static_cast<int>(GameTimePassed)));
}

// Shortcuts

void DebugControls::OnFrame()
{
    const Ref<DebugConfig> config = TarvoxenSettings::DebugConfig();
    if (m_EnabledHUD != config->ShowDebugText) {
        SetEnabledHUD(config->ShowDebugText);
        RefreshDebugText();
    }
    if (!config->ShortcutsEnabled() || Frame::IsClosing())
        return;
    FollowShortcuts();
    if (timeScaleControl)
        FollowTimeKeys();
    ShowFrameRate();
}

void DebugControls::FollowShortcuts()
{
    using enum ShortcutController::EShortcuts;
    const auto isPressed = [keys = ShortcutController::Instance()](ShortcutController::EShortcuts shortcut) {
        return keys && keys->IsShortcutPressed(shortcut); // null while the television shuts down
    };
    const Ref<DebugConfig> config = TarvoxenSettings::DebugConfig();
    const Ref<FlowManager> flow = FlowManager::Instance();
    if (isPressed(TOGGLE_DEBUG_HUD) || isPressed(TOGGLE_CONSOLE))
        config->ShowDebugText = !config->ShowDebugText;
    if (isPressed(TOGGLE_SERVER_UI))
        SetEnabledServerUI(!m_EnabledServerUI);
    if (isPressed(TOGGLE_BOARDGAME_PLAYED)) {
        ServerPrefs& prefs = ServerPrefs::Instance();
        prefs.BoardGamePlayed = !prefs.BoardGamePlayed;
        prefs.Save();
    }
    if (isPressed(TOGGLE_FAST_GAME))
        config->FastFlowSetting = (config->FastFlowSetting + 1) % (2 * DebugConfig::SKIP_INTROS);
    if (isPressed(FINISH_CURRENT_GAME))
        flow->CompleteLevel(flow->GetActiveGame().levelName, false);
    if (isPressed(TOGGLE_SOUNDS))
        AudioListener::volume = AudioListener::volume > .5f ? 0 : 1;
    if (isPressed(TOGGLE_ALMOST_PAUSE))
        Time::scale = Time::scale == 1 ? .00001f : 1;
    if (isPressed(PAUSE))
        Time::scale = Time::scale == 0 ? 1 : 0;
    if (isPressed(RESTART_GAME)) {
        Time::scale = Tween::timeScale = 1;
        flow->RestartGame(false);
    }
    RefreshDebugText();
}

void DebugControls::FollowTimeKeys()
{
    if (Input::Held(Key::PadPlus))
        Time::scale = Time::scale == 0 ? .05f : Lerp(Time::scale, 10.f, Time::delta);
    else if (Input::Held(Key::PadMinus))
        Time::scale = Lerp(Time::scale, 0.f, Time::delta);
    else if (Input::Down(Key::Pad0))
        Time::scale = Time::scale == 0;
    else
        return;
    Tween::timeScale = Time::scale;
}
