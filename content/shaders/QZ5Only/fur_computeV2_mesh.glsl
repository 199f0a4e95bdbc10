// The same shader, for meshes without a skin. Skinned positions are in object space, too.
#include "QZ5Only/fur_computeV2"
