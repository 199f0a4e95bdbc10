// Finds the world position of a vertex: in a rigid model, in a skinned mesh (SKIN) or in simulated hair and leaves (STRANDS).
layout(location = 5) in uvec4 boneIndices;
layout(location = 6) in vec4 boneWeights;

#ifdef SKIN
layout(std140) uniform Bones { mat4 bones[64]; };

mat4 ToWorld()
{
    return bones[boneIndices.x] * boneWeights.x + bones[boneIndices.y] * boneWeights.y +
           bones[boneIndices.z] * boneWeights.z + bones[boneIndices.w] * boneWeights.w;
}
#else
uniform mat4 toWorld;

mat4 ToWorld() { return toWorld; }
#endif

#ifdef STRANDS
layout(location = 7) in vec4 strandPosition; // in world space

vec4 WorldPosition(vec3 local) { return vec4(strandPosition.xyz, 1.0); }
#else
vec4 WorldPosition(vec3 local) { return ToWorld() * vec4(local, 1.0); }
#endif
