#pragma once
#include "engine/data/Resources.h"
#include "engine/ui/Canvas.h"
#include "game/net/AppRunningInBackground.h"
#include "game/session/SessionEvents.h"
#include "game/ui/shared/WindowFocusManager.h"
#include "UICreditsObject.h"

struct CreditsEndRolling : BRBaseEvent {};

// The rolling credits. They also roll while the game is paused behind them. Each line of their text has columns separated by tabs, first
// its type, then its texts: "Two	Music	Blue". The text may be much longer than the screen, so its objects are created page by page.
class UICredits : public FocusableUI {
public:
    static Ref<UICredits> Instance() { return s_Instance; }

    void Show();
    void Hide();
    bool ListenToKeysUpdate() override;

    void OnCreate() override;
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    struct Page {
        Ref<SceneObject> m_Object;
        int m_FirstLine = 0, m_LastLine = -1;
    };
    using Columns = std::array<std::string, 5>; // type, two texts, width, height

    static Columns ReadColumns(const std::string& line);
    Ref<UICreditsObject> TemplateFor(const std::string& line) const; // null for empty lines and unknown types
    void MakePages();
    Page& AddPage(int firstLine);
    void LoadPage(const Page& page);
    void ShowPagesInSight();
    void OnRestartGame(const RestartFullGameStartedEvent&);
    void OnAppRunningInBackgroundChanged(const AppRunningInBackgroundChanged& event);

    Ref<TextFile> m_Credits;
    std::vector<Ref<UICreditsObject>> m_UIObjects; // a template for each type of line
    Ref<Rectangle> m_Content, m_CreditsContainer;  // the part that moves, and the parent of the pages in it
    float m_RollSpeed = 1;                         // canvas units per second
    float m_SpawnY = 0;                            // position of the first line; once the pages exist, the end of the last line
    float m_PageSize = 500;
    bool m_IgnoredFirstLine = true; // despite its name, false skips the first line, which is only a heading for the authors

    static inline Ref<UICredits> s_Instance;
    Ref<WidgetGroup> m_CanvasGroup;
    std::vector<std::string> m_CreditsSplit; // lines
    std::vector<Page> m_Pages;
    float m_YEndPosition = 0;
    float m_CustomPauseTimeScale = 1;
    float m_CreditsVisibleTime = 0; // seconds

    CLASS(UICredits, FocusableUI, m_Credits, m_UIObjects, m_Content, m_CreditsContainer, m_RollSpeed, m_SpawnY, m_PageSize,
          m_IgnoredFirstLine)
};
