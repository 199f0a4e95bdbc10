#pragma once
#include "Texture.h"

namespace engine {
// Renders icons from the models, on a transparent background. There are no hand-drawn icons.
struct Portrait {
    static Bitmap Of(SceneObject& shown, int size = 256);         // the whole object, which can be a template
    static Bitmap OfFace(SceneObject& character, int size = 256); // its head, from the front
    static Bitmap OfScene(SceneObject& scene);                    // as seen by its own camera, 16:9
};
// They are also available as sprites: `model:props/Barrel` shows a model, `face:apes/Blue` and `scene:cover/Room` show templates.
}
