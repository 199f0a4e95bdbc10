#include "engine/render/Display.h"
#include <gtest/gtest.h>
#include <SDL.h>

using namespace engine;

static SDL_Rect Open(bool isPhone, int number = 1)
{
    Display::Open({.isPhone = isPhone, .isBeside = true, .number = number, .isHidden = true});
    SDL_Rect window{};
    SDL_GetWindowPosition(Display::Window(), &window.x, &window.y);
    SDL_GetWindowSize(Display::Window(), &window.w, &window.h);
    return window;
}

TEST(Window, TelevisionAndPhoneWindowsFitScreenSideBySide)
{
    const SDL_Rect television = Open(false), phone = Open(true);
    SDL_Rect screen{}, both{};
    SDL_GetDisplayUsableBounds(0, &screen);
    EXPECT_FALSE(SDL_HasIntersection(&television, &phone));
    SDL_UnionRect(&screen, &television, &both);
    SDL_UnionRect(&both, &phone, &both);
    EXPECT_TRUE(SDL_RectEquals(&both, &screen));
}

TEST(Window, EachFurtherPhoneWindowOpensFurtherLeft)
{
    for (int number = 2; number <= 4; ++number)
        EXPECT_LT(Open(true, number).x, Open(true, number - 1).x) << number;
}
