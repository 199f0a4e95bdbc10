#include "AvatarInfo.h"
#include "game/foundation/D.h"
#include "game/loc/BriLoc.h"
#include "game/session/TarvoxenSettings.h"

REGISTER(AvatarInfo)
REGISTER(AvatarDistributor)

const Color& AvatarInfo::Choose(const Color& normal, const Color& colorBlind)
{
    return TarvoxenSettings::FlowConfig()->ColorBlindMode ? colorBlind : normal;
}

Ref<Material> AvatarInfo::GetAvatarMaterial(AvatarMaterialType type) const
{
    const size_t index = static_cast<size_t>(type);
    if (TarvoxenSettings::FlowConfig()->ColorBlindMode && index < m_avatarColorBlindMaterial.size())
        return m_avatarColorBlindMaterial[index];
    return m_avatarMaterial.at(index);
}

std::string AvatarInfo::LocalizedPlayerName() const
{
    std::string color = UpperCase(name.substr(name.rfind('/') + 1));
    static constexpr std::string_view known[] = {"BLUE", "PURPLE", "ORANGE", "GREEN"};
    if (std::find(std::begin(known), std::end(known), color) == std::end(known))
        color = "EMPTY";
    return BriLocalized("GEN_PLAYERCOLOR_" + color);
}

void AvatarDistributor::OnCreate()
{
    BRGameObject::OnCreate();
    m_instance = this;
    for (size_t i = 0; i < m_avatars.size(); ++i)
        m_avatars[i]->AvatarID = i;
}

Ref<AvatarInfo> AvatarDistributor::GetAvatarFromId(int avatarId) const
{
    if (avatarId >= 0 && avatarId < static_cast<int>(m_avatars.size()))
        return m_avatars[avatarId];
    D::CoreWarning("No avatar info for id: " + std::to_string(avatarId));
    return nullptr;
}
