#pragma once
#include "Texture.h"

namespace engine {
// Nobody draws icons: they are pictures of the models, with nothing around them.
struct Portrait {
    static Bitmap Of(SceneObject& shown, int size = 256);         // all of it; a template may be shown too
    static Bitmap OfFace(SceneObject& character, int size = 256); // its head, from the front
    static Bitmap OfScene(SceneObject& scene);                    // what its own camera sees, in the television's shape
};
// As sprites they have names: `model:props/Barrel`, and of templates `face:apes/Blue` and `scene:cover/Room`.
}
