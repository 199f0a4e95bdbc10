#include "SceneRenderer.h"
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
constexpr std::pair<unsigned, const char*> featureNames[] = {
    {SceneRenderer::Skin, "SKIN"},       {SceneRenderer::Plain, "PLAIN"},
    {SceneRenderer::Fur, "FUR"},         {SceneRenderer::Textured, "TEXTURE"},
    {SceneRenderer::Painted, "PAINT"},   {SceneRenderer::Lamps, "LAMPS"},
    {SceneRenderer::Glossy, "GLOSSY"},   {SceneRenderer::Transparent, "TRANSPARENT"},
    {SceneRenderer::Strands, "STRANDS"}, {SceneRenderer::Canopy, "CANOPY"},
    {SceneRenderer::Sign, "SIGN"},
};

// The shader variant for these features. Finding an existing one builds no strings.
Shader& Variant(Shader& shader, unsigned features)
{
    static std::unordered_map<uint64_t, Ref<Shader>> variants;
    Ref<Shader>& variant = variants[shader.id << 12 ^ features];
    if (!variant) {
        std::string text;
        for (const auto& [feature, name] : featureNames)
            if (features & feature)
                text += (text.empty() ? "" : " ") + std::string(name);
        variant = shader.With(text);
    }
    return *variant;
}

unsigned sceneBuffer, boneBuffer;

void SendBuffer(unsigned& buffer, const void* data, size_t size)
{
    if (!buffer)
        glGenBuffers(1, &buffer);
    glBindBuffer(GL_UNIFORM_BUFFER, buffer);
    glBufferData(GL_UNIFORM_BUFFER, size, data, GL_STREAM_DRAW);
}
}

SceneRenderer::SceneRenderer(const View& view, const Theme& theme, std::span<Renderer* const> renderers)
    : m_View(view),
      m_Theme(theme),
      m_IsPlain(Display::quality == Display::Quality::Plain),
      m_Renderers(renderers)
{
}

PropertyBlock::Value DrawItem::Read(std::string_view name) const
{
    const PropertyBlock::Value* over = block ? block->Find(name) : nullptr;
    return over ? *over : material->Read(name);
}

int SceneRenderer::AddBones(const SkinnedMeshRenderer& renderer)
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

void SceneRenderer::Collect(MeshRenderer& renderer, bool isVisible)
{
    Mesh* mesh = renderer.mesh.Get();
    if (!mesh)
        return;
    const GpuMesh& gpuMesh = GpuMeshes::Get(*mesh);
    if (!gpuMesh.count)
        return;
    DrawItem item;
    item.mesh = &gpuMesh;
    item.isVisible = isVisible;
    item.layer = renderer.object->layer;
    item.castsShadow = renderer.castsShadow;
    item.showsThrough = renderer.showsThrough;
    item.isCharacter = m_HasSigns && isVisible && renderer.object->InParents<Bones>();
    item.block = renderer.propertyBlock.IsEmpty() ? nullptr : &renderer.propertyBlock;
    item.bounds = renderer.WorldBounds();
    item.distance = glm::dot(item.bounds.center - m_View.eye, m_View.forward);
    item.toWorld = renderer.transform().ToWorld();
    item.isMirrored = glm::determinant(glm::mat3(item.toWorld)) < 0;
    // Plain quality omits the shadows of faces and fingers: they lie within their character's, and triangles are expensive without a GPU.
    const Vector3 half = item.bounds.extents;
    if (m_IsPlain && std::max({half.x, half.y, half.z}) < .25f && renderer.object->InParents<Bones>())
        item.castsShadow = false;
    if (gpuMesh.isSkin)
        if (auto skinned = dynamic_cast<SkinnedMeshRenderer*>(&renderer)) {
            item.skin = AddBones(*skinned);
            item.features = item.skin < 0 ? 0 : Skin;
        }

    if (const auto* strands = item.block ? item.block->Find("VertexData") : nullptr; strands && strands->object)
        item.features |= Strands;

    const size_t parts = std::max<size_t>(mesh->parts.size(), 1);
    for (size_t i = 0; i < parts; ++i) {
        item.first = mesh->parts.empty() ? 0 : mesh->parts[i].first;
        item.count = mesh->parts.empty() ? gpuMesh.count : mesh->parts[i].count;
        item.furry = std::min(item.count, gpuMesh.furry.at(i));
        const Ref<Material> material = renderer.MaterialToDraw(i);
        item.material = material.Get();
        if (!item.material || !material->shader || !item.count)
            continue;
        const unsigned before = item.features;
        item.alpha = item.Read("_Color").As<Color>().a;
        if (item.Read("_AlwaysTransparent").As<float>() > 0)
            item.alpha = std::min(item.alpha, .99f);
        if (item.alpha < .999f)
            item.features |= Transparent;
        if (item.Read("_MainTex").As<Ref<engine::Texture>>())
            item.features |= Textured;
        if (item.Read("_Gloss").As<float>() > (m_IsPlain ? .2f : .03f))
            item.features |= Glossy;
        if (item.Read("_PaintMap").As<Ref<engine::Texture>>())
            item.features |= Painted | Glossy;
        m_Items.push_back(item);
        item.features = before;
    }
}

void SceneRenderer::Collect()
{
    m_HasSigns = std::ranges::any_of(m_Renderers, [](const Renderer* renderer) { return renderer->showsThrough > 0; });
    for (Renderer* renderer : m_Renderers) {
        if (!m_View.layers.Has(renderer->object->layer))
            continue;
        Bounds bounds = renderer->WorldBounds();
        bounds.center += Vector3(renderer->propertyBlock.Get<Vector4>("_DrawOffset"));
        const bool isVisible = m_View.Sees(bounds);
        if (auto mesh = dynamic_cast<MeshRenderer*>(renderer))
            Collect(*mesh, isVisible);
        else if (const auto* projector = dynamic_cast<const Projector*>(renderer); projector && isVisible)
            m_Projectors.push_back(projector);
        else if (isVisible && renderer->HasTransparent())
            m_SelfDrawn.push_back(renderer);
    }
}

void SceneRenderer::SetLight()
{
    const Theme& theme = m_Theme;
    m_Block.worldToClip = m_View.worldToClip;
    m_Block.eye = Vector4(m_View.eye, Time::sinceSceneStart);
    m_Block.toSun = Vector4(Normalize(theme.sunFrom), 0);
    m_Block.sun = Vector4(theme.sun, 0);
    m_Block.sky = Vector4(theme.sky, theme.rimLight);
    m_Block.ground = Vector4(theme.groundLight, 0);
    m_Block.haze = Vector4(ToLinear(theme.haze), theme.hazeMost);
    const float far = Surroundings::DistanceScale(m_View, theme);
    m_Block.hazeFrom = Vector4(theme.hazeFrom * far, theme.hazePerMetre / far, 0, 0);
    if (m_IsAlone)
        return;
    unsigned features = 0;
    if (const Surroundings* here = Surroundings::Active(); here && here->canopy && !m_IsPlain) {
        features |= Canopy;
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
        features |= Lamps;
    for (DrawItem& item : m_Items)
        item.features |= features;
}

void SceneRenderer::SendBlock() const
{
    SendBuffer(sceneBuffer, &m_Block, sizeof m_Block);
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, sceneBuffer);
}

static void StartCompiling(const char* shader, std::initializer_list<const char*> variants)
{
    for (const char* defines : variants)
        Shader::Load(shader)->With(defines)->StartCompiling();
}

// Starts compiling all shaders that the image needs. GPU drivers take many frames for each, but compile several at once.
void SceneRenderer::CompileShaders() const
{
    static const Ref<Shader> shadow = Shader::Load("shadow");
    for (const DrawItem& item : m_Items) {
        Shader& shader = *item.material->shader;
        Variant(*shadow, item.features & (Skin | Strands)).StartCompiling();
        Variant(shader, item.features | (item.IsSign() ? Sign : 0)).StartCompiling();
        if (item.material->Get<float>("_FurLength") > 0)
            Variant(shader, item.features | Fur).StartCompiling();
    }
    static bool isFirst = true;
    if (!std::exchange(isFirst, false))
        return;
    StartCompiling("shadow", {"SOFT FIRST", "SOFT"});
    StartCompiling("postprocess", {"OCCLUSION", "OCCLUSION_BLUR", "OCCLUSION_APPLY", "GLOW_HALVE", "GLOW_DOUBLE", "TONE_MAPPING",
                                   "FOCUS_HALVE", "FOCUS_BLUR", "FOCUS_MIX"});
    StartCompiling("sky", {""});
    StartCompiling("ui", {"BOX", "BOX SHADOW", "BOX BELOW", "LETTER", "PICTURE"});
}

// Starts compiling the shaders of hidden objects too. Otherwise the game would stall when the level shows them later.
void SceneRenderer::CompileHiddenShaders(const View& view)
{
    std::vector<Renderer*> renderers;
    for (const Ref<Renderer>& renderer : FindAll<Renderer>(true))
        renderers.push_back(renderer.Get());
    SceneRenderer scene(view, Surroundings::Current(), renderers);
    scene.Collect();
    scene.SetLight();
    scene.CompileShaders();

    // Other surroundings and lamps may become active later, for instance at night.
    const auto isLamp = [](const Ref<Light>& light) { return light->kind == Light::Kind::Lamp; };
    const unsigned lamps = std::ranges::any_of(FindAll<Light>(true), isLamp) ? Lamps : 0;
    for (const Ref<Surroundings>& light : FindAll<Surroundings>(true)) {
        for (DrawItem& item : scene.m_Items)
            item.features = (item.features & ~Canopy) | (light->canopy ? Canopy : 0) | lamps;
        scene.CompileShaders();
    }

    gl::CompileEffectShaders();
    StartCompiling("ui", {"BOX LINEAR", "LETTER LINEAR"}); // text in the level
}

// Binds the vertices of swinging hair and leaves as vertex attributes, because older GPUs cannot read buffers in vertex shaders.
// Disables these attributes for other objects, which may have the same mesh, but do not swing.
static void BindStrands(const DrawItem& item)
{
    for (const auto& [index, name] : {std::pair(7, "VertexData"), std::pair(8, "VertexNormals")})
        if (item.features & SceneRenderer::Strands) {
            glBindBuffer(GL_ARRAY_BUFFER, item.block->Get<Ref<ComputeBuffer>>(name)->Handle());
            glEnableVertexAttribArray(index);
            glVertexAttribPointer(index, 4, GL_FLOAT, GL_FALSE, 0, nullptr);
        } else
            glDisableVertexAttribArray(index);
}

void SceneRenderer::BindGeometry(const DrawItem& item, const Shader::Program& program) const
{
    if (item.skin >= 0)
        glBindBufferRange(GL_UNIFORM_BUFFER, 1, boneBuffer, item.skin * sizeof m_Bones[0], sizeof m_Bones[0]);
    else
        glUniformMatrix4fv(program.Location("toWorld"), 1, GL_FALSE, &item.toWorld[0][0]);
    glBindVertexArray(item.mesh->array);
    BindStrands(item);
}

static const void* FirstIndex(const DrawItem& item) { return reinterpret_cast<const void*>(item.first * sizeof(uint32_t)); }

float SceneRenderer::PixelsPerMetre(const DrawItem& item) const
{
    return Display::size.y / (2 * std::max(item.distance, m_View.nearClip) * m_View.tangent);
}

// The smaller the object is on the screen, the fewer fur layers can be told apart.
int SceneRenderer::FurLayers(const DrawItem& item) const
{
    constexpr float pixelsPerLayer = 24, least = 4;
    const float most = RenderQuality::furLayers, height = 2 * item.bounds.extents.y * PixelsPerMetre(item);
    return std::lround(std::clamp(height / pixelsPerLayer, std::min(least, most), most));
}

void SceneRenderer::DrawOne(const DrawItem& item, Shader& shader, unsigned features) const
{
    const Shader::Program& program = Variant(shader, features).Compiled();
    if (!program.id)
        return;
    program.Use();
    program.Apply(*item.material, item.block, true);
    BindGeometry(item, program);
    if (const int shadow = program.Unit("shadow"); shadow >= 0)
        Shadow::Bind(shadow);
    if (const int canopy = program.Unit("canopy"); canopy >= 0)
        gl::BindTexture(canopy, m_Canopy.Get());
    glFrontFace(item.isMirrored ? GL_CCW : GL_CW);
    if (features & Sign)
        glUniform1f(program.Location("through"), item.showsThrough);
    if (features & Fur) {
        const int layers = FurLayers(item);
        glUniform1f(program.Location("furLayers"), layers);
        glUniform1f(program.Location("pixelsPerMetre"), PixelsPerMetre(item));
        glDrawElementsInstanced(GL_TRIANGLES, item.furry, GL_UNSIGNED_INT, FirstIndex(item), layers);
    } else
        glDrawElements(GL_TRIANGLES, item.count, GL_UNSIGNED_INT, FirstIndex(item));
}

void SceneRenderer::DrawDepth(const DrawItem& item, Shader& shader, const Matrix4& toPicture) const
{
    const Shader::Program& program = Variant(shader, item.features & (Skin | Strands)).Compiled();
    program.Use();
    glUniformMatrix4fv(program.Location("toPicture"), 1, GL_FALSE, &toPicture[0][0]);
    BindGeometry(item, program);
    glFrontFace(item.isMirrored ? GL_CCW : GL_CW);
    glDrawElements(GL_TRIANGLES, item.count, GL_UNSIGNED_INT, FirstIndex(item));
}

void SceneRenderer::SolidState()
{
    glDisable(GL_BLEND);
    glDisable(GL_SCISSOR_TEST);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glDepthMask(GL_TRUE);
    glEnable(GL_CULL_FACE);
    glCullFace(GL_BACK);
}

void SceneRenderer::DrawSolid() const
{
    SolidState();
    DrawSolid(false);
    if (!m_HasSigns)
        return;
    DrawSigns();
    DrawSolid(true);
}

void SceneRenderer::DrawSolid(bool characters) const
{
    for (const DrawItem& item : m_Items)
        if (item.isVisible && !item.IsTransparent() && !item.IsSign() && item.isCharacter == characters)
            DrawOne(item, *item.material->shader, item.features | (m_IsPlain ? Plain : 0));
}

// Draws signs over each other, as if painted onto the objects below, so that they never hide characters that are drawn later. Signs with
// a larger `showsThrough` are drawn later. A model's parts are drawn in reverse order, so that an arrow covers its own rim.
void SceneRenderer::DrawSigns() const
{
    std::vector<const DrawItem*> signs;
    for (const DrawItem& item : m_Items)
        if (item.isVisible && item.IsSign() && item.alpha > 0)
            signs.push_back(&item);
    std::ranges::sort(signs, std::less(), [](const DrawItem* sign) {
        return std::tuple(sign->showsThrough, -sign->distance, -static_cast<int64_t>(sign->first));
    });
    glDepthMask(GL_FALSE);
    glBlendFuncSeparate(GL_ONE, GL_ONE_MINUS_SRC_ALPHA, GL_ZERO, GL_ONE);
    for (const DrawItem* sign : signs) {
        (sign->IsTransparent() ? glEnable : glDisable)(GL_BLEND);
        DrawOne(*sign, *sign->material->shader, sign->features | Sign | (m_IsPlain ? Plain : 0));
    }
    SolidState();
}

// Writes the depth of signs, so that farther things such as the sky are not drawn over them and don't blur them.
void SceneRenderer::DrawDepthOfSigns() const
{
    static const Ref<Shader> shader = Shader::Load("shadow"); // it writes no colours
    SolidState();
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    for (const DrawItem& item : m_Items)
        if (item.isVisible && item.IsSign() && !item.IsTransparent())
            DrawDepth(item, *shader, glm::translate(m_View.worldToClip, Vector3(item.Read("_DrawOffset").As<Vector4>())));
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
}

void SceneRenderer::DrawFur() const
{
    for (const DrawItem& item : m_Items)
        if (item.isVisible && !item.IsTransparent() && item.material->Get<float>("_FurLength") > 0)
            DrawOne(item, *item.material->shader, item.features | Fur | (m_IsPlain ? Plain : 0));
}

void SceneRenderer::DrawSky() const
{
    static const Ref<Shader> sky = Shader::Load("sky");
    const Shader::Program& program = Variant(*sky, m_IsPlain ? Plain : 0).Compiled();
    program.Use();
    const Matrix4 toWorld = glm::inverse(m_View.worldToClip);
    glUniformMatrix4fv(program.Location("toWorld"), 1, GL_FALSE, &toWorld[0][0]);
    glDisable(GL_CULL_FACE);
    glDepthMask(GL_FALSE);
    gl::DrawFullScreen();
}

// Draws the objects that the projection falls on once more, slightly nearer to the camera.
void SceneRenderer::DrawProjected(const Projector& projector) const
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
    for (const DrawItem& item : m_Items) {
        if (!item.isVisible || item.IsTransparent() || !projector.onto.Has(item.layer) || !reach.Intersects(item.bounds))
            continue;
        const Shader::Program& program = Variant(*material->shader, (item.features & Skin) | (m_IsPlain ? Plain : 0)).Compiled();
        program.Use();
        program.Apply(*material, nullptr, true);
        glUniformMatrix4fv(program.Location("toPicture"), 1, GL_FALSE, &toPicture[0][0]);
        BindGeometry(item, program);
        glFrontFace(item.isMirrored ? GL_CCW : GL_CW);
        glDrawElements(GL_TRIANGLES, item.count, GL_UNSIGNED_INT, FirstIndex(item));
    }
    glDisable(GL_POLYGON_OFFSET_FILL);
}

// Draws transparent objects from far to near. The depth of each is written first, so that it hides its own inside.
void SceneRenderer::DrawTransparentItems() const
{
    struct Thing {
        float distance;
        const DrawItem* item;
        Renderer* renderer;
    };
    std::vector<Thing> things;
    for (const DrawItem& item : m_Items)
        if (item.isVisible && item.IsTransparent() && item.alpha > 0 && !item.IsSign())
            things.push_back({item.distance, &item, nullptr});
    for (Renderer* renderer : m_SelfDrawn)
        things.push_back({glm::dot(renderer->WorldBounds().center - m_View.eye, m_View.forward), nullptr, renderer});
    std::stable_sort(things.begin(), things.end(), [](const Thing& a, const Thing& b) { return a.distance > b.distance; });
    for (const Projector* projector : m_Projectors)
        DrawProjected(*projector);
    for (const Thing& thing : things) {
        SolidState();
        if (thing.item) {
            const unsigned features = thing.item->features | (m_IsPlain ? Plain : 0);
            glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
            DrawOne(*thing.item, *thing.item->material->shader, features);
            glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
            glEnable(GL_BLEND);
            glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
            DrawOne(*thing.item, *thing.item->material->shader, features);
        } else {
            glDepthMask(GL_FALSE);
            Guard(thing.renderer, "DrawTransparent", [&] { thing.renderer->DrawTransparent(m_View); });
        }
    }
    gl::DrawDebugLines(m_View);
    glDepthMask(GL_TRUE);
}

void SceneRenderer::Prepare()
{
    Collect();
    // Near objects are drawn first, because whatever they hide then costs nothing.
    std::stable_sort(m_Items.begin(), m_Items.end(), [](const DrawItem& a, const DrawItem& b) { return a.distance < b.distance; });
    SetLight();
    if (!m_IsPlain)
        CompileShaders();
    if (!m_Bones.empty())
        SendBuffer(boneBuffer, m_Bones.data(), m_Bones.size() * sizeof m_Bones[0]);
    Shadow::Draw(*this);
    SendBlock();
}

void SceneRenderer::DrawPlain(gl::Target onto, bool transparentBackground)
{
    onto.hasDepth = true;
    gl::SetTarget(onto);
    SolidState();
    glClearColor(0, 0, 0, transparentBackground ? 0 : 1);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    DrawSolid();
    DrawDepthOfSigns();
    if (!transparentBackground)
        DrawSky();
    DrawTransparentItems();
}
}
