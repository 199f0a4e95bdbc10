#include "DebugConfig.h"
#include "game/foundation/RididiEnvironment.h"

REGISTER(DebugConfig)

bool DebugConfig::ShortcutsEnabled()
{
    if (!std::exchange(m_CheckedShortcuts, true))
        for (const std::string& flag : RididiEnvironment::BuildFlags())
            if (flag == "shortcutson" || flag == "shortcutsoff")
                m_ShortcutsEnabled = flag == "shortcutson";
    return m_ShortcutsEnabled;
}
