#pragma once
#include "game/foundation/RandomSpan.h"

// A kind of object that AI players go for or avoid.
struct AIInterest {
    enum class PlayerType { Any, HoldingSomething };
    enum class InterestsMode { LAYER, TAG, LAYERNONALLOC, PLAYER };

    InterestsMode InterestMode = InterestsMode::TAG; // how such objects are recognised near the character
    LayerMask InterestsLayer;
    std::string InterestsTag;
    PlayerType PlayerMode = PlayerType::Any;
    float InterestRange = 6;  // metres
    RandomSpan InterestBoost; // random value for each object found: higher is more attractive

    RECORD(InterestMode, InterestsLayer, InterestsTag, PlayerMode, InterestRange, InterestBoost)
};

// How an AI player behaves. The AI of each control mechanic interprets these values in its own way.
struct PersonalityNPC {
    RandomSpan ButtonFrequency;                                   // seconds before each decision to press
    float HoldChance = .5f;                                       // probability of holding the button instead of tapping
    RandomSpan HoldLength;                                        // seconds
    float ReactionSpeed = 50;                                     // seconds after which jumping AI players leap even in a bad direction
    RandomSpan MemoryTime;                                        // seconds for which it keeps a chosen target
    float MarginError = 10;                                       // accepted aiming error: degrees, or the control mechanic's own unit
    float PersueMarginError = 35;                                 // degrees; accepted error while it pursues a target
    RandomSpan PursueMemoryTime;                                  // longest pursuit of a target, in seconds
    std::vector<AIInterest> PrimaryInterests, SecundaryInterests; // secondary: when no primary one is near
    bool DifferentInterestWhileHolding = false;                   // true: the …Holding interests apply while it holds an item
    float MarginErrorHolding = 10;
    std::vector<AIInterest> PrimaryInterestsHolding, SecundaryInterestsHolding;
    std::vector<AIInterest> Avoids;
    float AvoidMargin = 10;

    void RandomizeSkills() { ReactionSpeed = static_cast<float>(Random::game.Range(0, 101)); }

    RECORD(ButtonFrequency, HoldChance, HoldLength, ReactionSpeed, MemoryTime, MarginError, PersueMarginError, PursueMemoryTime,
           PrimaryInterests, SecundaryInterests, DifferentInterestWhileHolding, MarginErrorHolding, PrimaryInterestsHolding,
           SecundaryInterestsHolding, Avoids, AvoidMargin)
};
