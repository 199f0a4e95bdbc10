#pragma once
#include "Material.h"
#include "Texture.h"

namespace engine {
// Numbers on the graphics card, for shaders that read or write them under the names that code binds.
// Elements of 12 bytes are lists of floats in the shader: as vec3 they would be read as 16.
class ComputeBuffer : public Object {
public:
    const int count, bytesEach;

    ComputeBuffer(int count, int bytesEach);
    ~ComputeBuffer() override;

    template<class T>
    void Set(const T& list)
    {
        SetBytes(std::as_bytes(std::span(list)));
    }
    template<class T>
    void Get(T& list) const
    {
        GetBytes(std::as_writable_bytes(std::span(list)));
    } // waits for the card
    void Release(); // gives the memory back at once

    // Copies what the processor shall read. Then nobody waits for the card, if Get follows some frames later.
    void Take(const RenderTexture& picture); // its pixels, four bytes each, from the lower left
    void Take(const ComputeBuffer& other);

    unsigned Handle() const { return m_Handle; } // the driver's number; 0 when released

private:
    void SetBytes(std::span<const std::byte> data);
    void GetBytes(std::span<std::byte> data) const;
    void Receive(unsigned target, size_t bytes);

    unsigned m_Handle = 0;
};

// A program that works on buffers and textures, the television's alone. Its text stands in content/shaders.
class ComputeShader : public Asset {
public:
    explicit ComputeShader(Ref<Shader> shader);
    void Prepare() override { m_Shader->Order(); }

    template<class T>
    void Set(std::string_view name, const T& value)
    {
        m_Values.Set(name, value);
    }
    void SetMatrix(std::string_view name, std::span<const float, 16> columns);
    void Dispatch(int x, int y, int z); // groups

private:
    Ref<Shader> m_Shader;
    PropertyBlock m_Values;
    std::map<std::string, std::array<float, 16>, std::less<>> m_Matrices;
};
}
