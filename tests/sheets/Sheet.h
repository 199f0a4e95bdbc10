#pragma once
#include "engine/core/Core.h"

// An image (or a list) for visual checks: `SHEET("hub") { ... }` writes files into sheets/ and prints their names. ./test sheet hub draws
// it.
// `words` contains the other command line arguments, so that one sheet can serve many names ("run jump land").
namespace sheets {
struct Sheet {
    std::string_view name; // "*": any name that no other sheet has
    void (*draw)(std::span<const std::string> words);
};
std::vector<Sheet>& Sheets();
struct Registered {
    Registered(const char* name, void (*draw)(std::span<const std::string>)) { Sheets().push_back({name, draw}); }
};
std::string File(std::string_view name); // "sheets/hub.png"; creates the folder
}

#define SHEET_JOIN2(a, b) a##b
#define SHEET_JOIN(a, b) SHEET_JOIN2(a, b)
#define SHEET_NAMED(function, name)                                                                                                        \
    static void function(std::span<const std::string> words);                                                                              \
    static const sheets::Registered SHEET_JOIN(function, Registered)(name, function);                                                      \
    static void function([[maybe_unused]] std::span<const std::string> words)
#define SHEET(name) SHEET_NAMED(SHEET_JOIN(Draw, __COUNTER__), name)
