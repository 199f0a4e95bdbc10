// Ten frames of each clip, from the side and diagonally from the front: ./test sheet run jump land
// A number among the names sets the scale in pixels per metre.
// Left limbs are red, right ones blue. Yellow marks the points that touch the floor.
#include "engine/animation/BonePoser.h"
#include "engine/animation/Controller.h"
#include "engine/data/Mesh.h"
#include "engine/data/Resources.h"
#include "engine/data/Track.h"
#include "engine/render/Bitmap.h"
#include "Sheet.h"
#include <cstdio>

using namespace engine;

namespace {
constexpr int Moments = 10, Fine = 2;
float pixelsPerMetre = 120;
int cellWidth, cellHeight, floorAt; // a figure's cell in pixels, and the floor's height above its lower edge

Ref<Mesh> Load(const std::string& name)
{
    const Ref<Mesh> mesh = Resources::Load<Mesh>(name);
    if (!mesh)
        throw Error("there is no model '" + name + "'");
    mesh->Prepare();
    return mesh;
}

// One figure's cell on the sheet, drawn without perspective.
class Cell {
public:
    Cell(Bitmap& sheet, int column, int row, Vector3 view)
        : m_Sheet(sheet),
          m_X(column * cellWidth * Fine),
          m_Y(row * cellHeight * Fine),
          m_View(view),
          m_Right(glm::cross(Up, view)),
          m_Depths(cellWidth * cellHeight * Fine * Fine, Infinity)
    {
    }

    // `look` returns a vertex's transform to world space, and its colour.
    template<class F>
    void Draw(const Mesh& mesh, const F& look, uint32_t first = 0, uint32_t count = ~0u)
    {
        std::vector<Seen> seen(mesh.vertices.size());
        for (size_t i = 0; i < seen.size(); ++i) {
            const auto [move, color] = look(i);
            const Vector3 at = Vector3(move * Vector4(mesh.vertices[i], 1)), normal = Normalize(glm::mat3(move) * mesh.normals[i]);
            const float facing = -glm::dot(normal, m_View),
                        light = .62f + .3f * glm::dot(normal, Normalize(Up - m_View * .6f - m_Right * .4f));
            seen[i] = {On(at), color * (light * (facing < .3f ? .6f + facing : 1))};
        }
        const uint32_t end = std::min<uint64_t>(mesh.triangles.size(), uint64_t(first) + count);
        for (uint32_t i = first; i + 2 < end; i += 3)
            Fill(seen[mesh.triangles[i]], seen[mesh.triangles[i + 1]], seen[mesh.triangles[i + 2]]);
    }

    void Mark(Vector3 point)
    {
        const Vector3 at = On(point);
        for (int y = at.y - 3; y <= at.y + 3; ++y)
            for (int x = at.x - 3; x <= at.x + 3; ++x)
                Put(x, y, -Infinity, Color::FromHex(0xffd400));
    }

private:
    struct Seen {
        Vector3 at;
        Color color;
    };

    Vector3 On(Vector3 point) const
    {
        const float scale = pixelsPerMetre * Fine;
        return {cellWidth * Fine / 2 + glm::dot(point, m_Right) * scale, (cellHeight - floorAt) * Fine - point.y * scale,
                glm::dot(point, m_View)};
    }
    void Put(int x, int y, float depth, Color color)
    {
        if (x < 0 || y < 0 || x >= cellWidth * Fine || y >= cellHeight * Fine || depth >= m_Depths[y * cellWidth * Fine + x])
            return;
        m_Depths[y * cellWidth * Fine + x] = depth;
        uint8_t* pixel = m_Sheet.At(m_X + x, m_Y + y);
        pixel[0] = Clamp01(color.r) * 255, pixel[1] = Clamp01(color.g) * 255, pixel[2] = Clamp01(color.b) * 255;
    }
    void Fill(const Seen& a, const Seen& b, const Seen& c)
    {
        const float area = (b.at.x - a.at.x) * (c.at.y - a.at.y) - (b.at.y - a.at.y) * (c.at.x - a.at.x);
        if (std::abs(area) < 1e-6f)
            return;
        for (int y = std::ceil(std::min({a.at.y, b.at.y, c.at.y})); y <= std::max({a.at.y, b.at.y, c.at.y}); ++y)
            for (int x = std::ceil(std::min({a.at.x, b.at.x, c.at.x})); x <= std::max({a.at.x, b.at.x, c.at.x}); ++x) {
                const float v = ((x - a.at.x) * (c.at.y - a.at.y) - (y - a.at.y) * (c.at.x - a.at.x)) / area,
                            w = ((b.at.x - a.at.x) * (y - a.at.y) - (b.at.y - a.at.y) * (x - a.at.x)) / area, u = 1 - v - w;
                if (u < 0 || v < 0 || w < 0)
                    continue;
                const auto mix = [&](float i, float j, float k) { return i * u + j * v + k * w; };
                Put(x, y, mix(a.at.z, b.at.z, c.at.z),
                    {mix(a.color.r, b.color.r, c.color.r), mix(a.color.g, b.color.g, c.color.g), mix(a.color.b, b.color.b, c.color.b)});
            }
    }

    Bitmap& m_Sheet;
    int m_X, m_Y;
    Vector3 m_View, m_Right;
    std::vector<float> m_Depths;
};

class Doll {
public:
    explicit Doll(Ref<Skeleton> skeleton)
    {
        m_Bones = m_Object->Add<Bones>();
        m_Bones->Make(skeleton);
        m_Poser = std::make_unique<BonePoser>(m_Bones);
    }
    ~Doll() { Destroy(m_Object); }
    SceneObject& Object() const { return *m_Object; }

    void Take(const PoseTrack& track, float time)
    {
        m_Poser->AddLayer(track, time, true);
        m_Poser->Apply(std::array{1.f});
    }

    // The ground points that touch the floor, by index, with their positions.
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
        Cell cell(sheet, column, row, view);
        const Ref<Mesh> skin = Load("ape");
        std::vector<Matrix4> moves;
        for (size_t i = 0; i < m_Bones->bones.size(); ++i)
            moves.push_back(m_Bones->bones[i]->ToWorld() * skin->bindPoses[i]);
        cell.Draw(*skin, [&](uint32_t vertex) {
            const BoneWeights& weights = skin->weights[vertex];
            Matrix4 move(0);
            for (int i = 0; i < 4; ++i)
                move += moves[weights.bones[i]] * weights.shares[i];
            const int side = m_Bones->skeleton->bones[weights.bones[0]].side;
            const Color fur = side < 0 ? Color::FromHex(0xd9543f) : side > 0 ? Color::FromHex(0x3f7fd9) : Color::FromHex(0xa08468);
            return std::pair(move, skin->looks[vertex].border < 0 ? Lerp(fur, Color(), .5f) : fur);
        });
        const Matrix4 head = m_Bones->Find("head")->ToWorld();
        for (const char* part : {"Eyes", "Pupils", "Brows", "Laugh"}) {
            const Ref<Mesh> mesh = Load("face/" + std::string(part));
            for (const Mesh::Part& piece : mesh->parts) {
                const bool isWhite = piece.material == "Eyeball" || piece.material == "Shine";
                const Color color = isWhite ? Color() : piece.material == "Tongue" ? Color::FromHex(0xe86a7a) : Color::FromHex(0x2a1c18);
                cell.Draw(*mesh, [&](uint32_t) { return std::pair(head, color); }, piece.first, piece.count);
            }
        }
        for (const auto& [index, point] : Touching())
            cell.Mark(point);
    }

private:
    Ref<SceneObject> m_Object = New<SceneObject>("Doll");
    Ref<Bones> m_Bones;
    std::unique_ptr<BonePoser> m_Poser;
};

// How fast the soles on the floor move backwards: the speed at which the character should move.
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

// A contact sheet of animation clips. Ten frames fill two rows, one for each viewing direction.
class Sheet {
public:
    explicit Sheet(size_t rows)
        : m_Picture((cellWidth = pixelsPerMetre * 1.25f) * Moments * Fine, (cellHeight = pixelsPerMetre * 1.75f) * 2 * rows * Fine,
                    Color::FromHex(0xe9eef2))
    {
        floorAt = pixelsPerMetre * .2f;
        for (int y = 0; y < m_Picture.height; ++y)
            if (y % (cellHeight * Fine) >= (cellHeight - floorAt) * Fine)
                for (int x = 0; x < m_Picture.width; ++x)
                    std::fill_n(m_Picture.At(x, y), 3, 205);
    }
    void Draw(const Doll& doll, int moment)
    {
        const int column = moment % Moments, row = moment / Moments * 2;
        doll.Draw(m_Picture, column, row, -Right);
        doll.Draw(m_Picture, column, row + 1, Normalize(Vector3(-.6f, 0, -.8f)));
    }
    void Save(std::string_view name) const
    {
        const Bytes png = m_Picture.Scaled(m_Picture.width / Fine, m_Picture.height / Fine).ToPng();
        if (FILE* file = std::fopen(sheets::File(name).c_str(), "wb")) {
            std::fwrite(png.data(), 1, png.size(), file);
            std::fclose(file);
        }
    }

private:
    Bitmap m_Picture;
};
}

// `play Running .4 Jump .6 HoldingBall .5`: triggers of the players' controller, each with its duration in seconds.
SHEET("play")
{
    double total = 0;
    for (std::string_view word : words)
        total += ParseNumber(word).value_or(0);

    Sheet sheet(2);
    Doll doll(Resources::Load<Skeleton>("ape"));
    const Ref<Animator> animator = doll.Object().Add<Animator>();
    animator->SetController(Resources::Load<AnimatorController>("character"));
    double time = 0, drawn = 0;
    for (std::string_view word : words.subspan(1))
        if (const auto seconds = ParseNumber(word))
            for (const double end = time + *seconds - 1e-6; time < end; time += 1 / 60.) {
                animator->Advance(1 / 60.f);
                if (time * 2 * Moments >= drawn * total && drawn < 2 * Moments)
                    sheet.Draw(doll, drawn++);
            }
        else
            animator->SetBool(word, !animator->GetBool(word));
    sheet.Save("play.png");
}

SHEET("*")
{
    std::vector<Ref<AnimationClip>> clips;
    for (std::string_view name : words)
        if (const auto size = ParseNumber(name))
            pixelsPerMetre = *size;
        else if (const auto clip = Resources::Load<AnimationClip>(name); clip && !clip->poses.IsEmpty())
            clips.push_back(clip);
        else
            throw Error("there is no sheet and no animation clip with poses called '" + std::string(name) + "'");

    Sheet sheet(clips.size());
    for (size_t row = 0; row < clips.size(); ++row) {
        const AnimationClip& clip = *clips[row];
        Doll doll(clip.poses.GetSkeleton());
        std::printf("%-12s %.2f s, ground speed %.2f m/s\n", clip.name.c_str(), clip.length, GroundSpeed(doll, clip));
        for (int i = 0; i < Moments; ++i) { // a loop's last moment is its first
            doll.Take(clip.poses, clip.length * i / (clip.loops ? Moments : Moments - 1));
            sheet.Draw(doll, row * Moments + i);
        }
    }
    sheet.Save("clips.png");
}
