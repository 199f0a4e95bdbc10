#include "BoardPersistentEnvHolder.h"
#include "engine/data/Resources.h"

REGISTER(BoardPersistentEnvHolder)

void BoardPersistentEnvHolder::LoadEnvironment()
{
    if (m_EnvInstance || !m_Prefab)
        return;
    m_EnvInstance = Instantiate(m_Prefab, transform());
    m_EnvInstance->SetActive(false);
}
