#include "Skeleton.h"

namespace engine {
int Skeleton::Find(std::string_view bone) const
{
    for (size_t i = 0; i < bones.size(); ++i)
        if (bones[i].name == bone || bones[i].object == bone || bones[i].joint == bone)
            return static_cast<int>(i);
    return -1;
}

std::vector<int> Skeleton::FindAll(std::string_view name) const
{
    if (const int one = Find(name); one >= 0)
        return {one};
    const int left = Find(std::string(name) + "L"), right = Find(std::string(name) + "R");
    return left >= 0 && right >= 0 ? std::vector{left, right} : std::vector<int>();
}
}
