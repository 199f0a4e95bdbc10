#pragma once
#include "engine/data/Yaml.h"

using namespace engine;

// Changes some values of a shared settings asset while a level lasts. Its file names the asset first, then fields of the asset, including
// those inside records and vectors: `FieldOverrider: { m_OverridenClass: Rules/Pong, Duration: 60, PlayerForce.Min: 3, Wind.y: 2 }`.
class FieldOverrider : public Asset {
public:
    Ref<Asset> m_OverridenClass;

    void ApplyOverride(); // saves the current values first. Call `Restore` before you call it again
    void Restore();

    bool ReadKey(std::string_view key, const Yaml& value); // for fields that are numbers, flags, enumeration members or texts

private:
    struct Override {
        std::string field;
        std::variant<double, std::string> value;
    };
    void Write(const std::vector<Override>& overrides);

    std::vector<Override> m_Overrides, m_Originals;

    CLASS(FieldOverrider, Asset, m_OverridenClass)
};
