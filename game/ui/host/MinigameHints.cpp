#include "MinigameHints.h"
#include "engine/data/Resources.h"
#include "engine/ui/Graphic.h"
#include "game/foundation/Extensions.h"
#include "game/session/FlowManager.h"

REGISTER(MinigameHintUI)

void MinigameHintUI::SetTextOrImages(const std::string& textKey, const std::vector<Ref<Sprite>>& images)
{
    for (const Ref<Transform>& old : GetChildren(*m_ImageContainer))
        Destroy(old->object);
    m_HintText->SetText(textKey);
    m_HintText->object->SetActive(!textKey.empty());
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
