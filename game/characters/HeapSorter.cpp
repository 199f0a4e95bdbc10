#include "HeapSorter.h"
#include "engine/render/Camera.h"
#include "game/framework/players/ServerPlayerManagerBase.h"
#include "PlayerAvatarView.h"

REGISTER(HeapSorter)

void HeapSorter::OnAfterFrame()
{
    const Ref<Camera> camera = Camera::Main();
    if (!camera)
        return;
    FindApes();
    Sort(*camera);
    for (size_t i = 0; i < m_Apes.size(); ++i) {
        m_Apes[i].forward = m_Apes[i].Forward({m_Apes.begin(), m_Apes.begin() + i}, camera->transform());
        m_Apes[i].Show(*camera);
    }
}

void HeapSorter::FindApes()
{
    const std::vector<Ref<ServerPlayer>>& players = object->Get<ServerPlayerManagerBase>()->Players();
    std::erase_if(m_Apes, [&](const Ape& ape) { return !Contains(players, ape.player); });
    for (const Ref<ServerPlayer>& player : players)
        if (player->AvatarView && std::ranges::find(m_Apes, player, &Ape::player) == m_Apes.end())
            m_Apes.push_back({player});
}

// Two change their places only when that is clearly better, or they would flicker.
void HeapSorter::Sort(const Camera& camera)
{
    constexpr float perMetre = 4, carrying = 2, clearly = .6f;
    for (Ape& ape : m_Apes) {
        const PlayerAvatarView& view = *ape.player->AvatarView;
        ape.place = view.Hip();
        ape.before = view.ShowsFaceTo(camera.transform().Position()) + (ape.player->HasAnyItem() ? carrying : 0) -
                     perMetre * camera.transform().ToLocalPoint(ape.place).z;
    }
    for (size_t i = 1; i < m_Apes.size(); ++i)
        for (size_t j = i; j > 0 && m_Apes[j - 1].before > m_Apes[j].before + clearly; --j)
            std::swap(m_Apes[j - 1], m_Apes[j]);
}

float HeapSorter::Ape::Forward(std::span<const Ape> behind, const Transform& eye) const
{
    constexpr float apart = .4f, touching = .87f, clear = 1.47f; // metres at natural size: in depth; in the picture
    constexpr float beforeThings = .35f;                         // metres
    float most = player->HasAnyItem() ? beforeThings : 0;
    if (!player->object->IsActive())
        return most;
    const float size = player->AvatarView->transform().WorldScale().y;
    for (const Ape& other : behind) {
        const Vector3 way = eye.ToLocalDirection(place - other.place);
        const float nearness = Clamp01((clear - glm::length(Vector2(way)) / size) / (clear - touching));
        if (other.player->object->IsActive())
            most = std::max(most, nearness * (other.forward + apart * size + way.z));
    }
    return most;
}

void HeapSorter::Ape::Show(const Camera& camera)
{
    if (forward == 0 && moved.empty())
        return;
    const auto show = [this](float by, Vector3 towards) {
        const Vector4 aside(towards * by, 0);
        for (const Ref<MeshRenderer>& part : moved)
            if (part)
                part->propertyBlock.Set("_Aside", aside);
    };
    show(0, Vector3(0)); // it may have lost something since
    moved.clear();
    if (forward == 0)
        return;
    moved = player->VisualsRoot()->object->AllInChildren<MeshRenderer>(true);
    show(forward, Normalize(camera.transform().Position() - place));
}
