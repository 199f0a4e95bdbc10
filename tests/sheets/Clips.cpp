// Ten moments of each clip, from the side and half from the front, on a doll of balls: ./test sheet walk jump land
// Left limbs are red, right ones blue; yellow marks what touches the floor.
#include "engine/animation/BonePoser.h"
#include "engine/animation/Clip.h"
#include "engine/data/Resources.h"
#include "engine/render/Bitmap.h"
#include "Sheet.h"
#include <cstdio>

using namespace engine;

namespace {
constexpr int Moments = 10, Width = 150, Height = 200, Fine = 2;
constexpr float PixelsPerMetre = 120, FloorAt = 30; // from a cell's lower edge

class Doll {
public:
    explicit Doll(Ref<Skeleton> skeleton)
    {
        m_Bones = m_Object->Add<Bones>();
        m_Bones->Make(skeleton);
        m_Poser = std::make_unique<BonePoser>(m_Bones);
    }
    ~Doll() { Destroy(m_Object); }

    void Take(const PoseTrack& track, float time)
    {
        m_Poser->Lay(track, time, 1, true);
        m_Poser->Show(std::array{1.f});
    }

    // What stands on the floor: which ground point, and where from the doll's root.
    std::map<size_t, Vector3> Touching() const
    {
        std::map<size_t, Vector3> points;
        const auto& ground = m_Bones->skeleton->ground;
        for (size_t i = 0; i < ground.size(); ++i)
            if (const Vector3 point = m_Bones->bones[ground[i].bone]->ToWorldPoint(ground[i].point); point.y < .005f)
                points[i] = point;
        return points;
    }

    void Draw(Bitmap& sheet, int column, int row, Vector3 view) const
    {
        const Vector3 right = glm::cross(Up, view);
        std::vector<float> depths(Width * Height * Fine * Fine, Infinity);
        const auto ball = [&](Vector3 at, float radius, Color color) {
            const float scale = PixelsPerMetre * Fine, x = glm::dot(at, right) * scale + Width * Fine / 2,
                        y = (Height - FloorAt) * Fine - at.y * scale, r = radius * scale;
            for (int py = std::max(0.f, y - r); py <= std::min<float>(Height * Fine - 1, y + r); ++py)
                for (int px = std::max(0.f, x - r); px <= std::min<float>(Width * Fine - 1, x + r); ++px) {
                    const Vector2 d = Vector2(px - x, y - py) / r;
                    const float away = glm::dot(d, d);
                    if (away > 1)
                        continue;
                    const float front = std::sqrt(1 - away), depth = glm::dot(at, view) - front * radius;
                    float& nearest = depths[py * Width * Fine + px];
                    if (depth >= nearest)
                        continue;
                    nearest = depth;
                    const float light =
                        (front < .45f ? .5f : .65f) + .35f * glm::clamp(glm::dot(Vector3(d, front), Vector3(-.4f, .7f, .6f)), 0.f, 1.f);
                    const Color shown = color * light;
                    uint8_t* pixel = sheet.At(column * Width * Fine + px, row * Height * Fine + py);
                    pixel[0] = shown.r * 255, pixel[1] = shown.g * 255, pixel[2] = shown.b * 255;
                }
        };
        const auto bone = [&](std::string_view name) { return m_Bones->Find(name); };
        const auto limb = [&](std::string_view name, Vector3 from, Vector3 to, float r1, float r2, Color color) {
            for (int i = 0; i <= 8; ++i)
                ball(bone(name)->ToWorldPoint(from + (to - from) * (i / 8.f)), r1 + (r2 - r1) * i / 8, color);
        };
        const Color fur = Color::FromHex(0xb9a58f), face = Color::FromHex(0xf0dcc4);
        limb("pelvis", {0, 0, 0}, {0, .06f, 0}, .165f, .155f, fur);
        limb("chest", {0, -.06f, 0}, {0, .03f, 0}, .15f, .14f, fur);
        limb("head", {-.03f, .2f, -.02f}, {.03f, .24f, -.02f}, .205f, .205f, fur);
        limb("head", {-.07f, .12f, .1f}, {.07f, .12f, .1f}, .1f, .1f, face);
        for (const float side : {-1.f, 1.f}) {
            const std::string s = side < 0 ? "L" : "R";
            const Color color = Color::FromHex(side < 0 ? 0xd9543f : 0x3f7fd9), pale = Lerp(color, Color(), .45f);
            ball(bone("head")->ToWorldPoint({side * .29f, .2f, -.03f}), .07f, pale);
            ball(bone("head")->ToWorldPoint({side * .08f, .265f, .16f}), .055f, Color());
            ball(bone("head")->ToWorldPoint({side * .075f, .265f, .205f}), .025f, Color::FromHex(0x202020));
            limb("arm" + s, {0, .02f, 0}, {0, -.22f, 0}, .06f, .052f, color);
            limb("elbow" + s, {0, 0, 0}, {0, -.18f, 0}, .052f, .055f, color);
            limb("hand" + s, {0, -.03f, 0}, {0, -.06f, 0}, .06f, .06f, pale);
            limb("fingers" + s, {0, 0, 0}, {0, -.08f, 0}, .045f, .03f, pale);
            limb("hip" + s, {0, -.01f, 0}, {0, -.17f, 0}, .085f, .066f, color);
            limb("knee" + s, {0, 0, 0}, {0, -.125f, 0}, .066f, .06f, color);
            limb("foot" + s, {0, -.005f, -.01f}, {0, -.01f, .12f}, .05f, .042f, pale);
        }
        for (const auto& [index, point] : Touching())
            ball(point - view * .5f, .018f, Color::FromHex(0xffd400));
    }

private:
    Ref<SceneObject> m_Object = New<SceneObject>("Doll");
    Ref<Bones> m_Bones;
    std::unique_ptr<BonePoser> m_Poser;
};

// How fast the soles on the floor move backwards: the speed at which the character should go.
float GroundSpeed(Doll& doll, const AnimationClip& clip)
{
    float way = 0, time = 0;
    const float step = clip.length / 200;
    for (int i = 0; i < 200; ++i) {
        doll.Take(clip.poses, i * step);
        const auto before = doll.Touching();
        doll.Take(clip.poses, (i + 1) * step);
        const auto after = doll.Touching();
        for (const auto& [index, point] : before)
            if (const auto same = after.find(index); same != after.end()) {
                way += point.z - same->second.z;
                time += step;
                break;
            }
    }
    return time > 0 ? way / time : 0;
}
}

SHEET("*")
{
    std::vector<Ref<AnimationClip>> clips;
    for (std::string_view name : words)
        if (const auto clip = Resources::Load<AnimationClip>(name); clip && !clip->poses.IsEmpty())
            clips.push_back(clip);
        else
            throw Error("there is no clip with poses called '" + std::string(name) + "'");

    Bitmap sheet(Width * Moments * Fine, Height * 2 * clips.size() * Fine, Color::FromHex(0xe9eef2));
    for (size_t row = 0; row < clips.size(); ++row) {
        const AnimationClip& clip = *clips[row];
        for (int line : {0, 1})
            for (int x = 0; x < sheet.width; ++x)
                for (int y = (row * 2 + line + 1) * Height * Fine - FloorAt * Fine;
                     y < static_cast<int>(row * 2 + line + 1) * Height * Fine; ++y)
                    std::fill_n(sheet.At(x, y), 3, line || y % (4 * Fine) ? 205 : 190);
        Doll doll(clip.poses.BonesOf());
        std::printf("%-12s %.2f s, ground speed %.2f m/s\n", clip.name.c_str(), clip.length, GroundSpeed(doll, clip));
        for (int i = 0; i < Moments; ++i) {
            // A loop's last moment is its first.
            doll.Take(clip.poses, clip.length * i / (clip.loops ? Moments : Moments - 1));
            doll.Draw(sheet, i, row * 2, -Right);
            doll.Draw(sheet, i, row * 2 + 1, Normalize(Vector3(-.6f, 0, -.8f)));
        }
    }
    const Bytes png = sheet.Scaled(sheet.width / Fine, sheet.height / Fine).ToPng();
    const std::string path = sheets::File("clips.png");
    if (FILE* file = std::fopen(path.c_str(), "wb")) {
        std::fwrite(png.data(), 1, png.size(), file);
        std::fclose(file);
    }
}
