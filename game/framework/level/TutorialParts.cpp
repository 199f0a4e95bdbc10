#include "TutorialParts.h"
#include "engine/animation/Tween.h"
#include "game/characters/PlayerRenderers.h"
#include "game/foundation/Extensions.h"
#include "game/framework/players/ButtonHints.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/ui/host/UIServerGeneric.h"

REGISTER(TutorialHints)
REGISTER(TutorialFlags)

void TutorialHints::OnCreate()
{
    Inject(sceneContext, *object);
    BREvents::AddListener(this, &TutorialHints::OnButtonUp);
}

void TutorialHints::OnButtonUp(const GubboButtonUpMessageEvent&)
{
    const auto interface = sceneContext->ServerUI();
    const auto hints = sceneContext->object->InChildren<ButtonHints>();
    const auto holds = [&](const Ref<ServerPlayer>& player) { return hints->HasUnderstood(player->Guid()); };
    if (!interface || !hints || !std::ranges::all_of(sceneContext->PlayerManager()->CurrentlyHumanPlayers(), holds) ||
        std::exchange(m_HasExplainedMore, true))
        return;
    interface->TutorialAnimation()->HideAnimation(false);
    interface->TutorialAnimation()->PlayAnimation(*interface->Setting()->GetTutorialAnimation(m_NextAnimation));
}

void TutorialFlags::OnCreate()
{
    Inject(sceneContext, *object);
    for (const Ref<Transform>& flag : GetChildren(transform())) {
        flag->object->SetActive(false);
        m_Flags.push_back(flag->object);
    }
    BREvents::AddListener(this, &TutorialFlags::OnTutorialFinished);
}

void TutorialFlags::OnTutorialFinished(const TutorialFinishedEvent& event)
{
    if (m_Flags.empty() || !sceneContext->PlayerManager()->HasPlayer(event.PlayerGuid))
        return;
    const Ref<SceneObject> flag = PopFirst(m_Flags);
    const Ref<PlayerData> player = sceneContext->PlayerManager()->GetPlayerFromGuid(event.PlayerGuid)->playerData;
    ApplyPlayerColors<PlayerColoredRenderer>(player, *flag, true);
    const Vector3 size = flag->transform().LocalScale();
    flag->transform().SetLocalScale(Vector3(.01f));
    flag->SetActive(true);
    ScaleTo(flag->transform(), size, .4f).SetEase(Ease::Back).SetClock(Clock::Game);
}
