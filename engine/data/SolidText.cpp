#include "SolidText.h"
#include "Files.h"
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace engine {
namespace {
// Fractions of the line height.
constexpr float capitalHeight = .7f, plumpness = .035f, letterMargin = .2f, letterCell = 1 / 40.f;

struct Stroke {
    Vector2 from, to;
};

// Reads the letters' outlines as short strokes, in fractions of the line height.
class OutlineReader {
public:
    explicit OutlineReader(std::string_view words)
    {
        if (FT_Init_FreeType(&m_Library))
            return;
        if (!FT_New_Face(m_Library, Files::Find("fonts/Quicksand-Bold.ttf").c_str(), 0, &m_Face)) {
            m_Unit = 1.f / m_Face->units_per_EM;
            for (size_t at = 0; at < words.size();)
                AddLetter(NextLetter(words, at));
            FT_Done_Face(m_Face);
        } else
            Log::Write(LogKind::Error, "cannot open fonts/Quicksand-Bold.ttf, which models with 'text' shapes need");
        FT_Done_FreeType(m_Library);
    }

    std::vector<std::vector<Stroke>> letters;
    float width = 0;

private:
    static uint32_t NextLetter(std::string_view words, size_t& at)
    {
        const auto first = static_cast<unsigned char>(words[at++]);
        int more = first < 0xC0 ? 0 : first < 0xE0 ? 1 : first < 0xF0 ? 2 : 3;
        uint32_t letter = more ? first & (0x3F >> more) : first;
        for (; more > 0 && at < words.size(); --more)
            letter = letter << 6 | (static_cast<unsigned char>(words[at++]) & 0x3F);
        return letter;
    }

    void AddLetter(uint32_t letter)
    {
        if (FT_Load_Char(m_Face, letter, FT_LOAD_NO_SCALE))
            return;
        letters.emplace_back();
        FT_Outline_Funcs functions{};
        functions.move_to = [](const FT_Vector* to, void* self) {
            static_cast<OutlineReader*>(self)->m_At = static_cast<OutlineReader*>(self)->Position(to);
            return 0;
        };
        functions.line_to = [](const FT_Vector* to, void* self) {
            static_cast<OutlineReader*>(self)->AddStroke(static_cast<OutlineReader*>(self)->Position(to));
            return 0;
        };
        functions.conic_to = [](const FT_Vector* by, const FT_Vector* to, void* self) {
            static_cast<OutlineReader*>(self)->AddCurve(by, by, to);
            return 0;
        };
        functions.cubic_to = [](const FT_Vector* by, const FT_Vector* then, const FT_Vector* to, void* self) {
            static_cast<OutlineReader*>(self)->AddCurve(by, then, to);
            return 0;
        };
        FT_Outline_Decompose(&m_Face->glyph->outline, &functions, this);
        width += m_Face->glyph->metrics.horiAdvance * m_Unit + plumpness;
    }

    Vector2 Position(const FT_Vector* at) const { return {width + at->x * m_Unit, at->y * m_Unit}; }

    void AddStroke(Vector2 to)
    {
        if (to != m_At)
            letters.back().push_back({m_At, to});
        m_At = to;
    }

    void AddCurve(const FT_Vector* by, const FT_Vector* then, const FT_Vector* end)
    {
        const Vector2 a = m_At, to = Position(end);
        // A quadratic curve equals a cubic one whose two control points lie two thirds of the way to its single one.
        const float reach = by == then ? 2 / 3.f : 1;
        const Vector2 b = glm::mix(a, Position(by), reach), c = glm::mix(to, Position(then), reach);
        const int steps = 6;
        for (int step = 1; step <= steps; ++step) {
            const float t = static_cast<float>(step) / steps, s = 1 - t;
            AddStroke(a * (s * s * s) + b * (3 * s * s * t) + c * (3 * s * t * t) + to * (t * t * t));
        }
    }

    FT_Library m_Library = nullptr;
    FT_Face m_Face = nullptr;
    float m_Unit = 1;
    Vector2 m_At;
};

float DistanceToOutline(const std::vector<Stroke>& strokes, Vector2 position)
{
    float square = Infinity;
    int turns = 0;
    for (const auto& [from, to] : strokes) {
        const Vector2 way = to - from, off = position - from;
        const Vector2 rest = off - way * Clamp01(glm::dot(off, way) / glm::dot(way, way));
        square = std::min(square, glm::dot(rest, rest));
        if ((from.y <= position.y) != (to.y <= position.y)) {
            const float side = way.x * off.y - way.y * off.x;
            if (to.y > from.y ? side > 0 : side < 0)
                turns += to.y > from.y ? 1 : -1;
        }
    }
    return turns ? -std::sqrt(square) : std::sqrt(square);
}

}

SolidText::SolidText(std::string_view words, float size, float depth)
{
    const OutlineReader outlines(words);
    const Vector2 start(-letterMargin, -.25f - letterMargin);
    m_Columns = static_cast<int>(std::ceil((outlines.width + 2 * letterMargin) / letterCell)) + 1;
    m_Rows = static_cast<int>(std::ceil((1.25f + 2 * letterMargin) / letterCell)) + 1;
    m_Distances.assign(static_cast<size_t>(m_Columns) * m_Rows, letterMargin * size);
    for (const std::vector<Stroke>& letter : outlines.letters) {
        if (letter.empty())
            continue;
        Vector2 least(Infinity), most(-Infinity);
        for (const Stroke& stroke : letter) {
            least = glm::min(least, stroke.from);
            most = glm::max(most, stroke.from);
        }
        const glm::ivec2 first((least - letterMargin - start) / letterCell), last((most + letterMargin - start) / letterCell);
        for (int row = std::max(first.y, 0); row <= std::min(last.y, m_Rows - 1); ++row)
            for (int column = std::max(first.x, 0); column <= std::min(last.x, m_Columns - 1); ++column) {
                float& distance = m_Distances[static_cast<size_t>(row) * m_Columns + column];
                const Vector2 position = start + Vector2(column, row) * letterCell;
                distance = std::min(distance, (DistanceToOutline(letter, position) - plumpness) * size);
            }
    }
    m_Cell = letterCell * size;
    m_Edge = std::min(depth / 2, .09f * size);
    m_HalfSize = {(outlines.width / 2 + plumpness) * size, .6f * size, depth / 2};
}

float SolidText::OutlineDistance(Vector2 position) const
{
    // x points to the reader's left.
    const Vector2 at(m_Columns * .5f - .5f - position.x / m_Cell,
                     (position.y / m_Cell) + (capitalHeight / 2 + .25f + letterMargin) / letterCell);
    const float column = std::clamp(at.x, 0.f, m_Columns - 1.001f), row = std::clamp(at.y, 0.f, m_Rows - 1.001f);
    const int i = static_cast<int>(column), j = static_cast<int>(row);
    const float* cell = &m_Distances[static_cast<size_t>(j) * m_Columns + i];
    const float below = glm::mix(cell[0], cell[1], column - i), above = glm::mix(cell[m_Columns], cell[m_Columns + 1], column - i);
    return glm::mix(below, above, row - j) + glm::distance(at, Vector2(column, row)) * m_Cell;
}

float SolidText::Distance(Vector3 position) const
{
    const Vector2 over(OutlineDistance({position.x, position.y}) + m_Edge, std::abs(position.z) - (m_HalfSize.z - m_Edge));
    return glm::length(glm::max(over, Vector2(0))) + std::min(std::max(over.x, over.y), 0.f) - m_Edge;
}
}
