#include "ReadContext.h"
#include "Resources.h"

namespace engine {
namespace {
// Maps each object of the tree that is being copied to its copy. Indexed by slot, so a lookup needs no search.
class CopyMap {
public:
    CopyMap() { ++s_Round; }

    void Add(const Object& from, Object& to)
    {
        const size_t slot = from.id & Object::SlotMask;
        if (slot >= s_Entries.size())
            s_Entries.resize(slot + 1024);
        s_Entries[slot] = {s_Round, from.id, &to};
    }
    Object* Find(uint64_t id) const
    {
        const size_t slot = id & Object::SlotMask;
        return slot < s_Entries.size() && s_Entries[slot].round == s_Round && s_Entries[slot].from == id ? s_Entries[slot].to : nullptr;
    }

    std::unordered_map<const void*, const void*> shared; // shared records, and the first reference to the copy of each

private:
    struct Entry {
        uint64_t round = 0, from = 0;
        Object* to = nullptr;
    };
    static inline std::vector<Entry> s_Entries;
    static inline uint64_t s_Round = 0;
};

class Copier {
public:
    CopyMap copies;
    Object* holder = nullptr;

    void Copy(std::span<const Field> fields, const void* from, void* to)
    {
        for (const Field& field : fields)
            Copy(*field.type, field.AddressIn(from), field.AddressIn(to));
    }

    void Copy(const Type& type, const void* from, void* to)
    {
        switch (type.kind) {
        case Type::Kind::Bool:
        case Type::Kind::Integer:
        case Type::Kind::Float:
        case Type::Kind::Enum:
            std::memcpy(to, from, type.size);
            break;
        case Type::Kind::String:
        case Type::Kind::Other:
            type.assign(to, from);
            break;
        case Type::Kind::Record:
            Copy(type.fields(), from, to);
            break;
        case Type::Kind::List: {
            const size_t count = type.count(from);
            type.resize(to, count);
            for (size_t i = 0; i < count; ++i)
                Copy(*type.element, type.at(from, i), type.at(to, i));
            break;
        }
        case Type::Kind::Reference:
            if (Object* inside = copies.Find(type.id(from)))
                type.set(to, inside);
            else
                type.assign(to, from);
            if (ReadContext::HasUnresolved())
                ReadContext::CopyUnresolved(from, to, *holder);
            break;
        case Type::Kind::Shared: {
            const void* record = type.at(from, 0);
            const auto [known, isNew] = copies.shared.emplace(record, to);
            if (!record || !type.make)
                type.assign(to, from);
            else if (isNew) {
                type.make(to, false);
                Copy(*type.element, record, type.at(to, 0));
            } else
                type.assign(to, known->second);
            break;
        }
        }
    }

    // Creates all objects and components. Fields are copied later, because references may point anywhere in the tree.
    void MakeTree(const SceneObject& from, SceneObject& to)
    {
        copies.Add(from, to);
        to.tag = from.tag;
        to.layer = from.layer;
        to.outlivesParent = from.outlivesParent;
        if (!to.origin.file)
            to.origin = from.origin;
        for (const Component* component : from.Components()) {
            const bool isPlain = component == &from.transform() && &component->type == &to.transform().type;
            Component& made = isPlain ? to.transform() : to.Add(component->type);
            copies.Add(*component, made);
            made.label = component->label;
            made.origin = component->origin;
            m_Components.emplace_back(component, &made);
        }
        to.transform().CopyLocalPose(from.transform());
        for (const SceneObject* child : from.Children())
            if (!child->IsDestroyed() || from.IsDestroyed())
                MakeTree(*child, SceneObject::MakeDormant(child->name, &to));
        if (!from.OwnActive())
            to.SetActive(false);
    }

    void FillTree()
    {
        for (const auto& [from, to] : m_Components) {
            holder = to;
            if (const Class* type = ClassOf(*from))
                Copy(type->fields, from, to);
            to->SetEnabled(from->IsEnabled());
        }
    }

private:
    static const Class* ClassOf(const Component& component)
    {
        static std::vector<std::optional<const Class*>> classes;
        const size_t number = component.type.number;
        if (number >= classes.size())
            classes.resize(number + 64);
        if (!classes[number])
            classes[number] = Class::Find(*component.type.info);
        return *classes[number];
    }

    std::vector<std::pair<const Component*, Component*>> m_Components;
};

SceneObject& CopyTree(const SceneObject& original)
{
    SceneObject& made = SceneObject::MakeDormant(original.name);
    CopyInto(made, original);
    return made;
}

Ref<SceneObject> BringToLife(SceneObject& made, const Ref<Transform>& parent)
{
    const Ref<SceneObject> result = made; // it may destroy itself as it wakes
    if (parent)
        made.transform().SetParent(parent, false);
    else
        Wake(made);
    return result;
}
}

void CopyInto(SceneObject& target, const SceneObject& source)
{
    Copier copier;
    copier.MakeTree(source, target);
    copier.FillTree();
}

void CopyFields(const Object& source, Object& target)
{
    Copier copier;
    copier.holder = &target;
    copier.Copy(Class::Of(source).fields, &source, &target);
}

Ref<Asset> CopyAsset(Ref<Asset> asset)
{
    const Class& type = Class::Of(*asset);
    Ref<Asset> made = type.New().As<Asset>();
    made->name = asset->name;
    made->origin = asset->origin;
    CopyFields(*asset, *made);
    return made;
}

Ref<SceneObject> Instantiate(Ref<SceneObject> original, Ref<Transform> parent) { return BringToLife(CopyTree(*original), parent); }

Ref<SceneObject> Instantiate(Ref<SceneObject> original, Vector3 position, Quaternion rotation, Ref<Transform> parent)
{
    SceneObject& made = CopyTree(*original);
    const Quaternion above = parent ? parent->Rotation() : Quaternion(1, 0, 0, 0);
    made.transform().SetLocalPosition(parent ? parent->ToLocalPoint(position) : position);
    made.transform().SetLocalRotation(glm::normalize(glm::conjugate(above) * rotation));
    return BringToLife(made, parent);
}
}
