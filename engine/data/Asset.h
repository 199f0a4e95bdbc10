#pragma once
#include "engine/core/Core.h"

namespace engine {
// Anything that is loaded by name and shared by all callers: settings, meshes, clips, materials.
class Asset : public Object {
public:
    std::string name; // its path inside the folder of its class, such as "Rules/Pong" for settings

    virtual void OnLoad() {}  // called when all fields have been read
    virtual void Prepare() {} // the expensive part of loading: scenes call it behind the loading cover
};
}
