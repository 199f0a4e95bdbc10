#pragma once
#include "NetworkEvent.h"

// What is played while nobody can join, and how far it is, for whoever waits.
struct SofaNewsMessage : LevelMessage {
    static constexpr Sender sender = Sender::Host;
    std::string Text; // in the television's language; empty: nothing is played, but all places are taken
    FIELDS(Text)
};
struct SofaNewsEvent : NetworkEvent<SofaNewsMessage> {};
