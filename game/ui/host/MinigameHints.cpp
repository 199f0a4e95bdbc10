#include "MinigameHints.h"
#include "engine/data/Resources.h"
#include "engine/ui/Graphic.h"
#include "game/foundation/Extensions.h"
#include "game/session/FlowManager.h"

REGISTER(MinigameHintUI)

// Makes all lines about equally long, so that no single word is left on the last line.
static void BalanceLines(const Label& label)
{
    constexpr float step = 16; // pixels
    Rectangle& area = static_cast<Rectangle&>(label.transform());
    const Align begins = label.rightToLeft && label.horizontal == Align::Left ? Align::Right : label.horizontal;
    const Vector2 narrower{step, 0}, left = begins == Align::Left ? Vector2(0) : narrower,
                                     right = begins == Align::Right ? Vector2(0) : narrower;
    const Label::Measure usual = label.Measured();
    const auto isAsGood = [&] {
        const Label::Measure now = label.Measured();
        return now.fits && now.lines == usual.lines && now.size == usual.size;
    };
    if (usual.lines < 2)
        return;
    while (area.Size().x > step * 3 && isAsGood())
        area.SetOffsets(area.OffsetMin() + left, area.OffsetMax() - right);
    area.SetOffsets(area.OffsetMin() - left, area.OffsetMax() + right);
}

void MinigameHintUI::SetTextOrImages(const std::string& textKey, const std::vector<Ref<Sprite>>& images)
{
    for (const Ref<Transform>& old : GetChildren(*m_ImageContainer))
        Destroy(old->object);
    m_HintText->SetText(textKey);
    m_HintText->object->SetActive(!textKey.empty());
    BalanceLines(*m_HintText->TMPText());
    if (images.empty())
        m_ImageContainer->object->SetActive(false);
    for (const Ref<Sprite>& image : images)
        Instantiate(m_ImagePrefab, m_ImageContainer)->Get<Image>()->picture = image;
}

void ColorByGame(Image& image)
{
    const MiniGame game = FlowManager::Instance() ? FlowManager::Instance()->GetActiveGame() : MiniGame();
    if (!game.levelName.empty())
        image.color = game.UIColor;
}
