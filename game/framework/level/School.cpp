#include "School.h"
#include "engine/animation/Tween.h"
#include "game/characters/PlayerRenderers.h"
#include "game/foundation/Extensions.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/ui/host/UIServerGeneric.h"

REGISTER(SchoolHints)
REGISTER(SchoolFlags)

void SchoolHints::OnCreate()
{
    Inject(sceneContext, *object);
    BREvents::AddListener(this, &SchoolHints::OnButtonDown);
    BREvents::AddListener(this, &SchoolHints::OnButtonUp);
}

void SchoolHints::OnButtonDown(const GubboButtonDownMessageEvent& event) { m_Pupils[event.PlayerGuid].pressed = Time::game; }

void SchoolHints::OnButtonUp(const GubboButtonUpMessageEvent& event)
{
    constexpr float again = 1.2f; // seconds
    Pupil& pupil = m_Pupils[event.PlayerGuid];
    if (Time::game - pupil.pressed > m_ShortTap) {
        pupil.holds = true;
        return ExplainMore();
    }
    if (pupil.holds || Time::game < pupil.told + again)
        return;
    pupil.told = Time::game;
    ShowHint(event.PlayerGuid);
}

void SchoolHints::ShowHint(const std::string& guid)
{
    const Ref<ServerPlayerManager> players = sceneContext->PlayerManager();
    const Ref<ServerPlayer> player = players->HasPlayer(guid) ? players->GetPlayerFromGuid(guid) : nullptr;
    if (player && !player->playerData->IsControlledByAI())
        player->Say(m_Hint);
}

void SchoolHints::ExplainMore()
{
    const auto interface = sceneContext->ServerUI();
    const auto holds = [this](const Ref<ServerPlayer>& player) { return m_Pupils[player->Guid()].holds; };
    if (m_NextAnimation.empty() || !interface || !std::ranges::all_of(sceneContext->PlayerManager()->CurrentlyHumanPlayers(), holds) ||
        std::exchange(m_HasExplainedMore, true))
        return;
    interface->TutorialAnimation()->HideAnimation(false);
    interface->TutorialAnimation()->PlayAnimation(*interface->Setting()->GetTutorialAnimation(m_NextAnimation));
}

void SchoolFlags::OnCreate()
{
    Inject(sceneContext, *object);
    for (const Ref<Transform>& flag : GetChildren(transform())) {
        flag->object->SetActive(false);
        m_Flags.push_back(flag->object);
    }
    BREvents::AddListener(this, &SchoolFlags::OnTutorialFinished);
}

void SchoolFlags::OnTutorialFinished(const TutorialFinishedEvent& event)
{
    if (m_Flags.empty() || !sceneContext->PlayerManager()->HasPlayer(event.PlayerGuid))
        return;
    const Ref<SceneObject> flag = PopFirst(m_Flags);
    const Ref<PlayerData> player = sceneContext->PlayerManager()->GetPlayerFromGuid(event.PlayerGuid)->playerData;
    PaintFor<PlayerColoredRenderer>(player, *flag, true);
    const Vector3 size = flag->transform().LocalScale();
    flag->transform().SetLocalScale(Vector3(.01f));
    flag->SetActive(true);
    ScaleTo(flag->transform(), size, .4f).SetEase(Ease::Back).SetClock(Clock::Game);
}
