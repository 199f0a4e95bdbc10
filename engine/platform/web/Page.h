#pragma once
#include "engine/core/Standard.h"

// Functions of the web page that the program can call, implemented in page.js. Texts are passed as bytes and returned through Page::Buffer.
#define BY_PAGE(result, name, ...) extern "C" __attribute__((import_module("page"), import_name(#name))) result Page_##name(__VA_ARGS__);
#define FOR_PAGE(name) __attribute__((export_name(#name)))

BY_PAGE(bool, recall, const char* name, int nameLength) // reads a preference; false if there is none
BY_PAGE(bool, remember, const char* name, int nameLength, const char* text, int textLength)
BY_PAGE(void, fact, const char* name, int nameLength) // "languages", "host", …
BY_PAGE(void, join, )
BY_PAGE(void, visit, const char* address, int length)
BY_PAGE(void, send, const uint8_t* frame, int length)
BY_PAGE(int, unsent, ) // bytes
BY_PAGE(void, leave, bool forGood)
BY_PAGE(void, edit, const char* text, int length) // shows the keyboard to edit this text; length −1 hides it
BY_PAGE(void, sound, const float* stereo, int frames)
BY_PAGE(void, vibrate, int milliseconds)
BY_PAGE(void, takePhoto, )
BY_PAGE(void, open, const char* address, int length)
BY_PAGE(void, keepAwake, )
BY_PAGE(void, handleBack, bool isWanted)

namespace engine {
struct Page {
    static std::string Fact(std::string_view name);

    static std::string TakeAnswer(); // returns and clears the text that the page wrote last
    static char* Buffer(int length); // memory for the next text that the page writes
};
}
