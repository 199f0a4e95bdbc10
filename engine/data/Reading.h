#pragma once
#include "AssetFolder.h"

namespace engine {
// The file that is being read, for references inside it; data/'s own. Files are read in the middle of others, so there is a row of them.
class Reading {
public:
    explicit Reading(SceneObject* top); // names are looked up from here down; none: settings have no objects
    ~Reading();                         // looks up the references that are still open
    Reading(const Reading&) = delete;

    static Reading* Current() { return s_Current; }

    SceneObject* object = nullptr; // whose component is being read: "." in references
    Object* holder = nullptr;      // the component or asset that is being read

    // An object of this file by `/Name`, `/Path/Name`, `.` or `./Name`: the one nearest to the top.
    SceneObject* Find(std::string_view path, SceneObject* own) const;
    SceneObject& Require(std::string_view path, SceneObject* own) const; // throws when there is none
    // Objects are looked up when the whole file is there. The holder may be gone by then: nothing is called in that case.
    static void AtEnd(const Yaml& place, std::function<void()> look, const void* reference = nullptr);

    // Fills a reference by what stands there: an object of this file, a template, an asset or `{ … }`. Some of it happens later.
    static bool ReadReference(const Yaml& from, const Type& type, void* reference);

    // Templates refer to each other in circles, so those that fields name are read when the outermost file is through.
    // Until then such a reference is open. A copy of it is, too.
    static bool HasOpen();
    static void CopyOpen(const void* from, void* to, Object& holder);
    static void Forget(const Type& type, void* value); // the references in it are overwritten

    // Until the outermost file is through
    static void KeepFile(std::unique_ptr<YamlFile> file);
    static void LoadLater(Asset& asset); // its OnLoad
    static void Finish();

private:
    void LookUp(std::string_view text, SceneObject* own, const Type& type, void* reference) const;

    struct Lookup {
        Ref<Object> holder;
        Yaml place;
        std::function<void()> look;
        const void* reference; // that it fills
    };
    SceneObject* m_Top;
    std::vector<Lookup> m_Lookups;
    Reading* m_Outer;
    static inline Reading* s_Current = nullptr;
};

// Fields, and what the class takes by ReadKey, from a map.
void ReadFields(const Yaml& from, const Class& type, Object& object);
// Words, components and children. `isChange`: plain keys change what is there, as after `from`.
void ReadObject(const Yaml& from, SceneObject& object, bool isChange);
// The objects of a scene, which holds nothing else.
void ReadRoots(const Yaml& from, SceneObject& scene, bool isChange);
// Components, children and the rest of `source` into an empty object.
void CopyInto(SceneObject& target, const SceneObject& source);
// All fields of `source` into an asset of the same class, or of one made from it.
void CopyFields(const Object& source, Object& target);

// Runs a reader that belongs to others: what it throws becomes an error at its place in the file.
template<class F>
bool GuardReading(const Yaml& place, F&& read)
{
    try {
        return read();
    } catch (const std::exception& error) {
        place.Error(error.what());
    }
    return false;
}
}
