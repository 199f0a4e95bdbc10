#pragma once
#include "Asset.h"

namespace engine
{
// Templates, settings, pictures, sounds … by name: the path inside their folder of content/, without extension.
struct Resources {
    // None when there is no such file, without a message: some are optional. Reads it on first use; every caller gets the same object.
    template<class T> static Ref<T> Load(std::string_view name) { return Ref<Object>(Load(typeid(T), name)).As<T>(); }
    // All of a folder, sorted by name.
    template<class T> static std::vector<Ref<T>> LoadAll(std::string_view folder)
    {
        std::vector<Ref<T>> all;
        for (const std::string& name : Names(typeid(T), folder))
            if (Ref<T> asset = Load<T>(name))
                all.push_back(asset);
        return all;
    }
    // An asset or template made by code, found from now on like a file.
    static void Add(std::string_view name, Ref<Object> made);

    static Object* Load(const std::type_info& type, std::string_view name);
    static std::vector<std::string> Names(const std::type_info& type, std::string_view folder);
};

// New records, the same references.
Ref<Asset> CopyAsset(Ref<Asset> asset);
template<class T> Ref<T> Copy(Ref<T> asset) { return CopyAsset(asset).template As<T>(); }

// A copy of a template or of a living object, with all below it. References into the copied tree point into the copy, all others stay.
Ref<SceneObject> Instantiate(Ref<SceneObject> original, Ref<Transform> parent = {});
Ref<SceneObject> Instantiate(Ref<SceneObject> original, Vector3 position, Quaternion rotation, Ref<Transform> parent = {});
}
