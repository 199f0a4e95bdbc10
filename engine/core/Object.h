#pragma once
#include "Standard.h"

namespace engine {
struct Error : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Where something is defined in a file, for error messages.
struct Origin {
    const char* file = nullptr; // lives as long as the program
    int line = 0;
};

// Base class of everything that can be destroyed while references to it remain: scene objects, components, assets.
class Object {
public:
    const uint64_t id; // increases with every object and is never reused: sort by id, never by address

    Object();
    virtual ~Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    virtual void OnDestroy() {} // components: only after OnCreate; game code also calls it directly, so a second call must be harmless

    Origin origin;
    bool isFromFile = false; // templates and assets from files are shared, so `Destroy` refuses them

    // The object with this id still exists.
    static bool Exists(uint64_t id)
    {
        const uint32_t slot = id & SlotMask;
        return slot < s_SlotCount && s_Slots[slot] == id && id != 0;
    }
    // From now on all references to this object read as null.
    void InvalidateReferences();
    static size_t Count(); // existing objects

    static constexpr int SlotBits = 24;
    static constexpr uint64_t SlotMask = (1u << SlotBits) - 1;

private:
    static uint64_t* s_Slots;
    static uint32_t s_SlotCount;
};

std::string ClassName(const Object& object);
std::string ClassName(const std::type_info& type);

[[noreturn]] void ThrowNullReference(const char* function); // "null reference to a <type>"; takes the type from the signature

// A reference to an object that may be destroyed. It then reads as null, and using it throws an Error, which the nearest callback
// boundary (`Guard`) catches.
template<class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* target)
    {
        if (target) {
            m_Target = target;
            m_Id = IdOf(target);
        }
    }
    Ref(T& target) : Ref(&target) {}
    template<class U>
        requires(!std::is_same_v<U, T> && std::is_convertible_v<U*, T*>)
    Ref(const Ref<U>& other) : m_Target(other.m_Target),
                               m_Id(other.m_Id)
    {
    }

    T* Get() const { return Object::Exists(m_Id) ? m_Target : nullptr; }
    T* operator->() const
    {
        if (!Object::Exists(m_Id)) [[unlikely]]
            ThrowNullReference(__PRETTY_FUNCTION__);
        return m_Target;
    }
    T& operator*() const { return *operator->(); }
    explicit operator bool() const { return Object::Exists(m_Id); }
    uint64_t Id() const { return m_Id; } // also after the target was destroyed

    // Null when the target is not a U.
    template<class U>
    Ref<U> As() const
    {
        T* target = Get();
        return target ? Ref<U>(dynamic_cast<U*>(target)) : Ref<U>();
    }

    // References to destroyed objects read as null, but two references are equal only if they refer to the same object.
    template<class U>
    bool operator==(const Ref<U>& other) const
    {
        return m_Id == other.Id();
    }
    bool operator==(std::nullptr_t) const { return !Object::Exists(m_Id); }
    bool operator==(const T* target) const { return Get() == target; }
    template<class U>
    std::strong_ordering operator<=>(const Ref<U>& other) const
    {
        return m_Id <=> other.Id();
    }

private:
    template<class U>
    friend class Ref;

    static uint64_t IdOf(T* target)
    {
        if constexpr (std::is_convertible_v<T*, const Object*>)
            return static_cast<const Object*>(target)->id;
        else { // an interface
            auto* object = dynamic_cast<const Object*>(target);
            return object ? object->id : 0;
        }
    }

    T* m_Target = nullptr;
    uint64_t m_Id = 0;
};

// A shared pointer to a record, which lives as long as anything refers to it. Compares by identity. Throws when used while null.
template<class T>
class Shared {
public:
    Shared() = default;
    Shared(std::nullptr_t) {}
    Shared(std::shared_ptr<T> target) : m_Target(std::move(target)) {}
    template<class U>
        requires std::is_convertible_v<U*, T*>
    Shared(const Shared<U>& other) : m_Target(other.Pointer())
    {
    }
    template<class... Args>
    static Shared Make(Args&&... args)
    {
        return Shared(std::make_shared<T>(std::forward<Args>(args)...));
    }

    T* Get() const { return m_Target.get(); }
    const std::shared_ptr<T>& Pointer() const { return m_Target; }
    T* operator->() const
    {
        if (!m_Target) [[unlikely]]
            ThrowNullReference(__PRETTY_FUNCTION__);
        return m_Target.get();
    }
    T& operator*() const { return *operator->(); }
    explicit operator bool() const { return m_Target != nullptr; }
    template<class U>
    Shared<U> As() const
    {
        return Shared<U>(std::dynamic_pointer_cast<U>(m_Target));
    }
    bool operator==(const Shared&) const = default;
    bool operator==(std::nullptr_t) const { return !m_Target; }

private:
    std::shared_ptr<T> m_Target;
};
}

template<class T>
struct std::hash<engine::Ref<T>> {
    size_t operator()(const engine::Ref<T>& ref) const { return std::hash<uint64_t>()(ref.Id()); }
};
template<class T>
struct std::hash<engine::Shared<T>> {
    size_t operator()(const engine::Shared<T>& shared) const { return std::hash<const void*>()(shared.Get()); }
};
