#pragma once
#include "Registry.h"

namespace engine {
// A node of a YAML file: a plain value, a map or a list. Valid while the file is being read.
class Yaml {
public:
    struct Node;
    struct Item; // key and value; the keys of a list are empty
    class Iterator;

    std::string_view Text() const; // a plain value; "" for maps, lists and `~`
    bool IsMap() const;
    bool IsList() const;
    bool IsNull() const; // `~`, or nothing after the colon
    size_t Count() const;
    Iterator begin() const; // in the file's order
    Iterator end() const;
    Yaml Find(std::string_view key) const; // converts to false when there is no such key
    explicit operator bool() const { return m_Node != nullptr; }

    // Reads a value in the format of its type. If it does not fit, this logs an error and returns false. Plain values are then unchanged;
    // records and lists keep the parts that did fit.
    // References to objects are set later, at the end of the file, so read them only into fields, never into local variables.
    template<class T>
    bool Read(T& value) const
    {
        return Read(typeOf<T>, &value);
    }
    bool Read(const Type& type, void* value) const;
    bool ReadNumbers(std::span<float> numbers) const; // `0 1 0`; false, with an error, if the count differs

    std::string Track() const; // `0, 1 in .5` or `[0, 1 in .5]`, for ReadTrack

    void Error(std::string_view message) const; // logged with file and line; the rest of the file is still used
    Origin Where() const;

    Yaml() = default;
    Yaml(const Node* node, const char* file) : m_Node(node), m_File(file) {}

private:
    const Node* m_Node = nullptr;
    const char* m_File = nullptr;
};

struct Yaml::Item {
    std::string_view key;
    Yaml value;
};

struct Yaml::Node {
    enum class Kind { Value, Map, List } kind = Kind::Value;
    bool isQuoted = false;
    int line = 0; // in a map, the line of its key
    std::string key, text;
    std::vector<Node> children;
};

class Yaml::Iterator {
public:
    Iterator(const Node* at, const char* file) : m_At(at), m_File(file) {}
    Item operator*() const { return {m_At->key, Yaml(m_At, m_File)}; }
    Iterator& operator++() { return ++m_At, *this; }
    bool operator==(const Iterator& other) const { return m_At == other.m_At; }

private:
    const Node* m_At;
    const char* m_File;
};

// A parsed YAML text. After a syntax error, it contains everything before the error.
class YamlFile {
public:
    YamlFile(std::string_view text, std::string_view name); // `name` is for error messages
    Yaml Root() const { return {&m_Root, m_Name}; }

private:
    const char* m_Name;
    Yaml::Node m_Root;
};

const char* InternString(std::string_view name); // returns a copy that is never freed, for origins and labels

// Returns "; did you mean 'Floor'?", or "" when no name is similar.
std::string DidYouMean(std::string_view wrong, std::span<const std::string_view> names);
std::string DidYouMean(std::string_view wrong, std::span<const Field> fields);
}
