#include "UICredits.h"
#include "game/debug/ShortcutController.h"
#include "game/platform/Analytics.h"
#include <sstream>

REGISTER(UICredits, Show, Hide)

void UICredits::OnCreate()
{
    FocusableUI::OnCreate();
    if (!s_Instance)
        s_Instance = this;
    m_CanvasGroup = object->Get<WidgetGroup>();
    m_CanvasGroup->alpha = 0;
    m_CanvasGroup->blocksPointer = false;
    SetEnabled(false);
    object->SetActive(false);
}

void UICredits::OnFirstFrame()
{
    FocusableUI::OnFirstFrame();
    BREvents::AddListener(this, &UICredits::OnRestartGame);
    BREvents::AddListener(this, &UICredits::OnAppRunningInBackgroundChanged);
    MakePages();
}

// Scrolling

void UICredits::Show()
{
    object->SetActive(true);
    m_Content->anchoredPosition = {0, -static_cast<Rectangle&>(transform()).Size().y}; // just below the visible area
    m_CanvasGroup->blocksPointer = true;
    m_CanvasGroup->alpha = 1;
    SetEnabled(true);
    WindowFocusManager::Instance().PushFocus(this);
    m_CreditsVisibleTime = 0;
}

void UICredits::Hide()
{
    m_CanvasGroup->blocksPointer = false;
    WindowFocusManager::Instance().PopFocus(this);
    BREvents::Raise(CreditsEndRolling());
    SetEnabled(false);
    m_CanvasGroup->alpha = 0;
    AnalyticsHelper::SendEvent("CreditsViewed", {{"duration", m_CreditsVisibleTime}});
}

void UICredits::OnFrame()
{
    const float passed = Time::realDelta * m_CustomPauseTimeScale;
    m_Content->anchoredPosition.y += m_RollSpeed * passed;
    m_CreditsVisibleTime += passed;
    ShowPagesInSight();
    if (m_Content->anchoredPosition.y >= m_YEndPosition)
        Hide();
}

bool UICredits::ListenToKeysUpdate()
{
    using Keys = ShortcutController;
    if (Keys::IsKeyPressedWithoutModifiers(QZ5ControllerMap::BUTTON_EAST) ||
        Keys::IsKeyPressedWithoutModifiers(QZ5ControllerMap::BUTTON_SOUTH) || Keys::IsKeyPressedWithoutModifiers(Key::Return))
        Hide();
    return false;
}

void UICredits::OnRestartGame(const RestartFullGameStartedEvent&)
{
    if (IsEnabled())
        Hide();
}

void UICredits::OnAppRunningInBackgroundChanged(const AppRunningInBackgroundChanged& event)
{
    m_CustomPauseTimeScale = event.AppRunningInBackground ? 0 : 1;
}

// Lines and pages

UICredits::Columns UICredits::ReadColumns(const std::string& line)
{
    Columns columns;
    std::istringstream rest(line);
    for (std::string& column : columns)
        std::getline(rest, column, '\t');
    return columns;
}

Ref<UICreditsObject> UICredits::TemplateFor(const std::string& line) const
{
    if (line.empty())
        return {};
    const std::string type = line.substr(0, line.find('\t'));
    for (const Ref<UICreditsObject>& known : m_UIObjects)
        if (known->type == type)
            return known;
    Log::Write(LogKind::Log, Format("Credits has empty line: {0}x{1}", std::ranges::count(line, '\t') + 1, type), this);
    return {};
}

void UICredits::MakePages()
{
    std::istringstream text(m_Credits->text);
    for (std::string line; std::getline(text, line);)
        m_CreditsSplit.push_back(line);

    const float start = m_SpawnY;
    Page* page = &AddPage(0);
    for (int i = m_IgnoredFirstLine ? 0 : 1; i < static_cast<int>(m_CreditsSplit.size()); ++i) {
        const Ref<UICreditsObject> made = TemplateFor(m_CreditsSplit[i]);
        if (!made)
            continue;
        m_SpawnY -= made->HeightWith(ReadColumns(m_CreditsSplit[i])[1]);
        page->m_LastLine = i;
        if (start - m_SpawnY >= m_PageSize * static_cast<float>(m_Pages.size()))
            page = &AddPage(i + 1);
    }
    m_YEndPosition = start - m_SpawnY;
    Log::Write(LogKind::Log, "YEnd Position: " + ToText(m_YEndPosition), this);
    Log::Write(LogKind::Log, "Start Position: " + ToText(start), this);
    Log::Write(LogKind::Log, "m_SpawnY: " + ToText(m_SpawnY), this);
}

UICredits::Page& UICredits::AddPage(int firstLine)
{
    const Ref<SceneObject> page = New<SceneObject>("Page");
    page->transform().SetParent(&*m_CreditsContainer, false);
    page->transform().SetLocalPosition({0, m_SpawnY, 0});
    page->SetActive(false);
    m_Pages.push_back({page, firstLine, firstLine - 1});
    return m_Pages.back();
}

void UICredits::LoadPage(const Page& page)
{
    float y = 0;
    for (int i = page.m_FirstLine; i <= page.m_LastLine; ++i) {
        const Ref<UICreditsObject> known = TemplateFor(m_CreditsSplit[i]);
        if (!known)
            continue;
        const auto line = Instantiate(known->object, &page.m_Object->transform())->Get<UICreditsObject>();
        const Columns columns = ReadColumns(m_CreditsSplit[i]);
        line->object->name = columns[2].empty()   ? columns[0] + columns[1]
                             : columns[1].empty() ? columns[2]
                                                  : columns[1] + ": " + columns[2];
        const Vector3 place = line->transform().LocalPosition();
        line->transform().SetLocalPosition({place.x, y, place.z});
        y -= known->HeightWith(columns[1]);
        line->data = columns[1];
        line->data2 = columns[2];
        line->width = ReadCreditsNumber(columns[3]).value_or(0);
        line->height = ReadCreditsNumber(columns[4]).value_or(0);
        line->Init();
    }
}

void UICredits::ShowPagesInSight()
{
    constexpr float height = 1080,
                    margin = 100; // a line may extend beyond its page
    for (const Page& page : m_Pages) {
        const float y = page.m_Object->transform().Position().y;
        const bool inSight = y > -margin && y - m_PageSize < height + margin;
        if (inSight && page.m_Object->Children().empty())
            LoadPage(page);
        page.m_Object->SetActive(inSight);
    }
}
