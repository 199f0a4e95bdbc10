#include "Stage.h"
#include "Compute.h"
#include "engine/data/Bones.h"
#include "engine/data/Resources.h"
#include "Projector.h"
#include "RenderQuality.h"
#include "Shadow.h"
#include "Surroundings.h"
#include "Visibility.h"

namespace engine {
namespace {
constexpr std::pair<unsigned, const char*> wordNames[] = {
    {Stage::Skin, "SKIN"},       {Stage::Plain, "PLAIN"},   {Stage::Fur, "FUR"},       {Stage::Textured, "TEXTURE"},
    {Stage::Painted, "PAINT"},   {Stage::Lamps, "LAMPS"},   {Stage::Glossy, "GLOSSY"}, {Stage::Clear, "CLEAR"},
    {Stage::Strands, "STRANDS"}, {Stage::Canopy, "CANOPY"}, {Stage::Sign, "SIGN"},
};

// The shader variant for these words. Finding an existing one builds no strings.
Shader& Variant(Shader& shader, unsigned words)
{
    static std::unordered_map<uint64_t, Ref<Shader>> variants;
    Ref<Shader>& variant = variants[shader.id << 12 ^ words];
    if (!variant) {
        std::string text;
        for (const auto& [word, name] : wordNames)
            if (words & word)
                text += (text.empty() ? "" : " ") + std::string(name);
        variant = shader.With(text);
    }
    return *variant;
}

unsigned stageBuffer, boneBuffer;

void SendBuffer(unsigned& buffer, const void* data, size_t size)
{
    if (!buffer)
        glGenBuffers(1, &buffer);
    glBindBuffer(GL_UNIFORM_BUFFER, buffer);
    glBufferData(GL_UNIFORM_BUFFER, size, data, GL_STREAM_DRAW);
}
}

Stage::Stage(const View& view, const Theme& theme, std::span<Renderer* const> renderers)
    : m_View(view),
      m_Theme(theme),
      m_IsPlain(Display::quality == Display::Quality::Plain),
      m_Renderers(renderers)
{
}

PropertyBlock::Value Piece::Read(std::string_view name) const
{
    const PropertyBlock::Value* over = block ? block->Find(name) : nullptr;
    return over ? *over : material->Read(name);
}

int Stage::AddBones(const SkinnedMeshRenderer& renderer)
{
    const Ref<Bones> bones = renderer.bones();
    const Mesh& mesh = *renderer.mesh;
    if (!bones || mesh.bindPoses.empty())
        return -1;
    std::array<Matrix4, 64>& matrices = m_Bones.emplace_back();
    const size_t count = std::min({bones->bones.size(), mesh.bindPoses.size(), matrices.size()});
    for (size_t i = 0; i < count; ++i)
        if (const Transform* bone = bones->bones[i].Get())
            matrices[i] = bone->ToWorld() * mesh.bindPoses[i];
    return m_Bones.size() - 1;
}

void Stage::Collect(MeshRenderer& renderer, bool isSeen)
{
    Mesh* mesh = renderer.mesh.Get();
    if (!mesh)
        return;
    const GpuMesh& gpuMesh = GpuMeshes::Get(*mesh);
    if (!gpuMesh.count)
        return;
    Piece piece;
    piece.mesh = &gpuMesh;
    piece.isSeen = isSeen;
    piece.layer = renderer.object->layer;
    piece.castsShadow = renderer.castsShadow;
    piece.showsThrough = renderer.showsThrough;
    piece.isCharacters = m_HasSigns && isSeen && renderer.object->InParents<Bones>();
    piece.block = renderer.propertyBlock.IsEmpty() ? nullptr : &renderer.propertyBlock;
    piece.bounds = renderer.WorldBounds();
    piece.distance = glm::dot(piece.bounds.center - m_View.eye, m_View.forward);
    piece.toWorld = renderer.transform().ToWorld();
    piece.isMirrored = glm::determinant(glm::mat3(piece.toWorld)) < 0;
    // A face's or finger's shadow lies within its character's shadow, and triangles are expensive without a GPU.
    const Vector3 half = piece.bounds.extents;
    if (m_IsPlain && std::max({half.x, half.y, half.z}) < .25f && renderer.object->InParents<Bones>())
        piece.castsShadow = false;
    if (gpuMesh.isSkin)
        if (auto skinned = dynamic_cast<SkinnedMeshRenderer*>(&renderer)) {
            piece.skin = AddBones(*skinned);
            piece.words = piece.skin < 0 ? 0 : Skin;
        }

    if (const auto* strands = piece.block ? piece.block->Find("VertexData") : nullptr; strands && strands->object)
        piece.words |= Strands;

    const size_t parts = std::max<size_t>(mesh->parts.size(), 1);
    for (size_t i = 0; i < parts; ++i) {
        piece.first = mesh->parts.empty() ? 0 : mesh->parts[i].first;
        piece.count = mesh->parts.empty() ? gpuMesh.count : mesh->parts[i].count;
        piece.furry = std::min(piece.count, gpuMesh.furry.at(i));
        const Ref<Material> material = renderer.MaterialToDraw(i);
        piece.material = material.Get();
        if (!piece.material || !material->shader || !piece.count)
            continue;
        const unsigned before = piece.words;
        piece.alpha = piece.Read("_Color").As<Color>().a;
        if (piece.Read("_Airy").As<float>() > 0)
            piece.alpha = std::min(piece.alpha, .99f);
        if (piece.alpha < .999f)
            piece.words |= Clear;
        if (piece.Read("_MainTex").As<Ref<engine::Texture>>())
            piece.words |= Textured;
        if (piece.Read("_Gloss").As<float>() > (m_IsPlain ? .2f : .03f))
            piece.words |= Glossy;
        if (piece.Read("_PaintMap").As<Ref<engine::Texture>>())
            piece.words |= Painted | Glossy;
        m_Pieces.push_back(piece);
        piece.words = before;
    }
}

void Stage::Collect()
{
    m_HasSigns = std::ranges::any_of(m_Renderers, [](const Renderer* renderer) { return renderer->showsThrough > 0; });
    for (Renderer* renderer : m_Renderers) {
        if (!m_View.layers.Has(renderer->object->layer))
            continue;
        Bounds bounds = renderer->WorldBounds();
        bounds.center += Vector3(renderer->propertyBlock.Get<Vector4>("_Aside"));
        const bool isSeen = m_View.Sees(bounds);
        if (auto mesh = dynamic_cast<MeshRenderer*>(renderer))
            Collect(*mesh, isSeen);
        else if (const auto* projector = dynamic_cast<const Projector*>(renderer); projector && isSeen)
            m_Projectors.push_back(projector);
        else if (isSeen && renderer->HasTransparent())
            m_SelfDrawn.push_back(renderer);
    }
}

void Stage::SetLight()
{
    const Theme& theme = m_Theme;
    m_Block.worldToClip = m_View.worldToClip;
    m_Block.eye = Vector4(m_View.eye, Time::sinceSceneStart);
    m_Block.toSun = Vector4(Normalize(theme.sunFrom), 0);
    m_Block.sun = Vector4(theme.sun, 0);
    m_Block.sky = Vector4(theme.sky, theme.apesEdge);
    m_Block.ground = Vector4(theme.groundLight, 0);
    m_Block.haze = Vector4(ToLinear(theme.haze), theme.hazeMost);
    const float far = Surroundings::HowFar(m_View, theme);
    m_Block.hazeFrom = Vector4(theme.hazeFrom * far, theme.hazePerMetre / far, 0, 0);
    if (m_IsAlone)
        return;
    unsigned words = 0;
    if (const Surroundings* here = Surroundings::Active(); here && here->canopy && !m_IsPlain) {
        words |= Canopy;
        m_Canopy = here->canopy;
        m_Canopy->Prepare();
        const Matrix4 toPicture = glm::scale(Matrix4(1), Vector3(1.f / here->canopySize)) * glm::inverse(here->transform().ToWorld());
        m_Block.canopyX = Vector4(toPicture[0].x, toPicture[2].x, toPicture[3].x + .5f, here->canopyDepth);
        m_Block.canopyZ = Vector4(toPicture[0].z, toPicture[2].z, toPicture[3].z + .5f, 0);
    }

    std::vector<const Light*> lamps;
    for (const Light* light : Light::All())
        if (light->kind == Light::Kind::Lamp)
            lamps.push_back(light);
        else {
            m_Block.toSun = Vector4(-light->transform().Forward(), 0);
            m_Block.sun = Vector4(ToLinear(light->color) * light->intensity, 0);
        }
    const Vector3 middle = m_View.eye + m_View.forward * 8;
    const auto importance = [&](const Light* lamp) {
        return lamp->intensity * lamp->range / (1 + glm::distance(lamp->transform().Position(), middle));
    };
    std::stable_sort(lamps.begin(), lamps.end(), [&](const Light* a, const Light* b) { return importance(a) > importance(b); });
    for (size_t i = 0; i < 4; ++i) {
        const Light* lamp = i < lamps.size() ? lamps[i] : nullptr;
        m_Block.lampPlace[i] = lamp ? Vector4(lamp->transform().Position(), 1 / std::max(lamp->range, .01f)) : Vector4(0, 0, 0, 1);
        m_Block.lampLight[i] = lamp ? Vector4(ToLinear(lamp->color) * lamp->intensity, 0) : Vector4(0);
    }
    if (!lamps.empty())
        words |= Lamps;
    for (Piece& piece : m_Pieces)
        piece.words |= words;
}

void Stage::SendBlock() const
{
    SendBuffer(stageBuffer, &m_Block, sizeof m_Block);
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, stageBuffer);
}

static void Order(const char* shader, std::initializer_list<const char*> variants)
{
    for (const char* words : variants)
        Shader::Load(shader)->With(words)->Order();
}

// Starts compiling all shaders that the stage needs. GPU drivers take many frames for each, but compile several at once.
void Stage::OrderPrograms() const
{
    static const Ref<Shader> shadow = Shader::Load("shadow");
    for (const Piece& piece : m_Pieces) {
        Shader& shader = *piece.material->shader;
        Variant(*shadow, piece.words & (Skin | Strands)).Order();
        Variant(shader, piece.words | (piece.IsSign() ? Sign : 0)).Order();
        if (piece.material->Get<float>("_FurLength") > 0)
            Variant(shader, piece.words | Fur).Order();
    }
    static bool isFirst = true;
    if (!std::exchange(isFirst, false))
        return;
    Order("shadow", {"SOFT FIRST", "SOFT"});
    Order("postprocess", {"OCCLUSION", "OCCLUSION_BLUR", "OCCLUSION_APPLY", "GLOW_HALVE", "GLOW_DOUBLE", "TONE_MAPPING", "FOCUS_HALVE",
                          "FOCUS_BLUR", "FOCUS_MIX"});
    Order("sky", {""});
    Order("ui", {"BOX", "BOX SHADOW", "BOX BELOW", "LETTER", "PICTURE"});
}

// Starts compiling the shaders of hidden objects too. Otherwise the game would stall when the level shows them later.
void Stage::OrderHiddenPrograms(const View& view)
{
    std::vector<Renderer*> renderers;
    for (const Ref<Renderer>& renderer : FindAll<Renderer>(true))
        renderers.push_back(renderer.Get());
    Stage stage(view, Surroundings::Current(), renderers);
    stage.Collect();
    stage.SetLight();
    stage.OrderPrograms();

    // Other surroundings and lamps may become active later, for instance at night.
    const auto isLamp = [](const Ref<Light>& light) { return light->kind == Light::Kind::Lamp; };
    const unsigned lamps = std::ranges::any_of(FindAll<Light>(true), isLamp) ? Lamps : 0;
    for (const Ref<Surroundings>& light : FindAll<Surroundings>(true)) {
        for (Piece& piece : stage.m_Pieces)
            piece.words = (piece.words & ~Canopy) | (light->canopy ? Canopy : 0) | lamps;
        stage.OrderPrograms();
    }

    gl::OrderEffects();
    Order("ui", {"BOX LINEAR", "LETTER LINEAR"}); // text in the level
}

// Binds the strands' data as vertex attributes, because older GPUs cannot read buffers in vertex shaders.
// Disables them for other objects, which may have the same mesh, but no moving strands.
static void BindStrands(const Piece& piece)
{
    for (const auto& [index, name] : {std::pair(7, "VertexData"), std::pair(8, "VertexNormals")})
        if (piece.words & Stage::Strands) {
            glBindBuffer(GL_ARRAY_BUFFER, piece.block->Get<Ref<ComputeBuffer>>(name)->Handle());
            glEnableVertexAttribArray(index);
            glVertexAttribPointer(index, 4, GL_FLOAT, GL_FALSE, 0, nullptr);
        } else
            glDisableVertexAttribArray(index);
}

void Stage::Place(const Piece& piece, const Shader::Program& program) const
{
    if (piece.skin >= 0)
        glBindBufferRange(GL_UNIFORM_BUFFER, 1, boneBuffer, piece.skin * sizeof m_Bones[0], sizeof m_Bones[0]);
    else
        glUniformMatrix4fv(program.Location("toWorld"), 1, GL_FALSE, &piece.toWorld[0][0]);
    glBindVertexArray(piece.mesh->array);
    BindStrands(piece);
}

static const void* FirstIndex(const Piece& piece) { return reinterpret_cast<const void*>(piece.first * sizeof(uint32_t)); }

float Stage::PixelsPerMetre(const Piece& piece) const
{
    return Display::size.y / (2 * std::max(piece.distance, m_View.nearClip) * m_View.tangent);
}

// The smaller the object is on the screen, the fewer fur layers can be told apart.
int Stage::FurLayers(const Piece& piece) const
{
    constexpr float pixelsPerLayer = 24, least = 4;
    const float most = RenderQuality::furLayers, height = 2 * piece.bounds.extents.y * PixelsPerMetre(piece);
    return std::lround(std::clamp(height / pixelsPerLayer, std::min(least, most), most));
}

void Stage::DrawPiece(const Piece& piece, Shader& shader, unsigned words) const
{
    const Shader::Program& program = Variant(shader, words).Compiled();
    if (!program.id)
        return;
    program.Use();
    program.Apply(*piece.material, piece.block, true);
    Place(piece, program);
    if (const int shadow = program.Unit("shadow"); shadow >= 0)
        Shadow::Bind(shadow);
    if (const int canopy = program.Unit("canopy"); canopy >= 0)
        gl::BindTexture(canopy, m_Canopy.Get());
    glFrontFace(piece.isMirrored ? GL_CCW : GL_CW);
    if (words & Sign)
        glUniform1f(program.Location("through"), piece.showsThrough);
    if (words & Fur) {
        const int layers = FurLayers(piece);
        glUniform1f(program.Location("furLayers"), layers);
        glUniform1f(program.Location("pixelsPerMetre"), PixelsPerMetre(piece));
        glDrawElementsInstanced(GL_TRIANGLES, piece.furry, GL_UNSIGNED_INT, FirstIndex(piece), layers);
    } else
        glDrawElements(GL_TRIANGLES, piece.count, GL_UNSIGNED_INT, FirstIndex(piece));
}

void Stage::DrawDepth(const Piece& piece, Shader& shader, const Matrix4& toPicture) const
{
    const Shader::Program& program = Variant(shader, piece.words & (Skin | Strands)).Compiled();
    program.Use();
    glUniformMatrix4fv(program.Location("toPicture"), 1, GL_FALSE, &toPicture[0][0]);
    Place(piece, program);
    glFrontFace(piece.isMirrored ? GL_CCW : GL_CW);
    glDrawElements(GL_TRIANGLES, piece.count, GL_UNSIGNED_INT, FirstIndex(piece));
}

void Stage::SolidState()
{
    glDisable(GL_BLEND);
    glDisable(GL_SCISSOR_TEST);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glDepthMask(GL_TRUE);
    glEnable(GL_CULL_FACE);
    glCullFace(GL_BACK);
}

void Stage::DrawSolid() const
{
    SolidState();
    DrawSolid(false);
    if (!m_HasSigns)
        return;
    DrawSigns();
    DrawSolid(true);
}

void Stage::DrawSolid(bool characters) const
{
    for (const Piece& piece : m_Pieces)
        if (piece.isSeen && !piece.IsClear() && !piece.IsSign() && piece.isCharacters == characters)
            DrawPiece(piece, *piece.material->shader, piece.words | (m_IsPlain ? Plain : 0));
}

// Draws signs over each other, as if painted onto the objects below, so that they never hide characters that are drawn later. Signs that
// show through more are drawn later. Within a model, the parts that it names first are drawn last, so that an arrow lies on its rim.
void Stage::DrawSigns() const
{
    std::vector<const Piece*> signs;
    for (const Piece& piece : m_Pieces)
        if (piece.isSeen && piece.IsSign() && piece.alpha > 0)
            signs.push_back(&piece);
    std::ranges::sort(signs, std::less(), [](const Piece* sign) {
        return std::tuple(sign->showsThrough, -sign->distance, -static_cast<int64_t>(sign->first));
    });
    glDepthMask(GL_FALSE);
    glBlendFuncSeparate(GL_ONE, GL_ONE_MINUS_SRC_ALPHA, GL_ZERO, GL_ONE);
    for (const Piece* sign : signs) {
        (sign->IsClear() ? glEnable : glDisable)(GL_BLEND);
        DrawPiece(*sign, *sign->material->shader, sign->words | Sign | (m_IsPlain ? Plain : 0));
    }
    SolidState();
}

// Writes the depth of signs, so that farther things such as the sky are not drawn over them and don't blur them.
void Stage::DrawDepthOfSigns() const
{
    static const Ref<Shader> shader = Shader::Load("shadow"); // it writes no colours
    SolidState();
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    for (const Piece& piece : m_Pieces)
        if (piece.isSeen && piece.IsSign() && !piece.IsClear())
            DrawDepth(piece, *shader, glm::translate(m_View.worldToClip, Vector3(piece.Read("_Aside").As<Vector4>())));
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
}

void Stage::DrawFur() const
{
    for (const Piece& piece : m_Pieces)
        if (piece.isSeen && !piece.IsClear() && piece.material->Get<float>("_FurLength") > 0)
            DrawPiece(piece, *piece.material->shader, piece.words | Fur | (m_IsPlain ? Plain : 0));
}

void Stage::DrawSky() const
{
    static const Ref<Shader> sky = Shader::Load("sky");
    const Shader::Program& program = Variant(*sky, m_IsPlain ? Plain : 0).Compiled();
    program.Use();
    const Matrix4 toWorld = glm::inverse(m_View.worldToClip);
    glUniformMatrix4fv(program.Location("toWorld"), 1, GL_FALSE, &toWorld[0][0]);
    glDisable(GL_CULL_FACE);
    glDepthMask(GL_FALSE);
    gl::DrawWhole();
}

// Draws the objects that the projection falls on once more, slightly nearer to the camera.
void Stage::DrawProjected(const Projector& projector) const
{
    const Ref<Material> material = projector.MaterialToDraw(0);
    if (!material || !material->shader)
        return;
    const Matrix4 toPicture = projector.ToPicture();
    const Bounds reach = projector.WorldBounds();
    SolidState();
    glDepthMask(GL_FALSE);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(-1, -4);
    for (const Piece& piece : m_Pieces) {
        if (!piece.isSeen || piece.IsClear() || !projector.onto.Has(piece.layer) || !reach.Intersects(piece.bounds))
            continue;
        const Shader::Program& program = Variant(*material->shader, (piece.words & Skin) | (m_IsPlain ? Plain : 0)).Compiled();
        program.Use();
        program.Apply(*material, nullptr, true);
        glUniformMatrix4fv(program.Location("toPicture"), 1, GL_FALSE, &toPicture[0][0]);
        Place(piece, program);
        glFrontFace(piece.isMirrored ? GL_CCW : GL_CW);
        glDrawElements(GL_TRIANGLES, piece.count, GL_UNSIGNED_INT, FirstIndex(piece));
    }
    glDisable(GL_POLYGON_OFFSET_FILL);
}

// Draws transparent objects from far to near. The depth of each is written first, so that it hides its own inside.
void Stage::DrawClear() const
{
    struct Thing {
        float distance;
        const Piece* piece;
        Renderer* renderer;
    };
    std::vector<Thing> things;
    for (const Piece& piece : m_Pieces)
        if (piece.isSeen && piece.IsClear() && piece.alpha > 0 && !piece.IsSign())
            things.push_back({piece.distance, &piece, nullptr});
    for (Renderer* renderer : m_SelfDrawn)
        things.push_back({glm::dot(renderer->WorldBounds().center - m_View.eye, m_View.forward), nullptr, renderer});
    std::stable_sort(things.begin(), things.end(), [](const Thing& a, const Thing& b) { return a.distance > b.distance; });
    for (const Projector* projector : m_Projectors)
        DrawProjected(*projector);
    for (const Thing& thing : things) {
        SolidState();
        if (thing.piece) {
            const unsigned words = thing.piece->words | (m_IsPlain ? Plain : 0);
            glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
            DrawPiece(*thing.piece, *thing.piece->material->shader, words);
            glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
            glEnable(GL_BLEND);
            glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
            DrawPiece(*thing.piece, *thing.piece->material->shader, words);
        } else {
            glDepthMask(GL_FALSE);
            Guard(thing.renderer, "DrawTransparent", [&] { thing.renderer->DrawTransparent(m_View); });
        }
    }
    gl::DrawDebugLines(m_View);
    glDepthMask(GL_TRUE);
}

void Stage::Prepare()
{
    Collect();
    // Near objects are drawn first, because whatever they hide then costs nothing.
    std::stable_sort(m_Pieces.begin(), m_Pieces.end(), [](const Piece& a, const Piece& b) { return a.distance < b.distance; });
    SetLight();
    if (!m_IsPlain)
        OrderPrograms();
    if (!m_Bones.empty())
        SendBuffer(boneBuffer, m_Bones.data(), m_Bones.size() * sizeof m_Bones[0]);
    Shadow::Draw(*this);
    SendBlock();
}

void Stage::DrawPlain(gl::Target onto, bool keepsClear)
{
    onto.hasDepth = true;
    gl::SetTarget(onto);
    SolidState();
    glClearColor(0, 0, 0, keepsClear ? 0 : 1);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    DrawSolid();
    DrawDepthOfSigns();
    if (!keepsClear)
        DrawSky();
    DrawClear();
}
}
