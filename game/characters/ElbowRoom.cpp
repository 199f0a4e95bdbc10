#include "ElbowRoom.h"
#include "engine/physics/Physics.h"
#include "game/camera/FreePicture.h"
#include "game/framework/players/ServerPlayerManagerBase.h"
#include "PlayerAvatarView.h"
#include "PuppetSetup.h"

REGISTER(ElbowRoom)

void ElbowRoom::OnAfterFrame()
{
    constexpr int rounds = 3; // who makes room for one may meet another
    const Ref<Camera> camera = Camera::Main();
    if (!camera)
        return;
    FindApes();
    if (m_Apes.empty())
        return;
    const float depth =
        camera->transform().ToLocalPoint(m_Apes.front().player->AvatarView->Hip()).z; // one for all, or they can't be compared
    for (Ape& ape : m_Apes)
        ape.Find(*camera, depth);
    for (int round = 0; round < rounds; ++round)
        for (auto one = m_Apes.begin(); one != m_Apes.end(); ++one)
            for (auto other = m_Apes.begin(); other != one; ++other)
                Part(*one, *other);
    for (Ape& ape : m_Apes) {
        if (ape.wanted != Vector2(0))
            ape.KeepInside(*camera);
        ape.Show();
    }
}

void ElbowRoom::FindApes()
{
    const std::vector<Ref<ServerPlayer>>& players = object->Get<ServerPlayerManagerBase>()->Players();
    const auto isHere = [](const Ref<ServerPlayer>& player) { return player->AvatarView && player->object->IsActive(); };
    std::erase_if(m_Apes, [&](const Ape& ape) { return !Contains(players, ape.player) || !isHere(ape.player); });
    for (const Ref<ServerPlayer>& player : players)
        if (isHere(player) && std::ranges::find(m_Apes, player, &Ape::player) == m_Apes.end())
            m_Apes.push_back({player});
}

void ElbowRoom::Ape::Find(const Camera& camera, float depth)
{
    constexpr float steep = .5f;  // metres down for each metre ahead: from there one sees that somebody stands farther back
    constexpr float stands = .9f; // metres below its belly, at natural size
    const PlayerAvatarView& view = *player->AvatarView;
    const Transform& eye = camera.transform();
    const auto seen = [&](Vector3 place) {
        const Vector3 there = eye.ToLocalPoint(place + view.Aside);
        return Vector2(there) * (depth / std::max(there.z, .1f));
    };
    head = seen(view.MiddleOfHead());
    belly = seen(view.Hip());
    beside = Vector2(eye.ToLocalDirection(view.Beside));
    wanted = Vector2(0);
    size = view.transform().WorldScale().y;
    stays = player->HoldsOn();
    right = eye.Right();
    const float down = -eye.Forward().y;
    RayHit ground;
    if (down > steep)
        upwards = Normalize(Vector3(eye.Forward().x, 0, eye.Forward().z)) / down;
    else if (Physics::CastRay(view.Hip(), -Up, ground, stands * size, player->Puppet->PuppetSetup()->GroundLayerMask, Triggers::Pass))
        upwards = Vector3(0);
    else
        upwards = eye.Up();
}

void ElbowRoom::Ape::GoBy(Vector2 way)
{
    constexpr float most = .35f; // metres at natural size
    wanted = Vector2(MoveTowards(Vector3(0), Vector3(wanted + way, 0), most * size));
}

void ElbowRoom::Part(Ape& one, Ape& other)
{
    constexpr float heads = .52f, headAndBelly = .46f; // metres between their middles, at natural size
    if (one.stays && other.stays)
        return;
    const float size = (one.size + other.size) / 2;
    const Vector2 between = one.head + one.belly - other.head - other.belly + 2.f * (one.beside - other.beside); // they keep their sides
    const bool onlySideways = one.upwards == Vector3(0) || other.upwards == Vector3(0);
    const Vector2 way = onlySideways || between == Vector2(0) ? Vector2(between.x < 0 ? -1 : 1, 0) : glm::normalize(between);
    float farthest = 0;
    const auto clear = [&](Vector2 from, Vector2 to, float apart) {
        const Vector2 now = from + one.wanted - to - other.wanted;
        const float along = glm::dot(now, way), missing = apart * apart * size * size - glm::dot(now, now);
        if (missing > 0)
            farthest = std::max(farthest, std::sqrt(missing + along * along) - along);
    };
    clear(one.head, other.head, heads);
    clear(one.head, other.belly, headAndBelly);
    clear(one.belly, other.head, headAndBelly);
    const float share = one.stays ? 0 : other.stays ? 1 : .5f;
    one.GoBy(way * (farthest * share));
    other.GoBy(way * (farthest * (share - 1)));
}

void ElbowRoom::Ape::KeepInside(const Camera& camera)
{
    constexpr float margin = .03f, body = .25f, reaches = 1.2f; // of the picture; metres beside and below its belly
    const PlayerAvatarView& view = *player->AvatarView;
    const Vector3 face = camera.WorldToViewport(view.MiddleOfHead() + view.Aside);
    if (wanted.x < 0 ? face.x < margin : face.x > 1 - margin)
        wanted.x = 0;
    if (wanted.y > 0 && face.y > FreePicture::Top - 2 * margin)
        wanted.y = 0;
    const Vector3 from = view.Hip(), way = right * wanted.x + upwards * wanted.y;
    const LayerMask solid = player->Puppet->PuppetSetup()->GroundLayerMask;
    RayHit hit;
    const bool isBlocked =
        way != Vector3(0) && Physics::CastLine(from, from + way + Normalize(way) * body * size, hit, solid, Triggers::Pass);
    const bool flies = upwards == camera.transform().Up();
    if (isBlocked || (!flies && !Physics::CastRay(from + way, -Up, hit, reaches * size, solid, Triggers::Pass)))
        wanted = Vector2(0);
}

// With its ring, its arrow and all that it rides on.
void ElbowRoom::Ape::Show()
{
    constexpr float takes = .07f, nothing = .002f; // seconds, about; metres
    Vector3& shown = player->AvatarView->Beside;
    const Vector3 before = shown, goal = right * wanted.x + upwards * wanted.y;
    shown = SmoothDamp(shown, goal, speed, takes, Infinity, Time::delta);
    if (goal == Vector3(0) && glm::length(shown) < nothing)
        shown = speed = Vector3(0);
    if (before == Vector3(0) && shown == Vector3(0))
        return;
    for (const Ref<MeshRenderer>& part : player->object->AllInChildren<MeshRenderer>(true))
        part->propertyBlock.Set("_Aside", Vector4(shown, 0));
}
