#pragma once
#include "Yaml.h"

namespace engine {
// Tells where the assets of a class lie in content/, and how their files are read. One stands in the .cpp of each such class:
//     static const AssetFolder<AnimatorController> controllers("controllers", [](const Yaml& file, AnimatorController& made) { … });
// Registered classes without a folder of their own are settings and lie in settings/.
namespace detail {
struct Folder {
    std::string_view name, extension = ".yaml";
    const std::type_info* type;
    Object* (*make)() = nullptr;
    std::function<void(const Yaml& file, Object& made)> readOne;
    std::function<void(const Yaml& file, std::string_view name)> readAll;
    std::function<void(const std::string& path, Object& made)> readRaw;
    std::function<Object*(std::string_view name)> find;
    bool isRead = false; // all files, where one holds many
};
void AddFolder(Folder folder);
void ReadFieldsOf(const Yaml& from, Object& made);
Object& AddToFolder(const std::type_info& type, std::string_view name, Object* made, const Yaml& place);
bool HasFolder(const std::type_info& type);
Object* ReadInFolder(const std::type_info& type, const Yaml& from); // one asset on the spot; none when its folder has no such reader
bool IsBeingRead(const Object& asset);
std::string DidYouMeanAsset(std::string_view wrong, const std::type_info& type);

template<class T>
Object* MakeAsset()
{
    if constexpr (std::is_same_v<T, SceneObject>)
        return &SceneObject::MakeSilent("");
    else if constexpr (std::is_default_constructible_v<T>)
        return new T;
    else
        return nullptr; // its folder makes it by `find`
}
}

template<class T>
class AssetFolder {
public:
    // One asset a file, which holds its fields and nothing else.
    explicit AssetFolder(std::string_view name, std::string_view extension = ".yaml")
    {
        detail::Folder folder = Start(name);
        folder.extension = extension;
        folder.readOne = [](const Yaml& file, Object& made) { detail::ReadFieldsOf(file, made); };
        detail::AddFolder(std::move(folder));
    }
    // One asset a file, called like the file.
    AssetFolder(std::string_view name, void (*read)(const Yaml& file, T& made))
    {
        detail::Folder folder = Start(name);
        folder.readOne = [read](const Yaml& file, Object& made) { read(file, static_cast<T&>(made)); };
        detail::AddFolder(std::move(folder));
    }
    // Many a file: all files are read when the first asset is asked for, and the reader makes them by AddAsset.
    AssetFolder(std::string_view name, void (*read)(const Yaml& file, std::string_view fileName))
    {
        detail::Folder folder = Start(name);
        folder.readAll = read;
        detail::AddFolder(std::move(folder));
    }
    // Files of other kinds: pictures, sounds. The reader gets the path for Files::Read.
    AssetFolder(std::string_view name, std::string_view extension, void (*read)(const std::string& path, T& made))
    {
        detail::Folder folder = Start(name);
        folder.extension = extension;
        folder.readRaw = [read](const std::string& path, Object& made) { read(path, static_cast<T&>(made)); };
        detail::AddFolder(std::move(folder));
    }
    // Names that stand for something made from others, such as "icon:star". Asked before the files; none: no such name.
    AssetFolder(std::string_view name, T* (*find)(std::string_view name))
    {
        detail::Folder folder = Start(name);
        folder.find = find;
        detail::AddFolder(std::move(folder));
    }

private:
    static detail::Folder Start(std::string_view name)
    {
        detail::Folder folder;
        folder.name = name;
        folder.type = &typeid(T);
        folder.make = &detail::MakeAsset<T>;
        return folder;
    }
};

// One of the many assets of a file, or a template (SceneObject) made from it.
template<class T>
T& AddAsset(const Yaml& place, std::string_view name)
{
    return static_cast<T&>(detail::AddToFolder(typeid(T), name, detail::MakeAsset<T>(), place));
}

// A word that files may use in any object, beside its components: `x: left 64 300`, `skeleton: ape`. Words act in the file's order.
struct ObjectWord {
    ObjectWord(std::string_view word, void (*read)(SceneObject& object, const Yaml& value));
};
}
