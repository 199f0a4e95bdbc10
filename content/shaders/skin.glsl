// Where a vertex's model stands: all of it in one place, or each part where the bones carry it.
layout(location = 5) in uvec4 bone;
layout(location = 6) in vec4 share;

#ifdef SKIN
layout(std140) uniform Bones { mat4 bones[64]; };

mat4 ToWorld()
{
    return bones[bone.x] * share.x + bones[bone.y] * share.y + bones[bone.z] * share.z + bones[bone.w] * share.w;
}
#else
uniform mat4 toWorld;

mat4 ToWorld() { return toWorld; }
#endif
