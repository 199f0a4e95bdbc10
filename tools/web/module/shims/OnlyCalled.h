// Included before the television's source files when they are compiled for phones. Phones never create the components in these files, but a
// registered component would stay in the program, with all code that it calls. So only settings are registered, which phones read, too.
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
