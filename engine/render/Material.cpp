#include "Material.h"
#include "engine/data/Resources.h"

namespace engine {
const PropertyBlock::Value* PropertyBlock::Find(std::string_view name) const
{
    const auto found = m_Values.find(name);
    return found == m_Values.end() ? nullptr : &found->second;
}

void PropertyBlock::Put(std::string_view name, Value value)
{
    const auto found = m_Values.find(name);
    if (found == m_Values.end())
        m_Values.emplace(name, std::move(value));
    else
        found->second = std::move(value);
}

bool Material::Has(std::string_view name) const { return shader && shader->FindProperty(name); }

// Colours may be set as vectors and read as colours. The type that the shader declares decides.
void Material::Put(std::string_view name, PropertyBlock::Value value)
{
    if (name == "_Color")
        color = value.As<Color>();
    else if (name == "_MainTex")
        mainTexture = value.As<Ref<Texture>>();
    else if (name == "_MainTex_ST") {
        mainTextureScale = {value.numbers.x, value.numbers.y};
        mainTextureOffset = {value.numbers.z, value.numbers.w};
    } else
        m_Values.Put(name, std::move(value));
}

PropertyBlock::Value Material::Read(std::string_view name) const
{
    if (name == "_Color")
        return color;
    if (name == "_MainTex")
        return mainTexture;
    if (name == "_MainTex_ST")
        return Vector4(mainTextureScale, mainTextureOffset);
    if (const PropertyBlock::Value* value = m_Values.Find(name))
        return *value;
    PropertyBlock::Value start;
    if (const Shader::Property* property = shader ? shader->FindProperty(name) : nullptr)
        for (size_t i = 0; i < std::min<size_t>(property->start.size(), 4); ++i)
            start.numbers[i] = property->start[i];
    return start;
}

Ref<Material> Material::MakeCopy() const
{
    Ref<Material> copy = New<Material>(shader);
    copy->name = name;
    copy->color = color;
    copy->mainTexture = mainTexture;
    copy->mainTextureOffset = mainTextureOffset;
    copy->mainTextureScale = mainTextureScale;
    copy->m_Values = m_Values;
    copy->m_IsCopy = true;
    return copy;
}

Ref<Material> Material::Named(std::string_view name)
{
    if (Ref<Material> material = Resources::Load<Material>(name))
        return material;
    static std::map<std::string, Ref<Material>, std::less<>> missing;
    Ref<Material>& material = missing[std::string(name)];
    if (!material) {
        Log::Write(LogKind::Error, "there is no material '" + std::string(name) + "'");
        material = New<Material>(Shader::Load("model"));
        material->name = name;
        material->color = {1, 0, 1, 1};
    }
    return material;
}
}
