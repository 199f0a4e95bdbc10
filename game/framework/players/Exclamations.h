#pragma once
#include "ServerPlayer.h"

// Shows words above an ape when certain animations start: "Ouch!" when it is hit. If several apes would say the same at the same time,
// only one does. Each ape says one thing at a time.
class Exclamations : public BRGameObject {
public:
    struct Exclamation {
        std::string Animation, Text; // animation trigger, text key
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
