#include "ApeDepthSorter.h"
#include "game/framework/players/ServerPlayerManagerBase.h"
#include "game/ui/host/AnnouncementPlate.h"
#include "PlayerAvatarView.h"

REGISTER(ApeDepthSorter)

void ApeDepthSorter::OnAfterFrame()
{
    const Ref<Camera> camera = Camera::Main();
    if (!camera)
        return;
    FindApes();
    Sort(*camera);
    for (auto ape = m_Apes.begin(); ape != m_Apes.end(); ++ape)
        ape->ComeForward({m_Apes.begin(), ape}, camera->transform());
    for (Ape& ape : m_Apes)
        ape.Show(camera->transform().Position());
}

void ApeDepthSorter::FindApes()
{
    const std::vector<Ref<ServerPlayer>>& players = object->Get<ServerPlayerManagerBase>()->Players();
    std::erase_if(m_Apes, [&](const Ape& ape) { return !Contains(players, ape.player); });
    for (const Ref<ServerPlayer>& player : players)
        if (player->AvatarView && std::ranges::find(m_Apes, player, &Ape::player) == m_Apes.end())
            m_Apes.push_back({player});
}

// Two apes swap places only if that is clearly better. Otherwise they would flicker.
void ApeDepthSorter::Sort(const Camera& camera)
{
    constexpr float perMetre = 4, spoken = 5, carrying = 2, clearly = .6f;
    const Ref<PlayerAvatarView> spokenOf = AnnouncementPlate::LatestSubject();
    for (Ape& ape : m_Apes) {
        const PlayerAvatarView& view = *ape.player->AvatarView;
        ape.place = view.Hip() + view.DrawOffset;
        ape.before = view.ShowsFaceTo(camera.transform().Position()) + (ape.player->HasAnyItem() ? carrying : 0) +
                     (&view == spokenOf.Get() ? spoken : 0) - perMetre * camera.transform().ToLocalPoint(ape.place).z;
    }
    for (size_t i = 1; i < m_Apes.size(); ++i)
        for (size_t j = i; j > 0 && m_Apes[j - 1].before > m_Apes[j].before + clearly; --j)
            std::swap(m_Apes[j - 1], m_Apes[j]);
}

void ApeDepthSorter::Ape::ComeForward(std::span<Ape> behind, const Transform& eye)
{
    // Metres at natural size. Apes whose distance in the image is at most `touching` are drawn `apart` from each other in depth. The effect
    // decreases with the distance, and ends at `clear`.
    constexpr float apart = .4f, touching = .7f, clear = .93f;
    constexpr float beforeThings = .35f; // metres
    forward = player->HasAnyItem() ? beforeThings : 0;
    shade = 0;
    if (!player->object->IsActive())
        return;
    const float size = player->AvatarView->transform().WorldScale().y;
    for (Ape& other : behind) {
        if (!other.player->object->IsActive())
            continue;
        const Vector3 way = eye.ToLocalDirection(place - other.place);
        const float distance = glm::length(Vector2(way)) / size;
        forward = std::max(forward, Clamp01((clear - distance) / (clear - touching)) * (other.forward + apart * size + way.z));
        other.shade = std::max(other.shade, Clamp01((touching - distance) / (touching / 2)));
    }
}

void ApeDepthSorter::Ape::Show(Vector3 eye)
{
    const auto show = [](MeshRenderer& part, Vector3 aside, Color tint) {
        part.propertyBlock.Set("_DrawOffset", Vector4(aside, 0));
        part.propertyBlock.Set("_Shade", tint);
    };
    const Vector3 aside = player->AvatarView->DrawOffset + Normalize(eye - place) * forward;
    const auto before = std::exchange(moved, {});
    if (aside != Vector3(0) || shade > 0)
        moved = player->VisualsRoot()->object->AllInChildren<MeshRenderer>(true);
    for (const Ref<MeshRenderer>& part : before)
        if (part && !Contains(moved, part)) // it no longer overlaps others, or the ape has lost this part
            show(*part, Vector3(0), Color());
    for (const Ref<MeshRenderer>& part : moved)
        show(*part, aside, Lerp(Color(), Color(.87f, .84f, .92f), shade));
}
