#pragma once
#include "Yaml.h"

namespace engine {
// Declares where the assets of a class are stored in content/, and how their files are read. Define one in the .cpp of each such class:
//     static const AssetFolder<AnimatorController> controllers("controllers", [](const Yaml& file, AnimatorController& made) { … });
// Registered classes are settings and are stored in settings/, unless they or one of their base classes have such a folder.
namespace detail {
struct Folder {
    std::string_view name, extension = ".yaml";
    const std::type_info* type;
    Object* (*make)() = nullptr;
    std::function<void(const Yaml& file, Object& made)> readOne;
    std::function<void(const Yaml& file, std::string_view name)> readAll;
    std::function<void(const std::string& path, Object& made)> readRaw;
    std::function<Object*(std::string_view name)> find;
    bool isRead = false; // only for several assets per file: all files have been read
};
void AddFolder(Folder folder);
void ReadFieldsOf(const Yaml& from, Object& made);
Object& AddToFolder(const std::type_info& type, std::string_view name, Object* made, const Yaml& place);
bool HasFolder(const std::type_info& type);
Object* ReadInlineAsset(const std::type_info& type, const Yaml& from); // reads an inline `{ … }` asset; null if no folder has `readOne`
bool IsBeingRead(const Object& asset);
std::string DidYouMeanAsset(std::string_view wrong, const std::type_info& type);

template<class T>
Object* MakeAsset()
{
    if constexpr (std::is_same_v<T, SceneObject>)
        return &SceneObject::MakeDormant("");
    else if constexpr (std::is_default_constructible_v<T>)
        return new T;
    else
        return nullptr; // only the folder's `find` can create these assets
}
}

template<class T>
class AssetFolder {
public:
    // One asset per file, which contains only the asset's fields.
    explicit AssetFolder(std::string_view name, std::string_view extension = ".yaml")
    {
        detail::Folder folder = Start(name);
        folder.extension = extension;
        folder.readOne = [](const Yaml& file, Object& made) { detail::ReadFieldsOf(file, made); };
        detail::AddFolder(std::move(folder));
    }
    // One asset per file, with a custom reader. The asset is named after the file.
    AssetFolder(std::string_view name, void (*read)(const Yaml& file, T& made))
    {
        detail::Folder folder = Start(name);
        folder.readOne = [read](const Yaml& file, Object& made) { read(file, static_cast<T&>(made)); };
        detail::AddFolder(std::move(folder));
    }
    // Several assets per file. The first request for any of them reads all files. The reader creates the assets with AddAsset.
    AssetFolder(std::string_view name, void (*read)(const Yaml& file, std::string_view fileName))
    {
        detail::Folder folder = Start(name);
        folder.readAll = read;
        detail::AddFolder(std::move(folder));
    }
    // Files that are not YAML, such as images and sounds. The reader gets the path for Files::Read.
    AssetFolder(std::string_view name, std::string_view extension, void (*read)(const std::string& path, T& made))
    {
        detail::Folder folder = Start(name);
        folder.extension = extension;
        folder.readRaw = [read](const std::string& path, Object& made) { read(path, static_cast<T&>(made)); };
        detail::AddFolder(std::move(folder));
    }
    // Assets that `find` makes from their name, such as "icon:star". It returns null for names that it does not know.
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

// For readers of files with several assets: creates one of them. If T is SceneObject, it is a template.
template<class T>
T& AddAsset(const Yaml& place, std::string_view name)
{
    return static_cast<T&>(detail::AddToFolder(typeid(T), name, detail::MakeAsset<T>(), place));
}

// A keyword that files may use in any object, next to its components: `x: left 64 300`, `skeleton: ape`. Keywords apply in file order.
struct ObjectKeyword {
    ObjectKeyword(std::string_view word, void (*read)(SceneObject& object, const Yaml& value));
};
}
