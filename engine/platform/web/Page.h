#pragma once
#include "engine/core/Standard.h"

// What the page does for the program; the other half is page.js. Texts go there as bytes, and come back by Page::Room.
#define BY_PAGE(result, name, ...) extern "C" __attribute__((import_module("page"), import_name(#name))) result Page_##name(__VA_ARGS__);
#define FOR_PAGE(name) __attribute__((export_name(#name)))

BY_PAGE(bool, recall, const char* name, int nameLength) // a preference; false when there is none
BY_PAGE(bool, remember, const char* name, int nameLength, const char* text, int textLength)
BY_PAGE(void, fact, const char* name, int nameLength) // "languages", "host", …
BY_PAGE(void, join, )
BY_PAGE(void, visit, const char* address, int length)
BY_PAGE(void, send, const uint8_t* frame, int length)
BY_PAGE(int, unsent, ) // bytes
BY_PAGE(void, leave, bool forGood)
BY_PAGE(void, edit, const char* text, int length) // shows the keyboard for it; length −1: hides it
BY_PAGE(void, sound, const float* stereo, int frames)
BY_PAGE(void, vibrate, int milliseconds)
BY_PAGE(void, takePhoto, )
BY_PAGE(void, open, const char* address, int length)
BY_PAGE(void, keepAwake, )
BY_PAGE(void, keepBack, bool isWanted)

namespace engine {
struct Page {
    static std::string Fact(std::string_view name);

    static std::string TakeAnswer(); // the text that the page has written last
    static char* Room(int length);   // where it writes the next one
};
}
