#pragma once
// The C library has no long jumps. FreeType makes them when a font is damaged; the page comes with its own fonts, which are not.
typedef int jmp_buf;
#define setjmp(place) 0
#define longjmp(place, value) __builtin_trap()
