#pragma once
#include "game/foundation/RandomSpan.h"

// A kind of thing that a computer player looks at.
struct AIInterest {
    enum class PlayerType { Any, HoldingSomething };
    enum class InterestsMode { LAYER, TAG, LAYERNONALLOC, PLAYER };

    InterestsMode InterestMode = InterestsMode::TAG; // how it is found near the character
    LayerMask InterestsLayer;
    std::string InterestsTag;
    PlayerType PlayerMode = PlayerType::Any;
    float InterestRange = 6;  // metres
    RandomSpan InterestBoost; // drawn for each thing that is found: how much more attractive it is than others

    RECORD(InterestMode, InterestsLayer, InterestsTag, PlayerMode, InterestRange, InterestBoost)
};

// How a computer player behaves. Each control mechanic's own reads it in its own way.
struct PersonalityNPC {
    RandomSpan ButtonFrequency;   // seconds before each decision to press
    float HoldChance = .5f;       // that it holds and does not tap
    RandomSpan HoldLength;        // seconds
    float ReactionSpeed = 50;     // 0 … 100
    RandomSpan MemoryTime;        // seconds for which it keeps to what it has chosen
    float MarginError = 10;       // it takes aim for good enough within this: degrees, or what the mechanic measures
    float PersueMarginError = 35; // … while it pursues somebody
    RandomSpan PursueMemoryTime;  // seconds
    std::vector<AIInterest> PrimaryInterests, SecundaryInterests; // the second ones when none of the first is near
    bool DifferentInterestWhileHolding = false;                   // then these take their place
    float MarginErrorHolding = 10;
    std::vector<AIInterest> PrimaryInterestsHolding, SecundaryInterestsHolding;
    std::vector<AIInterest> Avoids;
    float AvoidMargin = 10;

    void RandomizeSkills() { ReactionSpeed = static_cast<float>(Random::game.Range(0, 101)); }

    RECORD(ButtonFrequency, HoldChance, HoldLength, ReactionSpeed, MemoryTime, MarginError, PersueMarginError, PursueMemoryTime,
           PrimaryInterests, SecundaryInterests, DifferentInterestWhileHolding, MarginErrorHolding, PrimaryInterestsHolding,
           SecundaryInterestsHolding, Avoids, AvoidMargin)
};
