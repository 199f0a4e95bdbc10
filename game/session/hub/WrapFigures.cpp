#include "WrapFigures.h"
#include "game/characters/PlayerRenderers.h"
#include "game/foundation/Extensions.h"
#include "game/loc/BriLoc.h"
#include "game/net/MyNetworkManager.h"
#include "WrapGameState.h"
#include "WrapPlayerManager.h"

REGISTER(WrapDummyGubbo, SpawnGubbo)
REGISTER(WrapOrangutan, ShowLater, Hide, SetMeshesEnabled)

static constexpr float almostOver = .99f; // share of a clip after which the figure is out of sight

// The mascot

void WrapDummyGubbo::OnCreate()
{
    InLevel::OnCreate();
    m_Gubbo->SetActive(false);
}

void WrapDummyGubbo::OnFirstFrame()
{
    SpawnGubbo();
    wrapSceneContext->SpecificPlayerManager()->OnPlayerAdded.Add(this, &WrapDummyGubbo::OnPlayerAdded);
}

void WrapDummyGubbo::OnDestroy()
{
    if (wrapSceneContext && wrapSceneContext->SpecificPlayerManager())
        wrapSceneContext->SpecificPlayerManager()->OnPlayerAdded.Remove(this, &WrapDummyGubbo::OnPlayerAdded);
    BRGameObject::OnDestroy();
}

bool WrapDummyGubbo::CanSpawn()
{
    return wrapSceneContext->SpecificGameState()->IsInState(WrapGameState::EWrapGameState::WAITING_FOR_PLAYERS) &&
           wrapSceneContext->SpecificPlayerManager()->PlayerCount() < static_cast<int>(MyNetworkManager::MAX_PLAYERS);
}

bool WrapDummyGubbo::IsTaken(const Ref<AvatarInfo>& avatar)
{
    const auto& players = wrapSceneContext->SpecificPlayerManager()->Players();
    return std::any_of(players.begin(), players.end(), [&](const Ref<ServerPlayer>& player) { return player->avatarInfo == avatar; });
}

bool WrapDummyGubbo::IsHiddenByPlayer(const Transform& place)
{
    constexpr float behindSeat = .4f; // metres to each side of a player's position
    const auto& players = wrapSceneContext->SpecificPlayerManager()->Players();
    return std::any_of(players.begin(), players.end(), [&](const Ref<ServerPlayer>& player) {
        return std::abs(player->transform().Position().x - place.Position().x) < behindSeat;
    });
}

Routine WrapDummyGubbo::PopUpCR()
{
    for (;;) {
        while (!CanSpawn())
            co_await Seconds(.5f);
        co_await Seconds(m_CooldownsPerPlayerCount.Evaluate(wrapSceneContext->SpecificPlayerManager()->PlayerCount()));
        if (!CanSpawn())
            continue;

        Appear();
        const std::string popup = std::to_string(RandomOf(m_PopupTriggers, Random::cosmetic));
        m_Animator->Play("POPUP_" + popup + "_Before_sign_in", 1); // start in the hiding place
        co_await NextFrame();
        m_Animator->SetTrigger("PopUp_" + popup);
        co_await NextFrame();
        m_AvatarView->EnableAllRenderers(true);
        while (m_Animator->Current().time < almostOver) {
            if (std::exchange(m_ShouldCheckPlayers, false) && IsTaken(m_Shown)) {
                Vanish();
                break;
            }
            co_await NextFrame();
        }
        m_Gubbo->SetActive(false);
    }
}

void WrapDummyGubbo::Appear()
{
    auto places = GetChildren(*m_PossiblePositionsRoot, true);
    Shuffle(places);
    const Ref<Transform> place =
        *std::find_if(places.begin(), places.end() - 1, [&](const auto& place) { return !IsHiddenByPlayer(*place); });
    m_Gubbo->transform().SetPosition(place->Position());
    m_Gubbo->transform().SetRotation(place->Rotation());

    Shuffle(m_PossibleAvatars);
    m_Shown = *std::find_if(m_PossibleAvatars.begin(), m_PossibleAvatars.end() - 1, [&](const auto& avatar) { return !IsTaken(avatar); });
    for (const auto& renderer : object->AllInChildren<PlayerMaterialRenderer>(true))
        renderer->SetAvatarInfo(m_Shown);

    m_ShouldCheckPlayers = false;
    m_Gubbo->SetActive(true);
    m_AvatarView->EnableAllRenderers(false);
}

void WrapDummyGubbo::Vanish()
{
    ParticleHelper::PlayParticleSystemColored(m_Poof, m_RididIpine->Position(), Up, m_Shown->AvatarColor());
    AudioHelper::PlayAudio(AudioList::Sounds::WRAP_CH_DISAPPEAR);
}

// The orangutan

void WrapOrangutan::OnEnable()
{
    BRGameObject::OnEnable();
    SetMeshesEnabled(false);
    m_CanSpawn = true;
    ShowLater();
}

void WrapOrangutan::ShowLater()
{
    m_PopInCR.Stop();
    m_PopInCR = StartRoutine(PopIn());
}

void WrapOrangutan::Hide()
{
    m_PopInCR.Stop();
    m_CanSpawn = false;
    SetMeshesEnabled(false);
}

void WrapOrangutan::SetMeshesEnabled(bool enabled)
{
    for (const auto& renderer : object->AllInChildren<Renderer>(true))
        renderer->SetEnabled(enabled);
}

Routine WrapOrangutan::PopIn()
{
    do {
        co_await Seconds(Random::cosmetic.Range(m_ShowDelay.x, m_ShowDelay.y));
        const bool isFromRight = BriLoc::Instance().CurrentLanguageConfig().IsRightToLeft;
        transform().SetLocalScale({isFromRight ? -1 : 1, 1, 1}); // come from the side without the QR code for phones
        m_Animator->SetTrigger(RandomOf(m_PopupTriggers, Random::cosmetic));
        co_await NextFrame();
        SetMeshesEnabled(true);
        while (m_Animator->Current().time < almostOver)
            co_await NextFrame();
        SetMeshesEnabled(false);
    } while (m_CanSpawn);
    object->SetActive(false);
}
