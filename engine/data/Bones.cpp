#include "Bones.h"
#include "AssetFolder.h"
#include "Resources.h"

namespace engine {
REGISTER(Bones)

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
        Transform& made = SceneObject::MakeDormant(bone.object, parent).transform();
        made.SetLocalPosition(bone.offset);
        bones.push_back(made);
    }
}

namespace {
const ObjectKeyword skeletonKeyword("skeleton", [](SceneObject& object, const Yaml& name) {
    if (Ref<Skeleton> skeleton = Resources::Load<Skeleton>(name.Text()))
        object.GetOrAdd<Bones>()->Make(skeleton);
    else
        name.Error("there is no skeleton '" + std::string(name.Text()) + "'");
});

// Attaches the object to a bone of the character that contains it.
const ObjectKeyword boneKeyword("bone", [](SceneObject& object, const Yaml& name) {
    const Ref<Bones> bones = object.InParents<Bones>(true);
    if (!bones)
        return name.Error("'" + object.name + "' has no parent with a skeleton");
    if (Ref<Transform> bone = bones->Find(name.Text()))
        object.transform().SetParent(bone, false);
    else
        name.Error("there is no bone '" + std::string(name.Text()) + "'");
});
}
}
