#include "CustomGamePanel.h"
#include "game/net/GubboNetworking.h"
#include "game/net/NetworkTypeHandler.h"

REGISTER(ControlUICustomThemeSelectPanel)

static constexpr float fadeSeconds = .25f;

void ControlUICustomThemeSelectPanel::OnCreate()
{
    BRGameObject::OnCreate();
    for (const ThemeButton& choice : m_ThemeButtons) {
        choice.Button->onClick.Add([this, theme = choice.Theme, last = -1.]() mutable {
            constexpr double doubleTap = .3; // seconds; a double tap counts once
            if (const double before = std::exchange(last, Time::real); Time::real > before + doubleTap)
                AddTheme(theme);
        });
        if (NetworkTypeHandler::IsClient())
            UIExtensions::NormalizeHighlight(*choice.Button);
    }
    m_BackgroundButton->onClick.Add(this, &ControlUICustomThemeSelectPanel::HandleCancel);
    if (m_CloseButton)
        m_CloseButton->onClick.Add(this, &ControlUICustomThemeSelectPanel::Hide);
    if (m_GameIconButton)
        m_GameIconButton->onClick.Add(this, &ControlUICustomThemeSelectPanel::ToggleHelp);
    m_HelpButton->onClick.Add(this, &ControlUICustomThemeSelectPanel::ToggleHelp);
}

void ControlUICustomThemeSelectPanel::Show(const MiniGame& game)
{
    if (object->OwnActive() && !m_IsFadingOut)
        return;
    m_LevelName = game.levelName;
    m_LevelIcon->picture = game.GameIcon;
    m_GameTitle->SetText(game.displayName);
    m_LevelDescriptionLabel->SetText(game.GoalKey());

    m_FadeTween.Kill();
    m_IsFadingOut = false;
    m_Canvas->alpha = 0;
    SetUsable(true);
    m_FadeTween = FadeTo(*m_Canvas, 1, fadeSeconds);

    m_LowestButton = m_HelpButton;
    for (const ThemeButton& choice : m_ThemeButtons) {
        choice.Button->object->SetActive(game.IsOffered(choice.Theme));
        if (!choice.Button->object->OwnActive())
            continue;
        if (m_LowestButton == m_HelpButton)
            choice.Button->Select();
        UIExtensions::LinkNavigationToDown(m_LowestButton, choice.Button, true, true);
        m_LowestButton = choice.Button;
    }
}

void ControlUICustomThemeSelectPanel::SetUsable(bool usable)
{
    object->SetActive(usable);
    m_Canvas->interactable = m_Canvas->blocksPointer = usable;
}

void ControlUICustomThemeSelectPanel::Hide()
{
    if (!object->OwnActive() || m_IsFadingOut)
        return;
    m_IsFadingOut = true;
    m_FadeTween.Kill();
    if (m_HelpContent->OwnActive())
        ToggleHelp();
    m_FadeTween = FadeTo(*m_Canvas, 0, fadeSeconds).OnComplete({this, &ControlUICustomThemeSelectPanel::HideAtOnce});
    OnClosed();
}

void ControlUICustomThemeSelectPanel::HideAtOnce()
{
    m_FadeTween.Kill();
    m_IsFadingOut = false;
    SetUsable(false);
}

void ControlUICustomThemeSelectPanel::HandleCancel()
{
    if (!object->OwnActive())
        return;
    if (m_HelpContent->OwnActive())
        ToggleHelp();
    else
        Hide();
}

void ControlUICustomThemeSelectPanel::ToggleHelp()
{
    const bool opens = !m_HelpContent->OwnActive();
    if (opens)
        m_HelpNavigation = std::exchange(m_HelpButton->navigation, {Navigation::Mode::None}); // the gamepad's selection stays on the button
    else
        m_HelpButton->navigation = m_HelpNavigation;
    m_HelpContent->SetActive(opens);
}

void ControlUICustomThemeSelectPanel::AddTheme(ETheme theme)
{
    if (NetworkTypeHandler::IsClient()) {
        CustomGameMessage message;
        message.Level = m_LevelName;
        message.ThemeId = static_cast<uint8_t>(theme);
        GubboNetworking::Instance()->SendToServer(message);
    }
    ThemeClicked(Format("Add_{0}_{1}", EnumValue(theme).Name(), m_LevelName));
}
