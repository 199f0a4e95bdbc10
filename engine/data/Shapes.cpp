#include "Shapes.h"
#include "Track.h"

namespace engine {
namespace {
using Wrong = std::function<void(std::string)>;

struct ShapeForm {
    std::string_view name;
    Shape::Kind kind;
    int least, most; // how many numbers the shape takes
    int step;        // beyond `least`, numbers come in groups of this size
};
constexpr ShapeForm shapeForms[] = {
    {"box", Shape::Kind::Box, 3, 5, 1},       {"egg", Shape::Kind::Egg, 6, 6, 1},     {"limb", Shape::Kind::Limb, 8, 8, 1},
    {"lathe", Shape::Kind::Lathe, 4, 200, 2}, {"tube", Shape::Kind::Tube, 7, 301, 3}, {"leaf", Shape::Kind::Leaf, 8, 302, 3},
    {"slab", Shape::Kind::Slab, 5, 5, 1},     {"text", Shape::Kind::Text, 2, 2, 1},   {"flat", Shape::Kind::Flat, 1, 200, 1},
};

struct OptionForm {
    std::string_view name;
    Shape::Option::Kind kind;
    int least, most;
};
constexpr OptionForm optionForms[] = {
    {"at", Shape::Option::Kind::At, 3, 3},         {"turn", Shape::Option::Kind::Turn, 3, 3}, {"size", Shape::Option::Kind::Size, 1, 3},
    {"around", Shape::Option::Kind::Around, 1, 2}, {"on", Shape::Option::Kind::On, 6, 6},
};

// Splits at commas, but not inside quotes.
std::vector<std::string_view> SplitList(std::string_view text)
{
    std::vector<std::string_view> entries;
    bool isQuoted = false;
    size_t first = 0;
    for (size_t at = 0; at < text.size(); ++at) {
        isQuoted ^= text[at] == '"';
        if (text[at] == ',' && !isQuoted) {
            entries.push_back(text.substr(first, at - first));
            first = at + 1;
        }
    }
    entries.push_back(text.substr(first));
    return entries;
}

// Reads one entry of a list, from its name to the next comma.
class ShapeReader {
public:
    ShapeReader(std::span<const std::string_view> words, const Wrong& wrong) : m_Words(words), m_Wrong(wrong) {}

    std::optional<Shape> Read()
    {
        std::string_view name = m_Words[m_At++];
        Shape shape;
        if (name.ends_with('*')) {
            shape.hasMirrorImage = true;
            name.remove_suffix(1);
        }
        const ShapeForm* form = std::ranges::find(shapeForms, name, &ShapeForm::name);
        if (form == std::end(shapeForms))
            return Fail("there is no shape '" + std::string(name) + "'");
        shape.kind = form->kind;
        if (shape.kind == Shape::Kind::Text) {
            if (m_At == m_Words.size() || ParseNumber(m_Words[m_At]))
                return Fail("text needs its words in quotes");
            shape.text = m_Words[m_At++];
        }
        shape.numbers = Numbers();
        if (shape.kind == Shape::Kind::Tube && IsAt("to")) {
            ++m_At;
            const std::vector<float> rest = Numbers();
            if (shape.numbers.size() != 1 || rest.empty())
                return Fail("a tapering tube must begin with two radii, such as 'tube .03 to .01'");
            shape.endRadius = rest[0];
            shape.numbers.insert(shape.numbers.end(), rest.begin() + 1, rest.end());
        }
        const int count = static_cast<int>(shape.numbers.size());
        const bool isFlatOutline = shape.kind != Shape::Kind::Flat || count <= 2 || (count >= 6 && count % 2 == 0);
        if (count < form->least || count > form->most || (count - form->least) % form->step || !isFlatOutline)
            return Fail(Format("'{0}' cannot have {1} numbers", form->name, count));
        while (m_At < m_Words.size())
            if (!ReadOption(shape))
                return {};
        return shape;
    }

private:
    bool IsAt(std::string_view word) const { return m_At < m_Words.size() && m_Words[m_At] == word; }

    std::nullopt_t Fail(std::string what)
    {
        m_Wrong(std::move(what));
        return std::nullopt;
    }

    std::vector<float> Numbers()
    {
        std::vector<float> numbers;
        while (m_At < m_Words.size()) {
            const std::optional<float> number = ParseNumber(m_Words[m_At]);
            if (!number)
                break;
            numbers.push_back(*number);
            ++m_At;
        }
        return numbers;
    }

    bool ReadOption(Shape& shape)
    {
        const std::string_view name = m_Words[m_At++];
        if (name == "second") {
            shape.isSecond = true;
            return true;
        }
        if (name == "tint") {
            shape.tint = m_At < m_Words.size() ? Color::Parse(m_Words[m_At++]) : std::nullopt;
            return shape.tint || (Fail("tint needs a colour such as ffb8b8"), false);
        }
        std::vector<float> numbers = Numbers();
        const int count = static_cast<int>(numbers.size());
        if (name == "soft" || name == "plump") {
            if (count != 1 || numbers[0] < 0)
                return Fail(std::string(name) + " needs one number"), false;
            (name == "soft" ? shape.soft : shape.plump) = numbers[0];
            return true;
        }
        const OptionForm* form = std::ranges::find(optionForms, name, &OptionForm::name);
        if (form == std::end(optionForms))
            return Fail("shapes have no option '" + std::string(name) + "'"), false;
        if (count < form->least || count > form->most || (form->kind == Shape::Option::Kind::Size && count == 2))
            return Fail(Format("'{0}' cannot have {1} numbers", name, count)), false;
        if (form->kind == Shape::Option::Kind::Around && (numbers[0] < 1 || numbers[0] > 1000))
            return Fail("'around' needs the number of copies, from 1 to 1000"), false;
        if (!shape.options.empty() && shape.options.back().kind == Shape::Option::Kind::On)
            return Fail("'on' must be the last option, because it bends the shape"), false;
        shape.options.push_back({form->kind, std::move(numbers)});
        return true;
    }

    std::span<const std::string_view> m_Words;
    const Wrong& m_Wrong;
    size_t m_At = 0;
};

bool CanMelt(Shape::Kind kind)
{
    return kind == Shape::Kind::Egg || kind == Shape::Kind::Limb || kind == Shape::Kind::Box || kind == Shape::Kind::Text;
}
}

std::vector<Shape> ReadShapes(std::string_view text, float melt, const std::function<void(std::string)>& wrong)
{
    std::vector<Shape> shapes;
    int blob = 0;
    for (const std::string_view part : SplitList(text)) {
        const std::vector<std::string_view> entry = SplitWords(part);
        if (entry.empty()) {
            wrong("a comma with nothing before or after it");
        } else if (entry[0] == "melt") {
            const std::optional<float> cell = entry.size() == 2 ? ParseNumber(entry[1]) : std::nullopt;
            if (!cell || *cell < 0)
                wrong("'melt' needs the size of its cells, such as 'melt .02'");
            else {
                melt = *cell;
                ++blob;
            }
        } else if (std::optional<Shape> shape = ShapeReader(entry, wrong).Read()) {
            if (CanMelt(shape->kind)) {
                shape->blobCell = melt;
                shape->blob = blob;
            }
            if ((shape->isSecond || shape->tint) && !shape->blobCell)
                wrong("'second' and 'tint' only work on an egg, limb, box or text after 'melt'");
            else if (shape->blobCell && !shape->options.empty() && shape->options.back().kind == Shape::Option::Kind::On)
                wrong("'on' does not work in a blob mesh, after 'melt'");
            else
                shapes.push_back(*std::move(shape));
        }
    }
    return shapes;
}

std::vector<ShapeInstance> InstancesOf(const Shape& shape)
{
    struct Copy {
        Matrix4 matrix{1};
        Vector3 origin; // centre of its rotation and scaling
    };
    const auto moved = [](Vector3 by) { return glm::translate(Matrix4(1), by); };
    const auto about = [&](const Copy& copy, const Matrix4& change) {
        return moved(copy.origin) * change * moved(-copy.origin) * copy.matrix;
    };
    const auto vector = [](const std::vector<float>& n) { return n.size() == 1 ? Vector3(n[0]) : Vector3(n[0], n[1], n[2]); };

    std::vector<Copy> copies(1);
    if (shape.kind == Shape::Kind::Egg)
        copies[0].origin = vector(shape.numbers);
    ShapeInstance instance;
    for (size_t i = 0; i < shape.options.size(); ++i) {
        const Shape::Option& option = shape.options[i];
        switch (option.kind) {
        case Shape::Option::Kind::At: { // several `at` in a row make several copies
            std::vector<Copy> all;
            for (; i < shape.options.size() && shape.options[i].kind == Shape::Option::Kind::At; ++i)
                for (const Copy& copy : copies) {
                    const Vector3 by = vector(shape.options[i].numbers);
                    all.push_back({moved(by) * copy.matrix, copy.origin + by});
                }
            --i;
            copies = std::move(all);
            break;
        }
        case Shape::Option::Kind::Turn:
            for (Copy& copy : copies)
                copy.matrix = about(copy, glm::mat4_cast(Euler(vector(option.numbers))));
            break;
        case Shape::Option::Kind::Size:
            for (Copy& copy : copies)
                copy.matrix = about(copy, glm::scale(Matrix4(1), vector(option.numbers)));
            break;
        case Shape::Option::Kind::Around: { // later options move the whole ring
            const int count = static_cast<int>(option.numbers[0]);
            const float radius = option.numbers.size() > 1 ? option.numbers[1] : 0;
            std::vector<Copy> all;
            for (int n = 0; n < count; ++n)
                for (const Copy& copy : copies)
                    all.push_back({glm::mat4_cast(AngleAxis(360.f * n / count, Up)) * moved({0, 0, radius}) * copy.matrix, Vector3(0)});
            copies = std::move(all);
            break;
        }
        case Shape::Option::Kind::On:
            instance.on.emplace();
            std::ranges::copy(option.numbers, instance.on->begin());
            break;
        }
    }

    std::vector<ShapeInstance> instances;
    for (const Copy& copy : copies) {
        instance.matrix = copy.matrix;
        for (const bool isMirrored : {false, true})
            if (!isMirrored || shape.hasMirrorImage) {
                instance.isMirrored = isMirrored;
                instances.push_back(instance);
            }
    }
    return instances;
}
}
