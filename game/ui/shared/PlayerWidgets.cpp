#include "PlayerWidgets.h"
#include "engine/data/Resources.h"

REGISTER(ColoredAnimationHandler)
REGISTER(LocalPlayerImageAvatarColor)
REGISTER(UIPlayerAvatarWidget_Client)

void ColoredAnimationHandler::OnCreate()
{
    BRGameObject::OnCreate();
    m_Graphic = object->Get<Graphic>();
}

void ColoredAnimationHandler::OnFrame()
{
    if (m_ColorValue == m_LastColorValue) // keep a colour that other code may have set since
        return;
    m_LastColorValue = m_ColorValue;
    m_Graphic->color = Lerp(m_CurrentColor, m_TintColor, m_ColorValue);
}

static constexpr Color grey{.5f, .5f, .5f, 1};

void LocalPlayerImageAvatarColor::SetColor(Color color) { object->Get<Image>()->color = color; }

void LocalPlayerImageAvatarColor::OnCreate()
{
    BRGameObject::OnCreate();
    SetColor(grey);
}
void LocalPlayerImageAvatarColor::OnFirstFrame()
{
    SetColor(ColorOf(PlayerData::LocalData(), PlayerColorType::AvatarColor).value_or(grey));
}

void UIPlayerAvatarWidget_Client::OnEnable()
{
    BRGameObject::OnEnable();
    BREvents::AddListener(this, &UIPlayerAvatarWidget_Client::OnPlayerDataUpdated);
    m_DummyPicture = Resources::Load<Texture>("DummyPics/Avatar_Default_Selfie");
    UpdatePhoto(m_DummyPicture);
    if (m_Player)
        UpdatePlayer(m_Player);
}

void UIPlayerAvatarWidget_Client::OnDisable()
{
    BREvents::RemoveListener(this, &UIPlayerAvatarWidget_Client::OnPlayerDataUpdated);
    BRGameObject::OnDisable();
}

void UIPlayerAvatarWidget_Client::UpdatePlayer(Ref<PlayerData> player)
{
    m_Player = player;
    const Ref<Texture> photo = player ? player->AvatarPhoto() : Ref<Texture>();
    UpdatePhoto(photo ? photo : m_DummyPicture);
    if (const auto color = ColorOf(player, PlayerColorType::AvatarColor))
        for (const Ref<Image>& image : m_ImagesToTint)
            image->color = *color;
}

void UIPlayerAvatarWidget_Client::UpdatePhoto(Ref<Texture> photo) { m_Picture->texture = photo; }

void UIPlayerAvatarWidget_Client::OnPlayerDataUpdated(const ::OnPlayerDataUpdated& event)
{
    if (m_Player && event.Data && !event.Guid.empty() && event.Guid == m_Player->Guid)
        UpdatePlayer(event.Data);
}
