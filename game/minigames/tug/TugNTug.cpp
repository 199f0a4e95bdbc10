#include "TugNTug.h"
#include "TugNTugCoopObject.h"

REGISTER(TugNTugRules)
REGISTER(TugNTugServerSceneContext)

const std::vector<Ref<TugNTugCoopObject>>& TugNTugServerSceneContext::TugNTugCoopObjects()
{
    std::erase(m_CoopObjects, nullptr);
    if (m_CoopObjects.empty())
        D::GameError("Coop objects not yet initialized!");
    return m_CoopObjects;
}

void TugNTugServerSceneContext::AddCoopObject(Ref<TugNTugCoopObject> coopObject)
{
    if (std::find(m_CoopObjects.begin(), m_CoopObjects.end(), coopObject) == m_CoopObjects.end())
        m_CoopObjects.push_back(coopObject);
}
