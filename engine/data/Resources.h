#pragma once
#include "Asset.h"

namespace engine {
// Loads templates, settings, images, sounds … by name: the path inside their folder of content/, without extension.
struct Resources {
    // The world (theme) of the current scene. If it is "jungle", the name `world/Wall` means `jungle/Wall`, for all types of assets.
    static inline std::string world = "beach";

    // Returns null when there is no such file, and logs nothing, as some files are optional. The file is read on first use, and every
    // caller gets the same object. For a template, T may be one of its components.
    template<class T>
    static Ref<T> Load(std::string_view name)
    {
        return As<T>(Load(TypeOf<T>(), name));
    }
    // Loads all assets of a folder and its subfolders, sorted by name.
    template<class T>
    static std::vector<Ref<T>> LoadAll(std::string_view folder)
    {
        std::vector<Ref<T>> all;
        for (const std::string& name : Names(TypeOf<T>(), folder))
            if (Ref<T> asset = Load<T>(name))
                all.push_back(asset);
        return all;
    }
    // Registers an asset or template that code has made. From now on, Load finds it by this name.
    static void Add(std::string_view name, Ref<Object> made);

    static void LoadEverything(); // except scenes; finds all content errors in one run

    // For tuning while the game runs: reads changed settings files again, into the same objects, and calls their OnLoad again.
    static void ReadChangedSettings();

    static Object* Load(const std::type_info& type, std::string_view name);
    static Object* LoadFromFolder(std::string_view folder, const std::type_info& type, std::string_view name); // for bundles
    static std::vector<std::string> Names(const std::type_info& type, std::string_view folder);

    template<class T>
    static const std::type_info& TypeOf()
    {
        if constexpr (std::is_base_of_v<Component, T>)
            return typeid(SceneObject);
        else
            return typeid(T);
    }
    template<class T>
    static Ref<T> As(Object* found)
    {
        if constexpr (std::is_base_of_v<Component, T>)
            return found ? static_cast<SceneObject*>(found)->Get<T>() : Ref<T>();
        else
            return dynamic_cast<T*>(found);
    }
};

// A text file, such as languages, subtitles or credits. `text` is its unchanged content, without a byte-order mark.
class TextFile : public Asset {
public:
    std::string text;
};

// A folder of assets that are loaded by file name: text files with their extension, all others without. The assets outlive the bundle.
class Bundle {
public:
    static std::optional<Bundle> Open(std::string_view path);
    template<class T>
    Ref<T> Load(std::string_view name) const
    {
        return Resources::As<T>(Resources::LoadFromFolder(m_Path, Resources::TypeOf<T>(), name));
    }
    std::vector<std::string> Names() const; // sorted

private:
    std::string m_Path;
};

// Copies an asset. The copy has its own records, but refers to the same objects.
Ref<Asset> CopyAsset(Ref<Asset> asset);
template<class T>
Ref<T> Copy(Ref<T> asset)
{
    return CopyAsset(asset).template As<T>();
}

// Copies a template or a live object with all its children. References into the copied tree point into the copy; all others are unchanged.
Ref<SceneObject> Instantiate(Ref<SceneObject> original, Ref<Transform> parent = {});
Ref<SceneObject> Instantiate(Ref<SceneObject> original, Vector3 position, Quaternion rotation, Ref<Transform> parent = {});
}
