#pragma once
#include "engine/data/Asset.h"

namespace engine {
// A shader file in content/shaders, compiled twice: with VERTEX and with FRAGMENT defined (compute shaders once, with COMPUTE).
// `#include "quad"` inserts another file of that folder. Shaders that begin with `#version 300 es` also run on phones.
// A comment after a uniform sets its default: `uniform vec4 _Tint; //= 1 1 1 1`. With `#pragma erase`, the alpha erases what is there.
class Shader : public Asset {
public:
    static Ref<Shader> Load(std::string_view name); // null if there is no such file
    // Reloads all shaders in use from their files and returns their names. References to them stay valid.
    static std::vector<std::string> ReloadAll();

    Shader(std::string name, std::string source);
    ~Shader() override;

    // The variant with these names defined, such as "BOX SHADOW". It is created once. Small variants are much faster than one shader
    // with every feature, because without a GPU both branches of every `if` are executed.
    Ref<Shader> With(std::string_view defines);

    struct Property {
        std::string name, type; // "_Color", "vec4"
        std::vector<float> start;
    };
    const Property* FindProperty(std::string_view name) const;
    bool Erases() const { return m_Source.find("#pragma erase") != m_Source.npos; }

    struct Program; // the compiled shader
    // Starts compiling. GPU drivers compile several shaders in parallel if StartCompiling is called for all before the first is used.
    void StartCompiling();
    Program& Compiled();                // waits until it is compiled. A shader with errors logs them once and draws nothing
    static inline int compileCount = 0; // how many shaders were compiled since the program started

private:
    void Take(const std::string& text);

    std::string m_Source, m_Defines;
    Shader* m_Base = nullptr; // the shader that a variant belongs to
    std::vector<Property> m_Properties;
    std::map<std::string, Ref<Shader>, std::less<>> m_Variants;
    std::unique_ptr<Program> m_Program;
};
}
