#include "Fades.h"

namespace engine {
Tween FadeTo(WidgetGroup& target, float alpha, float seconds)
{
    WidgetGroup* group = &target; // the tween ends when the group is destroyed
    return TweenValue<float>(group, [group] { return group->alpha; }, [group](float value) { group->alpha = value; }, alpha, seconds);
}
Tween ColorTo(Graphic& target, Color color, float seconds)
{
    Graphic* graphic = &target;
    return TweenValue<Color>(
        graphic, [graphic] { return graphic->color; }, [graphic](Color value) { graphic->color = value; }, color, seconds);
}
}
