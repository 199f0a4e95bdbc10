#include "ServerSharedResources.h"

REGISTER(ServerSharedResources)

const ServerSharedResources::WizardDoorColor* ServerSharedResources::GetWizardDoorColor(EDoorColor color) const
{
    const auto found = std::ranges::find(m_WizardDoorColors, color, &WizardDoorColor::Color);
    return found == m_WizardDoorColors.end() ? nullptr : &*found;
}
