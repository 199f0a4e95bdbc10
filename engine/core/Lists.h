#pragma once
#include "Standard.h"

namespace engine {
template<class List, class Value>
bool Contains(const List& list, const Value& value)
{
    return std::find(std::begin(list), std::end(list), value) != std::end(list);
}
}
