#pragma once
#include "ServerPlayer.h"

// What an ape calls out when it begins to move in a certain way: "Ouch!" when it is hit. One speaks for all who do so at once, and says one
// thing at a time.
class Exclamations : public BRGameObject {
public:
    struct Exclamation {
        std::string Animation, Text; // what triggers it, and a key
        RECORD(Animation, Text)
    };

    void OnCreate() override;

private:
    void OnAnimation(const std::string& trigger);
    bool MustBeQuiet(const std::string& text) const;

    std::vector<Exclamation> m_Exclamations{{"Frightened", "GEN_HYPE_BOO"}};

    std::string m_Said;
    double m_SaidAt = -Infinity; // game time

    CLASS(Exclamations, BRGameObject, m_Exclamations)
};
