#include "LongCloseUp.h"
#include "LongCameraController.h"
#include "LongPlayer.h"
#include "LongPlayerManager.h"

REGISTER(LongCloseUp)

void LongCloseUp::OnAfterFrame()
{
    constexpr int rounds = 6;   // iterations until all apes have room
    constexpr float steps = 15; // share of the remaining distance per second
    const LongCameraController& view = *longSceneContext->SpecificCameraController();
    const bool isRow = !view.CanTrackingPlayersDynamic; // each ape stands on its podium, or flies alone
    const float size = isRow ? 1 : std::clamp(view.VisibleHeight() / m_HeightAtNormalSize, 1.f, m_Largest);
    std::vector<Ape> apes;
    for (const Ref<LongPlayer>& player : longSceneContext->SpecificPlayerManager()->GetPlayersByDistance())
        if (player->IsInState(LongPlayer::IN_AIR)) {
            const Vector3 place = player->Puppet->Pelvis()->Position();
            apes.push_back({player, place.x, place.x, place.y, place.z});
        }
    for (int round = 0; !isRow && round < rounds; ++round) {
        MakeRoom(apes, size);
        KeepInView(apes, size);
    }
    for (Ape& ape : apes)
        ape.place = ape.from + Lerp(ape.player->SeenAside(), ape.place - ape.from, Clamp01(steps * Time::delta));
    if (!isRow)
        KeepInView(apes, size); // without smoothing, because some apes are fast
    for (const Ape& ape : apes)
        ape.player->ShowCloseUp(size, ape.place - ape.from);
}

void LongCloseUp::MakeRoom(std::vector<Ape>& apes, float size) const
{
    for (size_t i = 1; i < apes.size(); ++i)
        for (size_t j = 0; j < i; ++j) {
            Ape &ahead = apes[j], &behind = apes[i];
            const float lower = Clamp01(2 - std::abs(ahead.height - behind.height) / m_Apart);
            const float missing = m_Apart * size * lower - (ahead.place - behind.place);
            if (missing > 0) {
                ahead.place += missing / 2;
                behind.place -= missing / 2;
            }
        }
}

void LongCloseUp::KeepInView(std::vector<Ape>& apes, float size) const
{
    const Camera& camera = *longSceneContext->SpecificCameraController()->Camera();
    const float middle = camera.transform().Position().x, away = -camera.transform().Position().z;
    const float half = longSceneContext->SpecificCameraController()->VisibleHeight() * camera.Aspect() / 2;
    for (Ape& ape : apes) {
        // Metres to each side of the middle. Less of the track is in view for apes that are nearer to the camera.
        const float most = half * (1 + ape.depth / away) - m_Widest / 2 * size;
        ape.place = std::clamp(ape.place, middle - most, middle + most);
    }
}
