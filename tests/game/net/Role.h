#pragma once
#include "engine/data/Resources.h"
#include "game/foundation/RididiEnvironment.h"

// Makes this program a phone or a host while this object exists, or gives it any build values.
class Role {
public:
    static constexpr const char *Phone = R"({"IS_CLIENT":true,"IS_DEVELOPMENT":true,"BUILD_VERSION":7})",
                                *Host = R"({"IS_CLIENT":false,"IS_DEVELOPMENT":true,"BUILD_VERSION":7,"QZ5_USE_TROPHIES":true})";

    explicit Role(std::string values) { Set(std::move(values)); }
    ~Role() { Set(Host); }

private:
    static void Set(std::string values)
    {
        static const Ref<TextFile> file = New<TextFile>();
        file->text = std::move(values);
        Resources::Add("RoleOfTest", file);
        BriBuildRuntimeEnvironment::Instance().LoadFromResources("RoleOfTest");
    }
};
