#include "Bones.h"

namespace engine {
Ref<Transform> Bones::Find(std::string_view bone) const
{
    const int index = skeleton ? skeleton->Find(bone) : -1;
    return index >= 0 && index < static_cast<int>(bones.size()) ? bones[index] : Ref<Transform>();
}

void Bones::Make(Ref<Skeleton> from)
{
    skeleton = from;
    bones.clear();
    for (const Skeleton::Bone& bone : from->bones) {
        SceneObject* parent = bone.parent < 0 ? object : bones[bone.parent]->object;
        Transform& made = SceneObject::MakeSilent(bone.object, parent).transform();
        made.SetLocalPosition(bone.offset);
        bones.push_back(made);
    }
}
}
