#pragma once
#include "Asset.h"
#include "ForEachMacro.h"
#include "Types.h"

// CLASS(Drum, BRGameObject, m_Strength, m_RestTime)
//     is the last line of a component, a settings asset or any other class that files create by name. It lists the base and the fields that
//     files set.
// REGISTER(Drum, Hit, Rest)
//     is written once, in the .cpp, with the methods that files call by name.
// RECORD(Min, Max)
//     is the last line of a struct that is used as a field. It must list inherited fields as well.

namespace engine {
// The argument of a call in a file: nothing, yes or no, a number, or text.
using Argument = std::variant<std::monostate, bool, int, float, std::string>;

struct Method {
    std::string_view name;
    bool takesNothing, takesBool, takesInt, takesFloat, takesString;
    bool (*call)(Object& on, const Argument& argument); // false when the method takes no such argument
};

// What the registry knows of a class.
struct Class {
    std::string_view name;
    const Class* base = nullptr;
    std::span<const Field> fields;            // inherited ones first
    std::span<const Method> methods;          // its own; inherited ones are found at `base`
    const ComponentType* component = nullptr; // only for components
    const std::type_info* info = nullptr;
    Object* (*make)() = nullptr;                                                        // not for components or abstract classes
    bool (*readKey)(Object& object, std::string_view key, const Yaml& value) = nullptr; // reads keys that are not fields

    static const Class* Find(std::string_view name);
    static const Class* Find(const std::type_info& info);
    static const Class& Of(const Object& object);
    template<class T>
    static const Class& Of()
    {
        return Require(typeid(T));
    }
    static std::span<const Class* const> All(); // sorted by name

    bool Is(const Class& other) const; // the same class, or derived from it
    Ref<Object> New() const;           // creates an object; for components use SceneObject::Add
    const Field* FindField(std::string_view name) const;
    const Method* FindMethod(std::string_view name) const;

private:
    static const Class& Require(const std::type_info& info);
};

// Points to a field of an object, or to a value inside that field.
struct FieldRef {
    const Type* type = nullptr;
    void* address = nullptr;

    explicit operator bool() const { return type != nullptr; }
    template<class T>
    T& As() const // throws when the field has another type
    {
        if (!type || *type->info != typeid(T))
            ThrowOtherType(typeid(T));
        return *static_cast<T*>(address);
    }
    // For numbers, bools and enumerations. Fields of other types read as 0, and writing to them does nothing.
    double Number() const;
    void SetNumber(double number) const;

private:
    [[noreturn]] void ThrowOtherType(const std::type_info& wanted) const;
};
FieldRef FindField(Object& object, std::string_view path); // "PlayerForce.Min"; empty when there is no such field

// Calls the method on every component of the object that has it and accepts the argument. The texts "yes", "3" and ".5" also fit parameters
// of type bool, int and float. Returns false when no component has the method; throws when none that has it accepts the argument.
bool Call(SceneObject& on, std::string_view method, const Argument& argument = {});

namespace detail {
// Converts only to a parameter of exactly this type, so that a number never becomes a bool.
template<class T>
struct Exactly {
    T value;
    template<class P>
        requires std::is_same_v<P, T>
    operator P() const
    {
        return value;
    }
};

// `Call` is a lambda that calls the method, so the method may be overloaded or private, and may have default arguments.
template<class T, class Call>
constexpr Method MakeMethod(std::string_view name, Call)
{
    constexpr bool nothing = std::is_invocable_v<Call, T&>, flag = std::is_invocable_v<Call, T&, Exactly<bool>>,
                   whole = std::is_invocable_v<Call, T&, Exactly<int>>, real = std::is_invocable_v<Call, T&, Exactly<float>>,
                   text = std::is_invocable_v<Call, T&, Exactly<std::string>>;
    static_assert(nothing || flag || whole || real || text,
                  "files can only call methods that take a bool, an int, a float, a std::string or nothing");
    return {name, nothing, flag, whole, real, text, [](Object& on, const Argument& argument) {
                T& self = static_cast<T&>(on);
                if constexpr (nothing)
                    if (argument.index() == 0)
                        return Call()(self), true;
                if constexpr (flag)
                    if (auto value = std::get_if<bool>(&argument))
                        return Call()(self, Exactly<bool>{*value}), true;
                if constexpr (whole)
                    if (auto value = std::get_if<int>(&argument))
                        return Call()(self, Exactly<int>{*value}), true;
                if constexpr (real)
                    if (auto value = std::get_if<float>(&argument))
                        return Call()(self, Exactly<float>{*value}), true;
                if constexpr (text)
                    if (auto value = std::get_if<std::string>(&argument))
                        return Call()(self, Exactly<std::string>{*value}), true;
                return false;
            }};
}

// One for each registered class, created before main runs.
struct Registration : Class {
    const std::type_info* baseInfo;
    std::span<const Field> ownFields;
    std::vector<Field> allFields;
    ptrdiff_t baseOffset = 0; // offset of the base class in the object: must be 0
    Registration* next;

    Registration(std::string_view name, const std::type_info& info, const std::type_info& base, std::span<const Field> fields);
    template<class T>
    static Registration& For(std::string_view name)
    {
        using Base = typename T::RegisteredBase;
        static_assert(std::is_same_v<typename T::RegisteredClass, T>, "a class with REGISTER needs its own CLASS(…)");
        static_assert(std::is_base_of_v<Object, T> && std::is_base_of_v<Base, T>);
        static Registration registration(name, typeid(T), typeid(Base), T::template ListFields<T>());
        registration.methods = T::ListMethods();
        registration.readKey = T::template KeyReader<T>();
        // The base's offset is the same at any address, so no real object is needed.
        T* const object = reinterpret_cast<T*>(alignof(std::max_align_t) * 64);
        registration.baseOffset = reinterpret_cast<char*>(static_cast<Base*>(object)) - reinterpret_cast<char*>(object);
        if constexpr (std::is_base_of_v<Component, T>)
            registration.component = &ComponentType::Of<T>();
        else if constexpr (!std::is_abstract_v<T>)
            registration.make = []() -> Object* { return new T; };
        return registration;
    }
};
}
}

#define DATA_FIELD(name) engine::Field{#name, offsetof(Self, name), &engine::typeOf<decltype(Self::name)>},
#define DATA_METHOD(name)                                                                                                                  \
    engine::detail::MakeMethod<Self>(#name, [](Self& self, auto... a) -> decltype(void(self.name(a...))) { self.name(a...); }),

// A template, so that only the file with REGISTER spends time compiling it.
#define DATA_FIELDS(...)                                                                                                                   \
    template<class Self>                                                                                                                   \
    static std::span<const engine::Field> ListFields()                                                                                     \
    {                                                                                                                                      \
        __VA_OPT__(static constexpr engine::Field fields[] = {DATA_EACH(DATA_FIELD, __VA_ARGS__)}; return fields;)                         \
        return {};                                                                                                                         \
    }

#define RECORD(...)                                                                                                                        \
public:                                                                                                                                    \
    DATA_FIELDS(__VA_ARGS__)

#define CLASS(T, Base, ...)                                                                                                                \
public:                                                                                                                                    \
    using RegisteredClass = T;                                                                                                             \
    using RegisteredBase = Base;                                                                                                           \
    DATA_FIELDS(__VA_ARGS__)                                                                                                               \
    template<class Self>                                                                                                                   \
    static auto KeyReader() -> bool (*)(engine::Object&, std::string_view, const engine::Yaml&)                                            \
    {                                                                                                                                      \
        if constexpr (requires(Self& self, std::string_view key, const engine::Yaml& value) { self.ReadKey(key, value); })                 \
            return [](engine::Object& self, std::string_view key, const engine::Yaml& value) {                                             \
                return static_cast<Self&>(self).ReadKey(key, value);                                                                       \
            };                                                                                                                             \
        else                                                                                                                               \
            return nullptr;                                                                                                                \
    }                                                                                                                                      \
    static std::span<const engine::Method> ListMethods();

#define REGISTER(T, ...)                                                                                                                   \
    std::span<const engine::Method> T::ListMethods()                                                                                       \
    {                                                                                                                                      \
        using Self [[maybe_unused]] = T;                                                                                                   \
        __VA_OPT__(static constexpr engine::Method methods[] = {DATA_EACH(DATA_METHOD, __VA_ARGS__)}; return methods;)                     \
        return {};                                                                                                                         \
    }                                                                                                                                      \
    [[maybe_unused]] static const engine::Class& DATA_JOIN(registered, __COUNTER__) = engine::detail::Registration::For<T>(#T);
