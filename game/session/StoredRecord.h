#pragma once
#include "engine/data/Json.h"

using namespace engine;

// A record that lasts from one run to the next, as one stored text. What cannot be read of it keeps its value; a damaged text is kept
// under a second name before the record is saved over it.
bool LoadRecord(const std::string& name, const Type& type, void* record);
void SaveRecord(const std::string& name, const Type& type, const void* record);

template<class R>
bool LoadRecord(const std::string& name, R& record) // false: there is none
{
    return LoadRecord(name, typeOf<R>, &record);
}
template<class R>
void SaveRecord(const std::string& name, const R& record)
{
    SaveRecord(name, typeOf<R>, &record);
}
