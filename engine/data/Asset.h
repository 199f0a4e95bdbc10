#pragma once
#include "engine/core/Core.h"

namespace engine {
// What is loaded by name and shared by all who ask for it: settings, meshes, clips, materials.
class Asset : public Object {
public:
    std::string name; // its path inside its folder

    virtual void OnLoad() {}  // all fields are read
    virtual void Prepare() {} // the heavy half: scenes call it behind the loading cover
};
}
