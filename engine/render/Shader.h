#pragma once
#include "engine/data/Asset.h"

namespace engine {
// How something is drawn: a text in content/shaders that is compiled twice, with VERTEX and with FRAGMENT defined.
// `#include "quad"` puts in another text of that folder. What begins with `#version 300 es` runs on phones too.
// A uniform's starting value stands behind it: `uniform vec4 _Tint; //= 1 1 1 1`. With `#pragma erase` its alpha takes away what is there.
class Shader : public Asset {
public:
    static Ref<Shader> Load(std::string_view name); // none when there is no such text
    static std::vector<std::string> ReloadAll();    // all that are in use, from their files; who uses them keeps them. Their names

    Shader(std::string name, std::string source);
    ~Shader() override;

    // The same text with these words defined: "LETTER OUTLINE". Made once. Small variants draw much faster than one with all in it, as
    // without a graphics card both sides of every `if` are worked out.
    Ref<Shader> With(std::string_view words);

    struct Property {
        std::string name, type; // "_Color", "vec4"
        std::vector<float> start;
    };
    const Property* FindProperty(std::string_view name) const;
    bool Erases() const { return m_Source.find("#pragma erase") != m_Source.npos; }

    struct Program;                // what the driver makes of it
    void Order();                  // lets it begin. Cards' drivers make several at once, if all are ordered before the first is used
    Program& Compiled();           // waits for it. A shader with mistakes is logged once and draws nothing
    static inline int ordered = 0; // in this run

private:
    void Take(const std::string& text);

    std::string m_Source, m_Words;
    Shader* m_Base = nullptr; // of a variant
    std::vector<Property> m_Properties;
    std::map<std::string, Ref<Shader>, std::less<>> m_Variants;
    std::unique_ptr<Program> m_Program;
};
}
