#include "Registry.h"
#include <typeindex>

namespace engine {
namespace {
detail::Registration* firstRegistration = nullptr;

// Registered here, because core/ does not know the registry.
detail::Registration& transformClass = []() -> detail::Registration& {
    static detail::Registration transform("Transform", typeid(Transform), typeid(Component), {});
    transform.component = &ComponentType::Of<Transform>();
    return transform;
}();

// All classes by name and by type. Built on first use, because registrations run in any order.
struct Registry {
    std::map<std::string_view, const Class*> byName;
    std::unordered_map<std::type_index, const Class*> byType;
    std::vector<const Class*> all;

    Registry()
    {
        for (detail::Registration* at = firstRegistration; at; at = at->next) {
            if (!byName.emplace(at->name, at).second)
                throw Error("two registered classes are named '" + std::string(at->name) + "'");
            byType.emplace(*at->info, at);
            if (at->baseOffset != 0)
                throw Error(std::string(at->name) + ": the base class named in CLASS must be the first one that it inherits from");
        }
        for (auto& [name, found] : byName) {
            Complete(const_cast<Class&>(*found));
            all.push_back(found);
        }
    }

    // Sets the base class and puts the inherited fields before the class's own.
    void Complete(Class& one)
    {
        auto& registration = static_cast<detail::Registration&>(one);
        if (!registration.fields.empty() || one.base)
            return;
        if (*registration.baseInfo != typeid(Component) && *registration.baseInfo != typeid(Asset) &&
            *registration.baseInfo != typeid(Object)) {
            const auto base = byType.find(*registration.baseInfo);
            if (base == byType.end())
                throw Error(std::string(one.name) + ": its base class has no REGISTER");
            Complete(const_cast<Class&>(*base->second));
            one.base = base->second;
            registration.allFields.assign(one.base->fields.begin(), one.base->fields.end());
            if (!one.readKey)
                one.readKey = one.base->readKey;
        }
        registration.allFields.insert(registration.allFields.end(), registration.ownFields.begin(), registration.ownFields.end());
        one.fields = registration.allFields;
    }
};

const Registry& TheRegistry()
{
    static const auto* registry = new Registry;
    return *registry;
}

// "x", "y", "z" or "w" of a vector.
FieldRef FindAxis(const Type& type, void* vector, std::string_view axis)
{
    const bool isVector = *type.info == typeid(Vector2) || *type.info == typeid(Vector3) || *type.info == typeid(Vector4);
    const size_t place = std::string_view("xyzw").find(axis);
    if (!isVector || axis.size() != 1 || place >= type.size / sizeof(float))
        return {};
    return {&typeOf<float>, static_cast<float*>(vector) + place};
}

// Finds a field, or a member inside a field, such as "PlayerForce.Min".
FieldRef FindIn(std::span<const Field> fields, void* owner, std::string_view path)
{
    const size_t dot = path.find('.');
    for (const Field& field : fields) {
        if (field.name != path.substr(0, dot))
            continue;
        if (dot == path.npos)
            return {field.type, field.AddressIn(owner)};
        if (field.type->kind == Type::Kind::Record)
            return FindIn(field.type->fields(), field.AddressIn(owner), path.substr(dot + 1));
        if (field.type->kind == Type::Kind::Shared)
            if (void* record = field.type->at(field.AddressIn(owner), 0))
                return FindIn(field.type->element->fields(), record, path.substr(dot + 1));
        return FindAxis(*field.type, field.AddressIn(owner), path.substr(dot + 1));
    }
    return {};
}
}

detail::Registration::Registration(std::string_view name, const std::type_info& info, const std::type_info& base,
                                   std::span<const Field> fields)
    : baseInfo(&base),
      ownFields(fields),
      next(std::exchange(firstRegistration, this))
{
    this->name = name.substr(name.rfind(':') + 1); // without the class or namespace that it is in
    this->info = &info;
}

const Class* Class::Find(std::string_view name)
{
    const auto& classes = TheRegistry().byName;
    const auto found = classes.find(name);
    return found == classes.end() ? nullptr : found->second;
}

const Class* Class::Find(const std::type_info& info)
{
    const auto& classes = TheRegistry().byType;
    const auto found = classes.find(info);
    return found == classes.end() ? nullptr : found->second;
}

const Class& Class::Require(const std::type_info& info)
{
    if (const Class* found = Find(info))
        return *found;
    throw Error(std::string(info.name()) + " has no REGISTER");
}

const Class& Class::Of(const Object& object) { return Require(typeid(object)); }
std::span<const Class* const> Class::All() { return TheRegistry().all; }

bool Class::Is(const Class& other) const
{
    for (const Class* at = this; at; at = at->base)
        if (at == &other)
            return true;
    return false;
}

Ref<Object> Class::New() const
{
    if (!make)
        throw Error(std::string(name) + (component ? " is a component: create it with SceneObject::Add" : " is abstract"));
    return make();
}

const Field* Class::FindField(std::string_view wanted) const
{
    for (size_t i = fields.size(); i-- > 0;) // from the end: a field may hide one of the base class
        if (fields[i].name == wanted)
            return &fields[i];
    return nullptr;
}

const Method* Class::FindMethod(std::string_view wanted) const
{
    for (const Class* at = this; at; at = at->base)
        for (const Method& method : at->methods)
            if (method.name == wanted)
                return &method;
    return nullptr;
}

FieldRef FindField(Object& object, std::string_view path) { return FindIn(Class::Of(object).fields, dynamic_cast<void*>(&object), path); }

void FieldRef::ThrowOtherType(const std::type_info& wanted) const
{
    throw Error(type ? "the field is of type " + ClassName(*type->info) + ", not " + ClassName(wanted) : "there is no such field");
}

// Calls `use` with a zero of the field's own number type.
template<class F>
static void AsOwnType(const Type& type, F&& use)
{
    const auto whole = [&](auto ifSigned, auto ifUnsigned) { type.isSigned ? use(ifSigned) : use(ifUnsigned); };
    if (type.kind == Type::Kind::Bool)
        use(bool());
    else if (type.kind == Type::Kind::Float)
        type.size == sizeof(float) ? use(float()) : use(double());
    else if (type.kind == Type::Kind::Integer || type.kind == Type::Kind::Enum) {
        if (type.size == 1)
            whole(int8_t(), uint8_t());
        else if (type.size == 2)
            whole(int16_t(), uint16_t());
        else if (type.size == 4)
            whole(int32_t(), uint32_t());
        else
            whole(int64_t(), uint64_t());
    }
}

double FieldRef::Number() const
{
    double result = 0;
    if (type)
        AsOwnType(*type, [&](auto number) {
            std::memcpy(&number, address, sizeof number);
            result = static_cast<double>(number);
        });
    return result;
}

void FieldRef::SetNumber(double wanted) const
{
    if (type && !std::isnan(wanted))
        AsOwnType(*type, [&](auto number) {
            using N = decltype(number);
            constexpr N lowest = std::numeric_limits<N>::lowest(), highest = std::numeric_limits<N>::max();
            if constexpr (std::is_same_v<N, bool>)
                number = wanted != 0;
            else
                number = wanted <= static_cast<double>(lowest)    ? lowest
                         : wanted >= static_cast<double>(highest) ? highest
                                                                  : static_cast<N>(wanted);
            std::memcpy(address, &number, sizeof number);
        });
}
}
