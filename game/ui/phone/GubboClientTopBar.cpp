#include "GubboClientTopBar.h"
#include "game/net/ClientPrefs.h"
#include "game/platform/Vibration.h"
#include "game/ui/shared/PlayerColored.h"
#include <numeric>

REGISTER(ClientCustomizationButton)
REGISTER(GubboClientTopBar)

void ClientCustomizationButton::SetGiftIconVisible(bool visible)
{
    if (m_GiftIcon)
        m_GiftIcon->SetActive(visible);
}

void ClientCustomizationButton::SetUnopenedGiftCount(int count)
{
    for (const Ref<BriLocTextLocalizer>& text : m_NotificationTexts)
        text->SetText(std::to_string(count));
    m_NotificationPanel->SetActive(count > 0);
}

void ClientCustomizationButton::SetPropImage(Ref<Sprite> sprite)
{
    Destroy(std::exchange(m_PropIconsObject, {}));
    m_MainIcon->picture = sprite;
    m_MainIcon->SetEnabled(true);
}

void ClientCustomizationButton::SetPropPrefabImage(Ref<SceneObject> prefab)
{
    SetPropImage(nullptr);
    m_MainIcon->SetEnabled(false);
    m_PropIconsObject = Instantiate(prefab, m_MainIcon->transform());
}

void GubboClientTopBar::OnCreate()
{
    BRGameObject::OnCreate();
    m_PointsAfterUnlockAll = ClientPrefs::Instance().StarsAfterUnlock; // other objects may read it before the first frame
}

void GubboClientTopBar::OnFirstFrame()
{
    if (m_PointsAfterUnlockAll > 0)
        UpdateBarTextUnlocked();
    RefreshUnlockedItems(false);
}

// The bar is hidden or the game closes: finish the animation at once.
void GubboClientTopBar::OnDisable()
{
    m_FillCR.Stop();
    const bool isPresentDue = m_IsTierFull || PlaceOf(m_ShownPoints).tiersBefore < PlaceOf(m_Points).tiersBefore;
    m_ShownPoints = m_Points;
    if (m_PointsAfterUnlockAll <= 0)
        UpdateCurrentVisuals();
    if (isPresentDue)
        FinishTier();
}

// The television may send any number of stars, so avoid an overflow.
static int Sum(int a, int b) { return static_cast<int>(std::clamp<int64_t>(int64_t(a) + b, 0, std::numeric_limits<int>::max())); }

void GubboClientTopBar::SetTiers(std::vector<int32_t> tiers)
{
    std::erase_if(tiers, [](int32_t stars) { return stars <= 0; });
    m_Tiers = std::move(tiers);
}

GubboClientTopBar::Place GubboClientTopBar::PlaceOf(int points) const
{
    if (m_Tiers.empty())
        return {};
    const int all = std::accumulate(m_Tiers.begin(), m_Tiers.end(), 0), rounds = points / all;
    points %= all;
    auto tier = m_Tiers.begin();
    for (; points >= *tier; ++tier)
        points -= *tier;
    return {points, *tier, static_cast<int>(rounds * m_Tiers.size() + (tier - m_Tiers.begin()))};
}

int GubboClientTopBar::TiersCompletedBy(int points) const
{
    return m_IsComplete ? 0 : PlaceOf(Sum(m_Points, points)).tiersBefore - PlaceOf(m_Points).tiersBefore;
}

void GubboClientTopBar::SetTotalPointsWithoutAnimate(int points)
{
    m_Points = m_ShownPoints = points;
    m_IsComplete = m_PointsAfterUnlockAll > 0;
    if (m_PointsAfterUnlockAll <= 0)
        UpdateCurrentVisuals();
}

void GubboClientTopBar::SetPointsAfterUnlock(int points)
{
    m_PointsAfterUnlockAll = ClientPrefs::Instance().StarsAfterUnlock = points;
    ClientPrefs::Instance().Save();
}

void GubboClientTopBar::SetAllItemsUnlocked()
{
    m_IsComplete = true;
    if (m_PointsAfterUnlockAll == 0)
        SetPointsAfterUnlock(PlaceOf(m_Points).points);
    m_ShownPoints = m_Points; // points beyond the last item are in m_PointsAfterUnlockAll
    SetProgressBarVisual(1);
    UpdateBarTextUnlocked();
}

void GubboClientTopBar::AddPointsAndAnimateBar(int points)
{
    if (points <= 0)
        return;
    if (m_IsComplete) {
        SetPointsAfterUnlock(Sum(m_PointsAfterUnlockAll, points));
        return UpdateBarTextUnlocked();
    }
    m_Points = Sum(m_Points, points);
    if (!object->IsActive())
        return OnDisable();
    if (!m_FillCR.IsActive()) // a running animation continues with the new values
        m_FillCR = StartRoutine(FillCR());
    m_StarAnimator->SetInteger("Stars", points);
    m_StarAnimator->SetTrigger("StarCountStart");
}

bool GubboClientTopBar::TakeStar()
{
    const Place before = PlaceOf(m_ShownPoints++);
    return m_IsTierFull = before.points + 1 == before.required;
}

void GubboClientTopBar::FinishTier()
{
    m_IsTierFull = false;
    UpdateCurrentVisuals();
    TierCrossedEvent();
}

Routine GubboClientTopBar::FillCR()
{
    static constexpr float secondsForStar = .7f;
    while (m_ShownPoints < m_Points) {
        const Place place = PlaceOf(m_ShownPoints);
        for (float elapsed = 0; elapsed < secondsForStar; elapsed += Time::delta) {
            SetProgressBarVisual(place.required > 0 ? (place.points + elapsed / secondsForStar) / place.required : 0);
            co_await NextFrame();
        }
        if (!TakeStar()) {
            UpdateCurrentVisuals();
            continue;
        }
        SetProgressBarVisual(1);
        ShowText(Format("{0} / {0}", place.required));
        co_await Seconds(.5f);
        FinishTier();
        co_await Seconds(.25f);
    }
}

void GubboClientTopBar::SetProgressBarVisual(float share)
{
    m_ProgressBar->sizeDelta.x = m_minMaxBarSize.x + (m_minMaxBarSize.y - m_minMaxBarSize.x) * share;
}

void GubboClientTopBar::ShowText(const std::string& text)
{
    for (const Ref<BriLocTextLocalizer>& label : m_TierRequirementTexts)
        label->SetText(text);
}

void GubboClientTopBar::UpdateCurrentVisuals()
{
    const Place place = PlaceOf(m_ShownPoints);
    SetProgressBarVisual(place.Share());
    ShowText(Format("{0} / {1}", place.points, place.required));
}

void GubboClientTopBar::UpdateBarTextUnlocked()
{
    if (m_BarHolder)
        m_BarHolder->SetActive(false);
    if (const Ref<Layout> row = object->Get<Layout>())
        row->SetEnabled(true);
    ShowText(std::to_string(m_PointsAfterUnlockAll));
}

void GubboClientTopBar::RefreshUnlockedItems(bool vibrate)
{
    const size_t gifts = ClientPrefs::Instance().WrappedPropIds.size();
    m_CustomizationButton->SetUnopenedGiftCount(static_cast<int>(gifts));
    m_CustomizationButton->SetGiftIconVisible(gifts > 0);
    if (vibrate && gifts > 0)
        Vibration::Instance()->VibrateDefault();
}
