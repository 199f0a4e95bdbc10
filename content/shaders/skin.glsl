// Finds the world position of a vertex: in a rigid model, in a skinned mesh (SKIN) or in simulated hair and leaves (STRANDS).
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

#ifdef STRANDS
layout(location = 7) in vec4 strandPlace; // in world space

vec4 InWorld(vec3 local) { return vec4(strandPlace.xyz, 1.0); }
#else
vec4 InWorld(vec3 local) { return ToWorld() * vec4(local, 1.0); }
#endif
