#include "Yaml.h"
#include "Track.h"
#include <yaml.h>

namespace engine {
const char* InternString(std::string_view name)
{
    static auto* names = new std::set<std::string, std::less<>>;
    auto found = names->find(name);
    if (found == names->end())
        found = names->emplace(name).first;
    return found->c_str();
}

namespace {
// Builds the nodes from the library's parser events. It stops at the first syntax error and keeps what was read before.
class Parser {
public:
    Parser(std::string_view text, const char* file) : m_Text(text), m_File(file)
    {
        yaml_parser_initialize(&m_Parser);
        yaml_parser_set_encoding(&m_Parser, YAML_UTF8_ENCODING);
        yaml_parser_set_input_string(&m_Parser, reinterpret_cast<const unsigned char*>(text.data()), text.size());
    }
    ~Parser()
    {
        Drop();
        yaml_parser_delete(&m_Parser);
    }

    void Read(Yaml::Node& root)
    {
        root.line = 1;
        if (Next() && Next() && m_Event.type != YAML_STREAM_END_EVENT && Next())
            if (ReadNode(root) && Next() && Next() && m_Event.type == YAML_DOCUMENT_START_EVENT)
                Error(Line(m_Event.start_mark), "'---' is not supported: remove it");
    }

private:
    static int Line(const yaml_mark_t& mark) { return static_cast<int>(mark.line) + 1; }
    void Error(int line, std::string_view message) const
    {
        Yaml::Node node{.line = line}, *at = &node;
        Yaml(at, m_File).Error(message);
    }
    void Drop()
    {
        if (m_HasEvent)
            yaml_event_delete(&m_Event);
        m_HasEvent = false;
    }

    bool Next()
    {
        Drop();
        if (yaml_parser_parse(&m_Parser, &m_Event))
            return m_HasEvent = true;
        const int line = Line(m_Parser.problem_mark), opened = Line(m_Parser.context_mark);
        const std::string_view context = m_Parser.context ? m_Parser.context : "", problem = m_Parser.problem ? m_Parser.problem : "";
        if (HasTab(line))
            Error(line, "this line begins with a tab: indent it with spaces");
        else if (context.find("flow") != context.npos)
            Error(opened, "the bracket that opens here is not closed before line " + std::to_string(line));
        else if (context.find("quoted") != context.npos)
            Error(opened, "the quote that opens here is not closed");
        else if (problem.find("mapping values") != problem.npos)
            Error(line, "a text that contains ': ' needs quotes. Or is this line indented too far?");
        else if (problem.find("cannot start any token") != problem.npos)
            Error(line, "a text that begins with a special character needs quotes");
        else if (problem.find("expected ':'") != problem.npos)
            Error(line, "a name must be followed by a colon and a space");
        else
            Error(line, "this line does not fit the lines above: " + std::string(problem));
        return false;
    }

    bool HasTab(int line) const
    {
        size_t at = 0;
        for (int i = 1; i < line && at != m_Text.npos; ++i)
            at = m_Text.find('\n', at) == m_Text.npos ? m_Text.npos : m_Text.find('\n', at) + 1;
        if (at == m_Text.npos)
            return false;
        const std::string_view text = m_Text.substr(at, m_Text.find('\n', at) - at);
        return text.substr(0, text.find_first_not_of(" \t")).find('\t') != text.npos;
    }

    // Reads a node that starts at the current event. Returns false if nothing more can be read from the file.
    bool ReadNode(Yaml::Node& node)
    {
        if (!node.line)
            node.line = Line(m_Event.start_mark);
        switch (m_Event.type) {
        case YAML_SCALAR_EVENT: {
            const auto& scalar = m_Event.data.scalar;
            if (scalar.anchor || scalar.tag)
                Error(Line(m_Event.start_mark), "a text that begins with & or ! needs quotes");
            node.text.assign(reinterpret_cast<const char*>(scalar.value), scalar.length);
            node.isQuoted = scalar.style != YAML_PLAIN_SCALAR_STYLE;
            return true;
        }
        case YAML_ALIAS_EVENT:
            Error(Line(m_Event.start_mark), "a text that begins with * needs quotes");
            return true;
        case YAML_SEQUENCE_START_EVENT:
            node.kind = Yaml::Node::Kind::List;
            for (;;) {
                if (!Next())
                    return false;
                if (m_Event.type == YAML_SEQUENCE_END_EVENT)
                    return true;
                if (!ReadNode(node.children.emplace_back()))
                    return false;
            }
        case YAML_MAPPING_START_EVENT:
            node.kind = Yaml::Node::Kind::Map;
            for (;;) {
                if (!Next())
                    return false;
                if (m_Event.type == YAML_MAPPING_END_EVENT)
                    return true;
                Yaml::Node inside{.line = Line(m_Event.start_mark)};
                if (m_Event.type == YAML_SCALAR_EVENT)
                    inside.key.assign(reinterpret_cast<const char*>(m_Event.data.scalar.value), m_Event.data.scalar.length);
                else {
                    Error(inside.line, "expected a name before the colon");
                    return false;
                }
                const bool isDouble = std::any_of(node.children.begin(), node.children.end(),
                                                  [&](const Yaml::Node& other) { return other.key == inside.key; });
                if (isDouble)
                    Error(inside.line, "'" + inside.key + "' is defined twice");
                const bool goesOn = Next() && ReadNode(inside);
                if (!isDouble)
                    node.children.push_back(std::move(inside));
                if (!goesOn)
                    return false;
            }
        default:
            return true;
        }
    }

    std::string_view m_Text;
    const char* m_File;
    yaml_parser_t m_Parser;
    yaml_event_t m_Event;
    bool m_HasEvent = false;
};

// Edit distance: how many letters must be changed, added, removed or swapped. Ignores upper and lower case.
size_t Distance(std::string_view a, std::string_view b)
{
    const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; };
    std::vector<std::vector<size_t>> steps(a.size() + 1, std::vector<size_t>(b.size() + 1));
    for (size_t i = 0; i <= a.size(); ++i)
        for (size_t j = 0; j <= b.size(); ++j) {
            if (i == 0 || j == 0) {
                steps[i][j] = i + j;
                continue;
            }
            const bool isSame = lower(a[i - 1]) == lower(b[j - 1]);
            steps[i][j] = std::min({steps[i - 1][j] + 1, steps[i][j - 1] + 1, steps[i - 1][j - 1] + !isSame});
            if (i > 1 && j > 1 && a[i - 1] == b[j - 2] && a[i - 2] == b[j - 1])
                steps[i][j] = std::min(steps[i][j], steps[i - 2][j - 2] + 1);
        }
    return steps[a.size()][b.size()];
}
}

YamlFile::YamlFile(std::string_view text, std::string_view name) : m_Name(InternString(name))
{
    if (text.starts_with("\xEF\xBB\xBF"))
        text.remove_prefix(3);
    Parser(text, m_Name).Read(m_Root);
}

std::string_view Yaml::Text() const
{
    return m_Node && m_Node->kind == Node::Kind::Value && !IsNull() ? std::string_view(m_Node->text) : std::string_view();
}
bool Yaml::IsMap() const { return m_Node && m_Node->kind == Node::Kind::Map; }
bool Yaml::IsList() const { return m_Node && m_Node->kind == Node::Kind::List; }
bool Yaml::IsNull() const
{
    return !m_Node || (m_Node->kind == Node::Kind::Value && !m_Node->isQuoted && (m_Node->text.empty() || m_Node->text == "~"));
}
size_t Yaml::Count() const { return m_Node ? m_Node->children.size() : 0; }
Yaml::Iterator Yaml::begin() const { return {m_Node ? m_Node->children.data() : nullptr, m_File}; }
Yaml::Iterator Yaml::end() const { return {m_Node ? m_Node->children.data() + m_Node->children.size() : nullptr, m_File}; }

Yaml Yaml::Find(std::string_view key) const
{
    for (auto [name, value] : *this)
        if (name == key)
            return value;
    return {};
}

Origin Yaml::Where() const { return {m_File, m_Node ? m_Node->line : 0}; }

void Yaml::Error(std::string_view message) const
{
    const Origin origin = Where();
    Log::Write(LogKind::Error, (origin.file ? origin.file + (":" + std::to_string(origin.line)) + ": " : "") + std::string(message));
}

std::string DidYouMean(std::string_view wrong, std::span<const std::string_view> names)
{
    std::string_view nearest;
    size_t least = std::max<size_t>(1, wrong.size() / 3) + 1;
    for (std::string_view name : names)
        if (const size_t distance = Distance(wrong, name); distance < least) {
            least = distance;
            nearest = name;
        }
    return nearest.empty() ? "" : "; did you mean '" + std::string(nearest) + "'?";
}

std::string DidYouMean(std::string_view wrong, std::span<const Field> fields)
{
    std::vector<std::string_view> names;
    for (const Field& field : fields)
        names.push_back(field.name);
    return DidYouMean(wrong, names);
}
}
