#include "ResultsStage.h"
#include "engine/data/Bones.h"
#include "engine/data/Resources.h"
#include "engine/render/Display.h"
#include "game/characters/PlayerAvatarFactory.h"
#include "game/ui/shared/PlayerColored.h"

REGISTER(ResultsStage)

static constexpr float beyondPicture = 6; // metres above a column, outside the visible area

size_t ResultsStage::Add(Ref<PlayerData> player, Ref<Rectangle> top)
{
    Stand& stand = m_Stands.emplace_back();
    stand.top = top;
    stand.column = Instantiate(m_Column, transform())->transform();
    stand.light = FindRecursive(*stand.column, "Light");
    constexpr float apart = .04f; // metres in depth between two lights: at the same depth, those of two winners would flicker
    stand.light->SetLocalPosition(stand.light->LocalPosition() + Forward * (apart * static_cast<float>(m_Stands.size())));
    const Ref<SceneObject> ape = Instantiate(m_Apes.at(player->AvatarId()), transform());
    stand.ape = ape->transform();
    stand.size = stand.wantedSize = m_Size;
    stand.above = beyondPicture;
    stand.animator = ape->InChildren<Animator>();
    stand.animator->clock = Clock::Real; // the game's clock is stopped
    Dress(*ape, player);
    for (SceneObject* colored : {stand.column->object, ape.Get()})
        ApplyPlayerColors(player, *colored);
    Place(stand);
    return m_Stands.size() - 1;
}

void ResultsStage::Dress(SceneObject& ape, const Ref<PlayerData>& player) const
{
    const Ref<PlayerAvatarFactory> wardrobe = PlayerAvatarFactory::Instance();
    const Ref<Bones> bones = ape.InChildren<Bones>();
    if (!wardrobe || !bones)
        return;
    for (const EAvatarPropId id : player->Props()) {
        const AvatarProp* prop = wardrobe->AvatarCustomizeProps().GetProp(id);
        if (!prop || IsNothing(id) || id == EAvatarPropId::HEAD_OBJECT_TV) // the television would hide the ape's face
            continue;
        const Ref<AvatarPropContainer> worn = wardrobe->InstantiateProp(id);
        if (!worn)
            continue;
        for (const Ref<AvatarItemAttacher>& piece : worn->object->AllInChildren<AvatarItemAttacher>()) {
            AvatarItemAttacher::AttacherConfig config = piece->AttachConfig;
            if (const Ref<Transform> bone = bones->Find(AvatarSkeletonInfo::GetBoneName(config.SkeletonBone)))
                config.boneTransform = bone->object;
            piece->AttachToAvatar(ape, config);
        }
        wardrobe->AvatarCustomizeProps().ChangeVisibilityOfBones(id, ape.transform(), false);
    }
}

void ResultsStage::Arrive(size_t ape)
{
    Act(ape, "Falling");
    m_Stands[ape].falling = 5;
}

void ResultsStage::Watch(size_t ape)
{
    for (size_t other = 0; other < m_Stands.size(); ++other)
        if (other != ape) {
            if (other > ape)
                Act(other, "Idle");
            Act(other, other < ape ? "Glance left" : "Glance right");
        }
}

void ResultsStage::Cheer(size_t ape)
{
    Act(ape, "Score");
    m_Stands[ape].wantedSize = m_WinnersSize;
}

void ResultsStage::Applaud(size_t ape)
{
    Act(ape, ape % 2 ? "Applause" : "Applause 2");
    m_Stands[ape].wantedSize = m_Size;
}

void ResultsStage::Sulk(size_t ape)
{
    m_Stands[ape].wantedSize = m_Size;
    Act(ape, "Lose");
    Act(ape, "Sulk"); // keeps the sad face of "Lose", but replaces its body animation, which would hide the face
}

void ResultsStage::Fall(Stand& stand) const
{
    constexpr float gravity = 14; // metres per second squared
    if (stand.falling == 0)
        return;
    stand.falling += gravity * Time::realDelta;
    stand.above -= stand.falling * Time::realDelta;
    if (stand.above > 0)
        return;
    stand.above = stand.falling = 0;
    stand.animator->SetTrigger("Landing");
}

// Moves the stand to where the view ray through the widget meets the vertical plane of all stands.
void ResultsStage::Place(Stand& stand) const
{
    const Vector3 eye = m_Camera->transform().Position();
    const Vector2 seen = Vector2(stand.top->Position()) / Display::size;
    const Vector3 sight = m_Camera->ViewportToWorld(Vector3(seen, 1)) - eye;
    const Vector3 place = eye + sight * ((transform().Position().z - stand.forward - eye.z) / sight.z);
    stand.column->SetPosition(place);
    stand.ape->SetPosition(place + Up * stand.above);
    stand.ape->SetLocalScale(Vector3(stand.size));
    const Vector3 toEye = eye - place;
    const float opened = InverseLerp(m_Size, m_WinnersSize, stand.size), behind = stand.light->LocalPosition().z;
    stand.light->object->SetActive(opened > 0);
    stand.light->SetLocalPosition({toEye.x / toEye.z * behind, 0, behind});
    stand.light->SetLocalScale({opened, 1, 1});
    stand.ape->SetRotation(glm::angleAxis(std::atan2(toEye.x, toEye.z), Up));
}

void ResultsStage::OnAfterFrame()
{
    constexpr float growing = 1.2f, stepping = 5, step = 1.3f; // per second; metres per second; metres
    for (Stand& stand : m_Stands) {
        const float across = stand.top->Position().x;
        const bool movesUp = across < stand.across - .5f;
        stand.across = across;
        stand.forward = MoveTowards(stand.forward, movesUp ? step : 0, stepping * Time::realDelta);
        Fall(stand);
        stand.size = MoveTowards(stand.size, stand.wantedSize, growing * Time::realDelta);
        Place(stand);
    }
}

// Painted rays that rise behind the columns, alternately brighter and darker.
static float Ray(Vector2 place) // place: −1 … 1 horizontally and vertically
{
    constexpr float rays = 11, soft = .08f; // number of rays in a half circle; soft edge as a share of a ray's width
    const Vector2 from = (place - Vector2(0, 1.1f)) * Vector2(16 / 9.f, 1);
    const float wave = std::sin(std::atan2(from.x, -from.y) * 2 * rays);
    return Lerp(.8f, 1.05f, Clamp01(.5f + wave / (2 * soft * rays)));
}

// A single colour, bright behind the apes and dark towards the edges.
static Bitmap Backdrop(Color tone)
{
    constexpr int width = 480, height = 270;
    Bitmap painted(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const Vector2 place = Vector2(x + .5f, y + .5f) / Vector2(width, height) * 2.f - 1.f, fromMiddle = place - Vector2(0, .25f);
            const float light = Ray(place) * Lerp(1.1f, .4f, glm::smoothstep(0.f, 1.25f, glm::length(fromMiddle)));
            const Vector3 color = glm::clamp(Vector3(tone.r, tone.g, tone.b) * light, 0.f, 1.f) * 255.f;
            std::ranges::copy(std::array{color.r, color.g, color.b, 255.f}, painted.At(x, y));
        }
    return painted;
}

void ResultsStage::HideLevel(ETheme theme)
{
    const auto world = static_cast<size_t>(theme);
    m_Picture = New<Texture>(Backdrop(m_ThemeColors.at(world < m_ThemeColors.size() ? world : 0)));
    m_Backdrop->material()->mainTexture = m_Picture;
    m_LevelCamera = Camera::Main();
    if (!m_LevelCamera)
        return;
    m_Layers = std::exchange(m_LevelCamera->cullingMask, LayerMask{0});
    m_Background = std::exchange(m_LevelCamera->background, Camera::Background::Transparent);
}

void ResultsStage::OnDestroy()
{
    Destroy(m_Picture);
    if (m_LevelCamera) {
        m_LevelCamera->cullingMask = m_Layers;
        m_LevelCamera->background = m_Background;
    }
}
