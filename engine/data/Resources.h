#pragma once
#include "Asset.h"

namespace engine {
// Templates, settings, pictures, sounds … by name: the path inside their folder of content/, without extension.
struct Resources {
    // The kind of place that the scene is played in: "jungle". `world/Wall` is `jungle/Wall` there, whatever the kind of thing.
    static inline std::string world = "beach";

    // None when there is no such file, without a message: some are optional. Reads it on first use; every caller gets the same object.
    // A template can be asked for by one of its components.
    template<class T>
    static Ref<T> Load(std::string_view name)
    {
        return As<T>(Load(TypeOf<T>(), name));
    }
    // All of a folder and those below it, sorted by name.
    template<class T>
    static std::vector<Ref<T>> LoadAll(std::string_view folder)
    {
        std::vector<Ref<T>> all;
        for (const std::string& name : Names(TypeOf<T>(), folder))
            if (Ref<T> asset = Load<T>(name))
                all.push_back(asset);
        return all;
    }
    // An asset or template made by code, found from now on like a file.
    static void Add(std::string_view name, Ref<Object> made);

    static void LoadEverything(); // but scenes: finds every mistake in one run

    // For tuning while the game runs: settings whose files were written anew, into the same objects. OnLoad is called again.
    static void ReadChangedSettings();

    static Object* Load(const std::type_info& type, std::string_view name);
    static Object* LoadInside(std::string_view folder, const std::type_info& type, std::string_view name); // of a bundle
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

// Languages, subtitles, credits: as it stands in the file, without a byte-order mark.
class TextFile : public Asset {
public:
    std::string text;
};

// A folder of assets that are asked for by their file's name: without extension, but texts with theirs. Its assets outlive it.
class Bundle {
public:
    static std::optional<Bundle> Open(std::string_view path);
    template<class T>
    Ref<T> Load(std::string_view name) const
    {
        return Resources::As<T>(Resources::LoadInside(m_Path, Resources::TypeOf<T>(), name));
    }
    std::vector<std::string> Names() const; // sorted

private:
    std::string m_Path;
};

// New records, the same references.
Ref<Asset> CopyAsset(Ref<Asset> asset);
template<class T>
Ref<T> Copy(Ref<T> asset)
{
    return CopyAsset(asset).template As<T>();
}

// A copy of a template or of a living object, with all below it. References into the copied tree point into the copy, all others stay.
Ref<SceneObject> Instantiate(Ref<SceneObject> original, Ref<Transform> parent = {});
Ref<SceneObject> Instantiate(Ref<SceneObject> original, Vector3 position, Quaternion rotation, Ref<Transform> parent = {});
}
