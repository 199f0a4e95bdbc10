// Skins and plain meshes come in the same space.
#include "QZ5Only/fur_computeV2"
