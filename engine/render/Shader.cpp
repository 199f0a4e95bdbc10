#include "Shader.h"
#include "Compute.h"
#include "engine/data/AssetFolder.h"
#include "engine/data/Files.h"
#include "Gl.h"
#include <sstream>

namespace engine {
static std::optional<std::string> ReadShaderText(std::string_view name) { return Files::Read("shaders/" + std::string(name) + ".glsl"); }

static std::map<std::string, Ref<Shader>, std::less<>> loaded;

Ref<Shader> Shader::Load(std::string_view name)
{
    const auto found = loaded.find(name);
    if (found != loaded.end() && found->second)
        return found->second;
    std::optional<std::string> text = ReadShaderText(name);
    if (!text)
        return {};
    Ref<Shader> shader = New<Shader>(std::string(name), std::move(*text));
    shader->isFromFile = true;
    return loaded[std::string(name)] = shader;
}

// Replaces each `#include "name"` by that file's text, but includes each file only once.
static std::string WithIncludes(std::string_view source, std::set<std::string, std::less<>>& done)
{
    std::string result;
    while (!source.empty()) {
        const size_t end = std::min(source.find('\n'), source.size() - 1) + 1;
        const std::string_view line = source.substr(0, end);
        source.remove_prefix(end);
        constexpr std::string_view include = "#include \"";
        if (!line.starts_with(include)) {
            result += line;
            continue;
        }
        const std::string name(line.substr(include.size(), line.find('"', include.size()) - include.size()));
        if (!done.insert(name).second)
            continue;
        const std::optional<std::string> text = ReadShaderText(name);
        if (!text)
            throw Error("cannot include shader file 'shaders/" + name + ".glsl'");
        result += WithIncludes(*text, done);
        result += '\n';
    }
    return result;
}

// Finds `uniform vec4 _Tint; //= 1 1 1 1` in the source itself, because the driver drops uniforms that a variant does not use.
static std::vector<Shader::Property> FindProperties(const std::string& source)
{
    std::vector<Shader::Property> properties;
    std::istringstream lines(source);
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        std::string word;
        Shader::Property property;
        if (!(words >> word) || word != "uniform")
            continue;
        while (words >> property.type && (property.type == "highp" || property.type == "mediump" || property.type == "lowp"))
            ;
        words >> property.name;
        property.name.resize(std::min(property.name.size(), property.name.find_first_of(";[")));
        const size_t start = line.find("//=");
        if (start != line.npos) {
            std::istringstream numbers(line.substr(start + 3));
            for (float number; numbers >> number;)
                property.start.push_back(number);
        }
        if (property.name.starts_with("_"))
            properties.push_back(std::move(property));
    }
    return properties;
}

Shader::Shader(std::string shaderName, std::string source)
{
    name = std::move(shaderName);
    Take(source);
}

void Shader::Take(const std::string& text)
{
    std::set<std::string, std::less<>> done;
    m_Source = WithIncludes(text, done);
    m_Properties = FindProperties(m_Source);
    m_Program.reset();
    for (const auto& [defines, variant] : m_Variants)
        if (variant)
            variant->Take(text);
}

std::vector<std::string> Shader::ReloadAll()
{
    std::vector<std::string> names;
    for (const auto& [name, shader] : loaded)
        if (const std::optional<std::string> text = shader ? ReadShaderText(name) : std::nullopt) {
            shader->Take(*text);
            names.push_back(name);
        }
    return names;
}

Shader::~Shader() = default;

Ref<Shader> Shader::With(std::string_view defines)
{
    if (defines.empty())
        return this;
    if (m_Base)
        return m_Base->With(m_Defines + " " + std::string(defines));
    Ref<Shader>& variant = m_Variants[std::string(defines)];
    if (!variant) {
        variant = New<Shader>(name, m_Source);
        variant->m_Defines = defines;
        variant->m_Base = this;
        variant->isFromFile = isFromFile;
    }
    return variant;
}

const Shader::Property* Shader::FindProperty(std::string_view wanted) const
{
    for (const Property& property : m_Properties)
        if (property.name == wanted)
            return &property;
    return nullptr;
}

static unsigned Compile(const std::string& source, const std::string& defines, unsigned kind, std::string_view part)
{
    std::string head = "#version 430 core\n", body = source;
    const bool isForPhones = source.starts_with("#version");
    if (isForPhones) {
        const size_t end = source.find('\n') + 1;
        head = source.substr(0, end) + "precision highp float;\nprecision highp int;\nprecision highp sampler2D;\n";
        body = source.substr(end);
    }
    head += "#define " + std::string(part) + "\n";
    std::istringstream list(defines);
    for (std::string word; list >> word;) {
        const size_t equals = word.find('=');
        head += "#define " + word.substr(0, equals) + (equals == word.npos ? "" : " " + word.substr(equals + 1)) + "\n";
    }
    head += isForPhones ? "#line 2\n" : "#line 1\n";

    const unsigned id = glCreateShader(kind);
    const char* texts[] = {head.c_str(), body.c_str()};
    glShaderSource(id, 2, texts, nullptr);
    glCompileShader(id);
    return id;
}

void Shader::StartCompiling()
{
    if (m_Program)
        return;
    gl::EnsureContext();
    ++compileCount;
    m_Program = std::make_unique<Program>();
    Program& program = *m_Program;
    if (m_Source.find("local_size_x") != m_Source.npos)
        program.parts = {Compile(m_Source, m_Defines, GL_COMPUTE_SHADER, "COMPUTE")};
    else
        program.parts = {Compile(m_Source, m_Defines, GL_VERTEX_SHADER, "VERTEX"),
                         Compile(m_Source, m_Defines, GL_FRAGMENT_SHADER, "FRAGMENT")};
    program.id = glCreateProgram();
    for (unsigned part : program.parts)
        glAttachShader(program.id, part);
    glLinkProgram(program.id);
}

Shader::Program& Shader::Compiled()
{
    StartCompiling();
    Program& program = *m_Program;
    if (program.parts.empty())
        return program;
    int isGood = 0;
    glGetProgramiv(program.id, GL_LINK_STATUS, &isGood);
    char text[2000] = "";
    std::string mistakes;
    for (unsigned part : std::exchange(program.parts, {})) {
        if (!isGood) {
            glGetShaderInfoLog(part, sizeof text, nullptr, text);
            mistakes += text;
        }
        glDetachShader(program.id, part); // or its source and compiled code would stay in memory
        glDeleteShader(part);
    }
    if (isGood) {
        program.FindNames();
        return program;
    }
    glGetProgramInfoLog(program.id, sizeof text, nullptr, text);
    Log::Write(LogKind::Error, "cannot compile shader '" + name + "' (" + m_Defines + "): " + mistakes + text, this);
    glDeleteProgram(std::exchange(program.id, 0));
    return program;
}

void Shader::Program::FindNames()
{
    int count = 0, units = 0;
    glUseProgram(id);
    glGetProgramiv(id, GL_ACTIVE_UNIFORMS, &count);
    for (int i = 0; i < count; ++i) {
        char text[100];
        int size = 0;
        Uniform uniform;
        glGetActiveUniform(id, i, sizeof text, nullptr, &size, &uniform.type, text);
        uniform.location = glGetUniformLocation(id, text);
        if (uniform.location < 0)
            continue; // it belongs to a uniform block
        uniform.name = text;
        uniform.name.resize(std::min(uniform.name.size(), uniform.name.find('[')));
        if (uniform.type == GL_SAMPLER_2D || uniform.type == GL_SAMPLER_2D_ARRAY || uniform.type == GL_SAMPLER_2D_SHADOW ||
            uniform.type == GL_SAMPLER_2D_MULTISAMPLE) {
            uniform.unit = units++;
            glUniform1i(uniform.location, uniform.unit);
        }
        uniforms.push_back(std::move(uniform));
    }
    const unsigned bones = glGetUniformBlockIndex(id, "Bones");
    if (bones != GL_INVALID_INDEX)
        glUniformBlockBinding(id, bones, 1); // "Scene" keeps 0, the default binding
    const int buffersCount = [&] {
        int number = 0;
        if (epoxy_gl_version() >= 43)
            glGetProgramInterfaceiv(id, GL_SHADER_STORAGE_BLOCK, GL_ACTIVE_RESOURCES, &number);
        return number;
    }();
    for (int i = 0; i < buffersCount; ++i) {
        char text[100];
        glGetProgramResourceName(id, GL_SHADER_STORAGE_BLOCK, i, sizeof text, nullptr, text);
        glShaderStorageBlockBinding(id, i, i);
        buffers.push_back({text, i});
    }
}

Shader::Program::~Program()
{
    if (id && Display::IsOpen())
        glDeleteProgram(id);
}

int Shader::Program::Location(std::string_view name) const
{
    for (const Uniform& uniform : uniforms)
        if (uniform.name == name)
            return uniform.location;
    return -1;
}

int Shader::Program::Unit(std::string_view name) const
{
    for (const Uniform& uniform : uniforms)
        if (uniform.name == name)
            return uniform.unit;
    return -1;
}

void Shader::Program::Use() const { glUseProgram(id); }

static void SetUniform(const Shader::Program::Uniform& uniform, Vector4 v)
{
    switch (uniform.type) {
    case GL_FLOAT:
        glUniform1f(uniform.location, v.x);
        break;
    case GL_FLOAT_VEC2:
        glUniform2f(uniform.location, v.x, v.y);
        break;
    case GL_FLOAT_VEC3:
        glUniform3f(uniform.location, v.x, v.y, v.z);
        break;
    case GL_FLOAT_VEC4:
        glUniform4f(uniform.location, v.x, v.y, v.z, v.w);
        break;
    case GL_INT:
    case GL_BOOL:
        glUniform1i(uniform.location, static_cast<int>(v.x));
        break;
    case GL_UNSIGNED_INT:
        glUniform1ui(uniform.location, static_cast<unsigned>(v.x));
        break;
    default:
        break;
    }
}

// `read` returns the value for a name.
template<class Read>
static void ApplyValues(const Shader::Program& program, bool linear, Read read)
{
    for (const Shader::Program::Uniform& uniform : program.uniforms) {
        if (!uniform.name.starts_with("_"))
            continue;
        const PropertyBlock::Value value = read(uniform.name);
        if (uniform.unit >= 0)
            gl::BindTexture(uniform.unit, value.As<Ref<Texture>>().Get());
        else if (value.kind == PropertyBlock::Value::Kind::Color && linear)
            SetUniform(uniform, Vector4(ToLinear(value.As<Color>()), value.numbers.w));
        else
            SetUniform(uniform, value.numbers);
    }
    for (const Shader::Program::Buffer& buffer : program.buffers) {
        const Ref<ComputeBuffer> bound = read(buffer.name).template As<Ref<ComputeBuffer>>();
        glBindBufferBase(GL_SHADER_STORAGE_BUFFER, buffer.binding, bound ? bound->Handle() : 0);
    }
}

void Shader::Program::Apply(const Material& material, const PropertyBlock* block, bool linear) const
{
    ApplyValues(*this, linear, [&](const std::string& name) {
        const PropertyBlock::Value* over = block ? block->Find(name) : nullptr;
        return over ? *over : material.Read(name);
    });
}

void Shader::Program::Apply(const PropertyBlock& values) const
{
    ApplyValues(*this, false, [&](const std::string& name) {
        const PropertyBlock::Value* value = values.Find(name);
        return value ? *value : PropertyBlock::Value();
    });
}

static const AssetFolder<Shader> shaders("shaders", [](std::string_view name) -> Shader* { return Shader::Load(name).Get(); });
}
