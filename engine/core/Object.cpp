#include "Object.h"
#include <cxxabi.h>
#if __has_feature(address_sanitizer)
#include <sanitizer/lsan_interface.h>
#endif

namespace engine {
// The id of the object in each slot. An id holds the slot number in its low bits and a rising serial number above them.
uint64_t* Object::s_Slots = nullptr;
uint32_t Object::s_SlotCount = 0;

namespace {
struct Slots {
    std::vector<uint64_t> ids{0}; // slot 0 stays empty, so that no id is 0
    std::vector<uint32_t> free;
    uint64_t serial = 0;
};
Slots& AllSlots()
{
    static auto* slots = new Slots; // outlives every static object
    return *slots;
}

uint64_t TakeId()
{
    Slots& slots = AllSlots();
    uint32_t slot;
    if (slots.free.empty()) {
        slot = slots.ids.size();
        if (slot > Object::SlotMask)
            throw Error("too many objects");
        slots.ids.push_back(0);
    } else {
        slot = slots.free.back();
        slots.free.pop_back();
    }
    return slots.ids[slot] = ++slots.serial << Object::SlotBits | slot;
}
}

Object::Object() : id(TakeId())
{
    s_Slots = AllSlots().ids.data();
    s_SlotCount = AllSlots().ids.size();
#if __has_feature(address_sanitizer)
    __lsan_ignore_object(this); // assets have no owner: one that is never destroyed is kept on purpose
#endif
}

Object::~Object() { InvalidateReferences(); }

void Object::InvalidateReferences()
{
    Slots& slots = AllSlots();
    const uint32_t slot = id & SlotMask;
    if (slots.ids[slot] == id) {
        slots.ids[slot] = 0;
        slots.free.push_back(slot);
    }
}

size_t Object::Count() { return AllSlots().ids.size() - 1 - AllSlots().free.size(); }

std::string ClassName(const Object& object) { return ClassName(typeid(object)); }

std::string ClassName(const std::type_info& type)
{
    int status = 0;
    char* text = abi::__cxa_demangle(type.name(), nullptr, nullptr, &status);
    std::string name = text ? text : type.name();
    std::free(text);
    for (std::string_view prefix : {"engine::", "(anonymous namespace)::"})
        if (name.starts_with(prefix))
            name.erase(0, prefix.size());
    return name;
}

void ThrowNullReference(const char* function)
{
    // "… engine::Ref<Rectangle>::operator->() const [T = Rectangle]"
    std::string_view text = function;
    const size_t at = text.rfind("T = ");
    std::string type = at == text.npos ? "reference" : std::string(text.substr(at + 4, text.find_first_of(",]", at) - at - 4));
    if (type.starts_with("engine::"))
        type.erase(0, 8);
    throw Error("null reference to a " + type + ": it was never set, or its target was destroyed");
}
}
