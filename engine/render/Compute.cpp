#include "Compute.h"
#include "engine/data/AssetFolder.h"
#include "Gl.h"

namespace engine {
ComputeBuffer::ComputeBuffer(int count, int bytesEach) : count(count), bytesEach(bytesEach)
{
    if (count <= 0 || bytesEach <= 0)
        throw Error("a compute buffer needs at least one element of at least one byte");
    gl::EnsureContext();
    glGenBuffers(1, &m_Handle);
    glBindBuffer(GL_SHADER_STORAGE_BUFFER, m_Handle);
    const std::vector<std::byte> zeros(static_cast<size_t>(count) * bytesEach);
    glBufferData(GL_SHADER_STORAGE_BUFFER, zeros.size(), zeros.data(), GL_DYNAMIC_COPY);
}

ComputeBuffer::~ComputeBuffer() { Release(); }

void ComputeBuffer::Release()
{
    if (m_Handle && Display::IsOpen())
        glDeleteBuffers(1, &m_Handle);
    m_Handle = 0;
}

void ComputeBuffer::SetBytes(std::span<const std::byte> data)
{
    if (!m_Handle)
        throw Error("cannot write to a compute buffer that was released");
    glBindBuffer(GL_SHADER_STORAGE_BUFFER, m_Handle);
    glBufferSubData(GL_SHADER_STORAGE_BUFFER, 0, std::min(data.size(), static_cast<size_t>(count) * bytesEach), data.data());
}

void ComputeBuffer::GetBytes(std::span<std::byte> data) const
{
    if (!m_Handle)
        throw Error("cannot read from a compute buffer that was released");
    glBindBuffer(GL_SHADER_STORAGE_BUFFER, m_Handle);
    glGetBufferSubData(GL_SHADER_STORAGE_BUFFER, 0, std::min(data.size(), static_cast<size_t>(count) * bytesEach), data.data());
}

// Binds the buffer with new memory that the CPU can read directly.
// Reading from the GPU's own memory would have to wait for all work that is queued on the GPU.
void ComputeBuffer::AllocateForReading(unsigned target, size_t bytes)
{
    const size_t size = static_cast<size_t>(count) * bytesEach;
    if (!m_Handle || bytes > size)
        throw Error("cannot copy " + std::to_string(bytes) + " bytes to a compute buffer that is too small or was released");
    glBindBuffer(target, m_Handle);
    glBufferData(target, size, nullptr, GL_STREAM_READ);
}

void ComputeBuffer::CopyFrom(const RenderTexture& picture)
{
    const gl::TargetRestorer keep;
    glBindFramebuffer(GL_FRAMEBUFFER, picture.Target());
    AllocateForReading(GL_PIXEL_PACK_BUFFER, static_cast<size_t>(picture.width) * picture.height * 4);
    glReadPixels(0, 0, picture.width, picture.height, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    glBindBuffer(GL_PIXEL_PACK_BUFFER, 0);
}

void ComputeBuffer::CopyFrom(const ComputeBuffer& other)
{
    const size_t size = static_cast<size_t>(other.count) * other.bytesEach;
    AllocateForReading(GL_COPY_WRITE_BUFFER, size);
    glBindBuffer(GL_COPY_READ_BUFFER, other.m_Handle);
    glCopyBufferSubData(GL_COPY_READ_BUFFER, GL_COPY_WRITE_BUFFER, 0, 0, size);
}

ComputeShader::ComputeShader(Ref<Shader> shader) : m_Shader(shader) { name = shader->name; }

void ComputeShader::SetMatrix(std::string_view matrix, std::span<const float, 16> columns)
{
    std::copy(columns.begin(), columns.end(), m_Matrices[std::string(matrix)].begin());
}

void ComputeShader::Dispatch(int x, int y, int z)
{
    const Shader::Program& program = m_Shader->Compiled();
    if (!program.id || x <= 0 || y <= 0 || z <= 0)
        return;
    program.Use();
    program.Apply(m_Values);
    for (const auto& [matrix, columns] : m_Matrices)
        glUniformMatrix4fv(program.Location(matrix), 1, GL_FALSE, columns.data());
    glMemoryBarrier(GL_TEXTURE_FETCH_BARRIER_BIT | GL_FRAMEBUFFER_BARRIER_BIT);
    glDispatchCompute(x, y, z);
    glMemoryBarrier(GL_SHADER_STORAGE_BARRIER_BIT | GL_BUFFER_UPDATE_BARRIER_BIT | GL_VERTEX_ATTRIB_ARRAY_BARRIER_BIT);
}

static const AssetFolder<ComputeShader> computeShaders("compute", [](std::string_view name) -> ComputeShader* {
    const Ref<Shader> shader = Shader::Load(name);
    return shader ? new ComputeShader(shader) : nullptr;
});
}
