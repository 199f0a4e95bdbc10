#include "Layers.h"
#include "Object.h"

namespace engine {
// physics/ defines which layers collide with each other.
static constexpr std::string_view layerNames[] = {"Default",
                                                  "GamePlayer",
                                                  "NoPlayerCollision",
                                                  "GroundOnlyCollision",
                                                  "PlayerTrigger",
                                                  "OnlyGamePlayerCollision",
                                                  "NoCollision",
                                                  "Player+This",
                                                  "GameplayGround",
                                                  "Wall",
                                                  "UI",
                                                  "SceneBackground"};

int Layer(std::string_view name)
{
    for (size_t i = 0; i < std::size(layerNames); ++i)
        if (layerNames[i] == name)
            return i;
    throw Error("there is no layer '" + std::string(name) + "'");
}

std::string_view LayerName(int layer) { return layer >= 0 && layer < static_cast<int>(std::size(layerNames)) ? layerNames[layer] : ""; }

LayerMask LayerMask::Of(std::initializer_list<std::string_view> names)
{
    LayerMask mask;
    for (std::string_view name : names)
        mask.bits |= 1u << Layer(name);
    return mask;
}
}
