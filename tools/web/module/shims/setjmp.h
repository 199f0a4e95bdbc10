#pragma once
// This C library has no longjmp. FreeType calls it only for damaged fonts, and the page brings its own fonts, which are intact.
typedef int jmp_buf;
#define setjmp(place) 0
#define longjmp(place, value) __builtin_trap()
