#include "StartUp.h"
#include "engine/data/Resources.h"
#include "engine/data/Scenes.h"
#include "game/debug/SimpleProfile.h"
#include "game/foundation/D.h"
#include "game/foundation/ETheme.h"
#include "game/net/NetworkTypeHandler.h"
#include "RididiPluginConfigurer.h"

REGISTER(DelayedLoad)
REGISTER(SplashScreenController)
REGISTER(PersistantInstantiator)
REGISTER(GenericInstantiator)

static void EnterScene(const std::string& name)
{
    const auto scene = PreparedScene::Read(name);
    if (!scene)
        throw Error("there is no scene " + name);
    scene->Enter();
}

Routine DelayedLoad::LoadCR()
{
    co_await EndOfFrame();
    EnterScene(std::string(EssentialSceneNames::SplashScreen));
}

Routine SplashScreenController::LoadCR()
{
    D::CoreLog("SplashScreenController start called!");
    if (m_PhonesName)
        m_PhonesName->SetActive(NetworkTypeHandler::IsClient());
    co_await Seconds(.5f);
    EnterScene(NetworkTypeHandler::IsClient() ? EssentialSceneNames::GetClientSceneName(EssentialSceneNames::InitScene)
                                              : EssentialSceneNames::GetServerSceneName(EssentialSceneNames::InitScene));
}

void PersistantInstantiator::OnCreate()
{
    SimpleProfile::MarkAction("PersistantInstantiator awake");
    RididiPluginConfigurer::ConfigurePlugins();
    const Ref<SceneObject> root = FindOrMakeRoot();
    std::set<std::string> present;
    for (const SceneObject* child : root->Children())
        present.insert(child->name);
    for (const Ref<SceneObject>& spawn : m_Spawns)
        if (spawn && !present.contains(spawn->name))
            Persist(spawn, root->transform());
    SimpleProfile::FinishAction("PersistantInstantiator awake");
}

Ref<SceneObject> PersistantInstantiator::FindOrMakeRoot() const
{
    if (const Ref<SceneObject> root = FindByTag(PERSISTANT_TAG))
        return root;
    const Ref<SceneObject> root = New<SceneObject>("PersistantRoot");
    root->tag = PERSISTANT_TAG;
    root->SurviveScenes();
    return root;
}

void PersistantInstantiator::Persist(const Ref<SceneObject>& spawn, Transform& root) const
{
    const std::string name = spawn->name;
    SimpleProfile::MarkAction(name);
    Instantiate(spawn, Vector3(0), Quaternion(1, 0, 0, 0), root)->tag = PERSISTANT_TAG;
    D::CoreLog("# Persisting " + name + " in " + object->name);
    SimpleProfile::FinishAction(name);
}

void GenericInstantiator::OnCreate()
{
    for (const Ref<SceneObject>& spawn : m_Spawns)
        if (spawn)
            Instantiate(spawn, transform());
}
