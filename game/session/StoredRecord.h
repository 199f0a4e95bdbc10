#pragma once
#include "engine/data/Json.h"

using namespace engine;

// Load and save a record that lasts from one run to the next. It is stored as one text. Fields that cannot be read keep their values.
// A damaged text is also kept as `name` + ".damaged", because the next save overwrites the original.
bool LoadRecord(const std::string& name, const Type& type, void* record);
void SaveRecord(const std::string& name, const Type& type, const void* record);

template<class R>
bool LoadRecord(const std::string& name, R& record) // false: nothing is stored under this name
{
    return LoadRecord(name, typeOf<R>, &record);
}
template<class R>
void SaveRecord(const std::string& name, const R& record)
{
    SaveRecord(name, typeOf<R>, &record);
}
