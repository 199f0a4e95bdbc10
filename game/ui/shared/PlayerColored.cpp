#include "PlayerColored.h"
#include "game/foundation/D.h"

REGISTER(PlayerColoredBase)
REGISTER(PlayerColoredGraphic)
REGISTER(PlayerColoredImage)
REGISTER(PlayerColoredLabel)
REGISTER(PlayerColoredTextMesh)
REGISTER(PlayerColoredUISprite)
REGISTER(PlayerDependentImage)

std::optional<Color> ColorOf(const Ref<PlayerData>& player, PlayerColorType type)
{
    const Ref<AvatarInfo> avatar = player ? player->Avatar() : Ref<AvatarInfo>();
    if (!avatar)
        return {};
    switch (type) {
    case PlayerColorType::AvatarColor:
        return avatar->AvatarColor();
    case PlayerColorType::UIPrimaryColor:
        return avatar->UIColor();
    case PlayerColorType::UISecondaryColor:
        return avatar->UISecondaryColor();
    case PlayerColorType::PaintColor:
        return avatar->PaintColor();
    }
    return {};
}

// Returns `specific` if it is not empty, otherwise the components on the object and its children or, if `affectChildren` is false, on the
// object alone.
template<class T>
static std::vector<Ref<T>> ChooseComponents(const SceneObject& object, const std::vector<Ref<T>>& specific, bool affectChildren)
{
    if (!specific.empty())
        return specific;
    if (affectChildren)
        return object.AllInChildren<T>(true);
    return {object.Get<T>()};
}

template<class T>
std::vector<Ref<Graphic>> PlayerColoredBase::Choose(const std::vector<Ref<T>>& specific) const
{
    const std::vector<Ref<T>> chosen = ChooseComponents(*object, specific, b_AffectChildren);
    return {chosen.begin(), chosen.end()};
}
std::vector<Ref<Graphic>> PlayerColoredGraphic::Graphics() const { return Choose(m_specificComponents); }
std::vector<Ref<Graphic>> PlayerColoredImage::Graphics() const { return Choose(m_specificComponents); }
std::vector<Ref<Graphic>> PlayerColoredLabel::Graphics() const { return Choose(m_specificComponents); }
std::vector<Ref<Graphic>> PlayerColoredTextMesh::Graphics() const { return Choose(m_specificComponents); }

void PlayerColoredBase::SetPlayer(Ref<PlayerData> player)
{
    const bool isSupported = m_ColorType != PlayerColorType::PaintColor;
    SetPlayerColor(isSupported ? ColorOf(player, m_ColorType).value_or(m_defaultColor) : m_defaultColor);
}

void PlayerColoredBase::SetPlayerColor(Color color)
{
    m_WaitingColor = color;
    if (object->IsActive())
        SetColor(color);
}

void PlayerColoredBase::SetColor(Color color)
{
    m_WaitingColor.reset();
    for (const Ref<Graphic>& graphic : Graphics())
        if (graphic)
            graphic->color = color;
}

void PlayerColoredBase::OnEnable()
{
    BRGameObject::OnEnable();
    if (m_WaitingColor)
        SetColor(*m_WaitingColor);
}

void PlayerColoredUISprite::SetPlayer(Ref<PlayerData> player) { SetColor(ColorOf(player, m_ColorType).value_or(m_defaultColor)); }

void PlayerColoredUISprite::SetColor(Color color)
{
    for (const Ref<Image>& image : ChooseComponents(*object, m_specificComponents, b_AffectChildren))
        if (image)
            image->color = color;
}

void PlayerDependentImage::SetPlayer(Ref<PlayerData> player)
{
    const auto image = object->Get<Image>();
    if (!image) {
        D::UIError("No Image component found!");
        return;
    }
    const Ref<AvatarInfo> avatar = player ? player->Avatar() : Ref<AvatarInfo>();
    const std::string color = avatar ? avatar->name.substr(avatar->name.rfind('/') + 1) : "";
    image->picture = color == "Blue"     ? BlueSprite
                     : color == "Purple" ? PurpleSprite
                     : color == "Orange" ? OrangeSprite
                     : color == "Green"  ? GreenSprite
                                         : DefaultSprite;
}
