#pragma once
#include "Material.h"
#include "Texture.h"

namespace engine {
// A GPU buffer that shaders read or write. Set it under the name that the buffer has in the shader.
// Declare elements of 12 bytes as float arrays in the shader: the elements of a vec3 array take 16 bytes.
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
    // Waits for the GPU.
    template<class T>
    void Get(T& list) const
    {
        GetBytes(std::as_writable_bytes(std::span(list)));
    }
    void Release(); // frees the memory immediately

    // Copies data that the CPU will read. A Get some frames later then does not have to wait for the GPU.
    void CopyFrom(const RenderTexture& picture); // its pixels, four bytes each, from the lower left
    void CopyFrom(const ComputeBuffer& other);

    unsigned Handle() const { return m_Handle; } // OpenGL name; 0 when released

private:
    void SetBytes(std::span<const std::byte> data);
    void GetBytes(std::span<std::byte> data) const;
    void AllocateForReading(unsigned target, size_t bytes);

    unsigned m_Handle = 0;
};

// A compute program that works on buffers and textures. Not available on phones. Its source is in content/shaders.
class ComputeShader : public Asset {
public:
    explicit ComputeShader(Ref<Shader> shader);
    void Prepare() override { m_Shader->StartCompiling(); }

    template<class T>
    void Set(std::string_view name, const T& value)
    {
        m_Values.Set(name, value);
    }
    void SetMatrix(std::string_view name, std::span<const float, 16> columns);
    void Dispatch(int x, int y, int z); // numbers of work groups

private:
    Ref<Shader> m_Shader;
    PropertyBlock m_Values;
    std::map<std::string, std::array<float, 16>, std::less<>> m_Matrices;
};
}
