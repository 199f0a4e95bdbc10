// Before the television's sources: no template on a phone names their components, and each that is registered would stay in the program
// with all that it calls. Settings are read there, too.
#pragma once
#include "engine/data/Registry.h"

template<class T>
static const engine::Class* RegisterSettings(std::string_view name)
{
    if constexpr (std::is_base_of_v<engine::Component, T>)
        return nullptr;
    else
        return &engine::detail::Registration::For<T>(name);
}

#undef REGISTER
#define REGISTER(T, ...)                                                                                                                   \
    std::span<const engine::Method> T::ListMethods() { return {}; }                                                                        \
    [[maybe_unused]] static const engine::Class* const DATA_JOIN(registered, __COUNTER__) = RegisterSettings<T>(#T);
