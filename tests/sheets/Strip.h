#pragma once
#include "engine/render/Display.h"
#include "Sheet.h"
#include <fstream>

// Small images of successive moments of a scene, side by side, to judge movement.
namespace sheets {
inline void Save(const std::string& name, const engine::Bitmap& picture)
{
    const engine::Bytes png = picture.ToPng();
    std::ofstream(File(name + ".png"), std::ios::binary).write(reinterpret_cast<const char*>(png.data()), png.size());
}

class Strip {
public:
    Strip(int columns, int rows, int width = 480, int height = 270)
        : m_Columns(columns),
          m_Width(width),
          m_Height(height),
          m_Picture(columns * width, rows * height)
    {
    }

    void Add(const engine::Bitmap& moment)
    {
        const engine::Bitmap small = moment.Scaled(m_Width, m_Height);
        for (int y = 0; y < m_Height; ++y)
            std::copy_n(small.At(0, y), m_Width * 4, m_Picture.At(m_Taken % m_Columns * m_Width, m_Taken / m_Columns * m_Height + y));
        ++m_Taken;
    }
    const engine::Bitmap& Picture() const { return m_Picture; }

private:
    int m_Columns, m_Width, m_Height, m_Taken = 0;
    engine::Bitmap m_Picture;
};
}
