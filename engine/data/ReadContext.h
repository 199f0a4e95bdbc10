#pragma once
#include "AssetFolder.h"

namespace engine {
// The file that is being read, for resolving the references in it. Reading a file can start reading another one, so these objects form a
// stack. Only data/ uses this class.
class ReadContext {
public:
    explicit ReadContext(SceneObject* top); // names are searched from `top` down; null for settings, which have no objects
    ~ReadContext();                         // resolves the references to objects of this file
    ReadContext(const ReadContext&) = delete;

    static ReadContext* Current() { return s_Current; }

    SceneObject* object = nullptr; // the object that is being read: "." in references
    Object* holder = nullptr;      // the component or asset that is being read

    // Finds an object of this file by `/Name`, `/Path/Name`, `.` or `./Name`. If several match, it is the one nearest to the top.
    SceneObject* Find(std::string_view path, SceneObject* own) const;
    SceneObject& Require(std::string_view path, SceneObject* own) const; // throws when there is none
    // Calls `look`, which sets `reference`, at the end of the file, when all its objects exist. `look` is not called if the holder has been
    // deleted by then, or if a later value in the file has replaced the reference or its list.
    static void CallAtEnd(const Yaml& place, std::function<void()> look, const void* reference);

    // Sets a reference to what the file names: an object of this file, a template, an asset or `{ … }`. The first two are set later.
    static bool ReadReference(const Yaml& from, const Type& type, void* reference);

    // Templates can refer to each other in cycles, so templates that fields name are only loaded when the outermost file has been read.
    // Until then, references to them are unresolved, and so are copies of these references.
    static bool HasUnresolved();
    static void CopyUnresolved(const void* from, void* to, Object& holder);
    static void ForgetReferences(const Type& type, void* value); // call it before overwriting the references in `value`

    // Parsed files are kept, and calls of OnLoad wait, until the outermost file has been read.
    static void KeepFile(std::unique_ptr<YamlFile> file);
    static void CallOnLoadLater(Asset& asset); // queues the call of its OnLoad
    static void Finish();

private:
    void LookUp(std::string_view text, SceneObject* own, const Type& type, void* reference) const;

    struct Lookup {
        Ref<Object> holder;
        Yaml place;
        std::function<void()> look;
        const void* reference; // the reference that `look` sets
    };
    SceneObject* m_Top;
    std::vector<Lookup> m_Lookups;
    ReadContext* m_Outer;
    static inline ReadContext* s_Current = nullptr;
};

// Reads an object's fields from a map, and the keys that its class handles in ReadKey.
void ReadFields(const Yaml& from, const Class& type, Object& object);
// Reads an object's keywords, components and children. If `isChange`, plain keys change existing parts, as they do after `from`.
void ReadObject(const Yaml& from, SceneObject& object, bool isChange);
// Reads the root objects of a scene. Scene files contain nothing else.
void ReadRoots(const Yaml& from, SceneObject& scene, bool isChange);
// Copies `source` with its components and children into an empty object.
void CopyInto(SceneObject& target, const SceneObject& source);
// Copies all fields of `source` into an asset of the same class or a derived one.
void CopyFields(const Object& source, Object& target);

// Runs a reader that may throw. An exception is logged as an error with its position in the file, and the result is false.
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
