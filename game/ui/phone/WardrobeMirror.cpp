#include "WardrobeMirror.h"
#include "engine/data/Mesh.h"
#include "engine/data/Resources.h"
#include "engine/render/Display.h"
#include "engine/ui/Canvas.h"

REGISTER(WardrobeMirror)

void WardrobeMirror::OnEnable()
{
    m_Factory = Resources::Load<SceneObject>("persistent/Apes")->Get<PlayerAvatarFactory>();
    m_Room = Instantiate(Resources::Load<SceneObject>("phone/Fitting room"));
    m_Ape = m_Room->InChildren<Animator>()->object;
    m_Head = AvatarSkeletonInfo::GetBoneInCharacter(*m_Ape, AvatarSkeletonInfo::SkeletonBones::HEAD)->transform();
    m_Camera = m_Room->InChildren<Camera>();
    for (const auto& colored : m_Room->AllInChildren<IPlayerColored>(true))
        colored->SetPlayer(PlayerData::LocalData());
    m_Place = {};
    m_IsDressed = m_IsReady = m_IsSeen = false;
    m_Begin = Time::game;
    m_NextRound = m_Begin + m_FrontTime;
    m_Angle = m_Rounds = 0;
    StartRoutine(PrepareCR());
}

// The first time shapes take a while to make: the wardrobe opens at once, and its buttons work meanwhile.
Routine WardrobeMirror::PrepareCR()
{
    co_await NextFrame{};
    for (const auto& renderer : m_Room->AllInChildren<MeshRenderer>(true))
        if (renderer && renderer->mesh && renderer->mesh->triangles.empty()) {
            renderer->mesh->Prepare();
            co_await NextFrame{};
        }
    m_IsReady = true;
    MeasureHat();
}

void WardrobeMirror::OnDisable()
{
    m_Picture->SetEnabled(false);
    m_Picture->texture = nullptr;
    if (m_Camera && m_Camera->target)
        Destroy(m_Camera->target);
    for (const Ref<AvatarPropContainer>& thing : std::exchange(m_Worn, {}))
        if (thing)
            thing->Detach(true);
    if (m_Room)
        Destroy(m_Room);
}

// What it wears

void WardrobeMirror::Show(const std::vector<int32_t>& worn)
{
    if (!IsActiveAndEnabled())
        return;
    std::erase_if(m_Worn, [&](const Ref<AvatarPropContainer>& thing) {
        const bool isGone = !Contains(worn, static_cast<int32_t>(thing->PropId()));
        if (isGone)
            TakeOff(*thing);
        return isGone;
    });
    const size_t kept = m_Worn.size();
    for (const int32_t id : worn)
        if (std::ranges::none_of(m_Worn, [=](const auto& thing) { return static_cast<int32_t>(thing->PropId()) == id; }))
            PutOn(static_cast<EAvatarPropId>(id));
    if (m_Worn.size() > kept && std::exchange(m_IsDressed, true)) {
        m_Ape->Get<Animator>()->SetTrigger(m_Place ? EnumName(*m_Place) : "Whole");
        m_NextRound = Time::game + m_FrontTime;
    }
    m_IsDressed = true;
    if (m_IsReady)
        MeasureHat();
}

void WardrobeMirror::PutOn(EAvatarPropId id)
{
    const AvatarCustomizeProps& all = m_Factory->AvatarCustomizeProps();
    const AvatarProp* prop = all.GetProp(id);
    if (!prop || id == AvatarCustomizeProps::GetDefaultIdForType(prop->Part))
        return;
    const Ref<AvatarPropContainer> thing = m_Factory->InstantiateProp(id);
    if (!thing)
        return;
    thing->AttachToAvatar(*m_Ape, PlayerData::LocalData(), id);
    all.ChangeVisibilityOfBones(id, m_Ape->transform(), false);
    m_Worn.push_back(thing);
}

void WardrobeMirror::TakeOff(AvatarPropContainer& thing)
{
    m_Factory->AvatarCustomizeProps().ChangeVisibilityOfBones(thing.PropId(), m_Ape->transform(), true);
    thing.Detach(true);
}

void WardrobeMirror::MeasureHat()
{
    m_HatTop = .47f; // of its own hair
    for (const auto& renderer : m_Head->object->AllInChildren<MeshRenderer>())
        if (renderer->mesh) {
            renderer->mesh->Prepare();
            const Bounds shape = renderer->mesh->LocalBounds();
            const Vector3 top = renderer->transform().ToWorldPoint(shape.center + Vector3(0, shape.extents.y, 0));
            m_HatTop = std::max(m_HatTop, m_Head->ToLocalPoint(top).y);
        }
}

// How it is seen

void WardrobeMirror::OnFrame()
{
    if (!m_IsReady)
        return;
    FitPicture();
    Turn();
    Look();
}

// As fine as it is shown. Without a graphics card's smooth edges it is drawn larger.
void WardrobeMirror::FitPicture()
{
    const Ref<Canvas> canvas = object->InParents<Canvas>();
    const Vector2 shown = static_cast<Rectangle&>(transform()).Size() * (canvas ? canvas->Scale() : 1);
    if (shown.x < 1 || shown.y < 1)
        return;
    const float finer = Display::quality == Display::Quality::Plain ? 2 : 1;
    const Vector2 size = glm::round(shown * std::min(finer, std::sqrt(m_MostPixels / (shown.x * shown.y))));
    const Ref<RenderTexture> before = m_Camera->target;
    if (before && before->width == static_cast<int>(size.x) && before->height == static_cast<int>(size.y))
        return;
    m_Picture->texture = m_Camera->target = New<RenderTexture>(static_cast<int>(size.x), static_cast<int>(size.y));
    m_Picture->SetEnabled(true);
    m_Camera->SetEnabled(true);
    if (before)
        Destroy(before);
}

// Shows its front with what is new, then all sides, and sways meanwhile.
void WardrobeMirror::Turn()
{
    if (Time::game > m_NextRound) {
        m_NextRound = Time::game + m_RoundEvery;
        m_Rounds += 1;
    }
    const bool isHurried = m_NextRound - Time::game < m_FrontTime;
    m_Angle = SmoothDamp(m_Angle, 360 * m_Rounds, m_AngleSpeed, isHurried ? .1f : .6f, Infinity, Time::delta);
    const float sway = m_Sway * std::sin(static_cast<float>(Time::game - m_Begin) / m_SwayTime * 2 * Pi);
    m_Ape->transform().SetLocalEulerAngles({0, m_Angle + sway, 0});
}

void WardrobeMirror::Look()
{
    const Sight& sight = m_Sights.at(m_Place ? 1 + static_cast<size_t>(*m_Place) : 0);
    const float top = m_Head->ToWorldPoint({0, m_HatTop, 0}).y + .08f;
    // What is left over on a long screen shows more of it below, down to what it stands on.
    const Vector3 part{top, std::max(top - sight.from, sight.width / m_Camera->Aspect()), 0}, lens{sight.angle, sight.down, 0};
    if (!std::exchange(m_IsSeen, true)) {
        m_Part = part;
        m_Lens = lens;
    }
    m_Part = SmoothDamp(m_Part, part, m_PartSpeed, m_GlideTime, Infinity, Time::delta);
    m_Part.x = std::max(m_Part.x, top); // when it leaps, its head stays in the picture
    m_Lens = SmoothDamp(m_Lens, lens, m_LensSpeed, m_GlideTime, Infinity, Time::delta);

    const float half = m_Part.y / 2, middle = std::max(m_Part.x - half, m_Sights[0].from + half);
    const Quaternion rotation = Euler(m_Lens.y, 180, 0);
    m_Camera->fieldOfView = m_Lens.x;
    m_Camera->transform().SetRotation(rotation);
    m_Camera->transform().SetPosition(Vector3(0, middle, 0) - rotation * Forward * (half / std::tan(glm::radians(m_Lens.x / 2))));
}
