// Reads the lines that position a rectangle in a file, `x: left 64 300` and `y: top 44 128`, and its `pivot` for rotation and scaling.
#include "engine/data/AssetFolder.h"
#include "Rectangle.h"

namespace engine {
static Rectangle& RectangleOf(SceneObject& object)
{
    if (!object.transform().IsRectangle()) {
        object.Add<Rectangle>();
        auto& made = static_cast<Rectangle&>(object.transform());
        made.hasX = made.hasY = false;
    }
    return static_cast<Rectangle&>(object.transform());
}

// `near` is the word for the side whose anchor is 0. Two numbers follow the word: distance and length, or the distances from both sides.
static bool ReadPosition(Rectangle& rectangle, int axis, const Yaml& value, std::string_view near, std::string_view far,
                         std::string_view both)
{
    const std::string_view words = value.Text();
    const size_t space = std::min(words.find(' '), words.size());
    const std::string_view side = words.substr(0, space);
    const std::string numbers(words.substr(space));
    float a, b;
    char rest;
    if (std::sscanf(numbers.c_str(), "%f %f %c", &a, &b, &rest) != 2)
        return false;
    float from, to, min, max; // anchors (from, to) and the corners' offsets from them (min, max)
    if (side == near)
        from = to = 0, min = a, max = a + b;
    else if (side == far)
        from = to = 1, min = -a - b, max = -a;
    else if (side == "center")
        from = to = .5f, min = a - b / 2, max = a + b / 2;
    else if (side == both)
        from = 0, to = 1, min = axis ? b : a, max = axis ? -a : -b; // `tall` gives the distance from the top first
    else
        return false;
    rectangle.anchorMin[axis] = from;
    rectangle.anchorMax[axis] = to;
    rectangle.sizeDelta[axis] = max - min;
    rectangle.anchoredPosition[axis] = min + (max - min) * rectangle.pivot[axis];
    return true;
}

static const ObjectKeyword x("x", [](SceneObject& object, const Yaml& value) {
    Rectangle& rectangle = RectangleOf(object);
    rectangle.hasX = true;
    if (!ReadPosition(rectangle, 0, value, "left", "right", "wide"))
        value.Error("cannot read this position; write x: left 64 300, right 64 300, center 0 300 or wide 48 48");
});
static const ObjectKeyword y("y", [](SceneObject& object, const Yaml& value) {
    Rectangle& rectangle = RectangleOf(object);
    rectangle.hasY = true;
    if (!ReadPosition(rectangle, 1, value, "bottom", "top", "tall"))
        value.Error("cannot read this position; write y: top 44 128, bottom 44 128, center 0 128 or tall 0 0");
});
static const ObjectKeyword pivot("pivot", [](SceneObject& object, const Yaml& value) {
    Rectangle& rectangle = RectangleOf(object);
    const Vector2 min = rectangle.OffsetMin(), max = rectangle.OffsetMax();
    value.Read(rectangle.pivot);
    rectangle.SetOffsets(min, max);
});
}
