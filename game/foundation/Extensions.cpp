#include "Extensions.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include <unicode/locid.h>
#include <unicode/unistr.h>

Random& ShuffleNumbers()
{
    static Random numbers(Random::NewSeed());
    return numbers;
}

Ref<Transform> FindRecursive(const Transform& top, std::string_view name)
{
    if (Ref<Transform> child = top.Find(name))
        return child;
    for (const Ref<Transform>& child : top.Children())
        if (Ref<Transform> found = FindRecursive(*child, name))
            return found;
    return {};
}

std::vector<Ref<Transform>> GetChildren(const Transform& parent, bool onlyActive)
{
    std::vector<Ref<Transform>> children = parent.Children();
    if (onlyActive)
        std::erase_if(children, [](const Ref<Transform>& child) { return !child->object->OwnActive(); });
    return children;
}

void CopyLocalValuesTo(const Transform& from, Transform& to)
{
    to.SetLocalPosition(from.LocalPosition());
    to.SetLocalRotation(from.LocalRotation());
    to.SetLocalScale(from.LocalScale());
}

void SetWorldScale(Transform& target, Vector3 worldScale)
{
    target.SetLocalScale(Vector3(1));
    const Vector3 above = target.WorldScale();
    for (int i = 0; i < 3; ++i)
        if (above[i] != 0) // a parent's scale of 0 cannot be compensated
            worldScale[i] /= above[i];
    target.SetLocalScale(worldScale);
}

TransformValues LocalTransformValues(const Transform& from)
{
    return {from.object->name, from.LocalPosition(), from.LocalRotation(), from.LocalScale()};
}
TransformValues WorldTransformValues(const Transform& from)
{
    return {from.object->name, from.Position(), from.Rotation(), from.LocalScale()};
}

void SetFromLocalTransformValues(Transform& to, const TransformValues& values)
{
    to.object->name = values.Name;
    to.SetLocalPosition(values.Position);
    to.SetLocalRotation(values.Rotation);
    to.SetLocalScale(values.Scale);
}
void SetFromWorldTransformValues(Transform& to, const TransformValues& values)
{
    to.object->name = values.Name;
    to.SetPosition(values.Position);
    to.SetRotation(values.Rotation);
}

void StretchToFull(Rectangle& target)
{
    target.anchorMin = {0, 0};
    target.anchorMax = {1, 1};
    target.SetOffsetMin({0, 0});
    target.SetOffsetMax({0, 0});
    target.SetLocalScale(Vector3(1));
}

Rect FitAspectRatio(Rect rect, float aspectRatio)
{
    const Vector2 center = rect.Center();
    if (aspectRatio <= 0 || rect.height == 0)
        return rect;
    if (aspectRatio >= rect.width / rect.height)
        rect.height = rect.width / aspectRatio;
    else
        rect.width = rect.height * aspectRatio;
    return {center.x - rect.width / 2, center.y - rect.height / 2, rect.width, rect.height};
}

Rect CalcScreenRect(const Rectangle& element)
{
    const auto corners = element.WorldCorners();
    Vector3 low = corners[0], high = corners[0];
    for (const Vector3& corner : corners) {
        low = glm::min(low, corner);
        high = glm::max(high, corner);
    }
    Rect area{low.x, low.y, high.x - low.x, high.y - low.y};
    if (const auto image = element.object->Get<Image>(); image && image->keepAspect && image->picture) {
        const Vector2 size = image->picture->Size();
        area = FitAspectRatio(area, size.y > 0 ? size.x / size.y : 0);
    }
    const float z = element.Position().z;
    Vector3 from(area.x, area.y, z), to(area.x + area.width, area.y + area.height, z);
    if (const auto canvas = element.object->InParents<Canvas>(true); canvas && canvas->camera) {
        from = canvas->camera->WorldToScreen(from);
        to = canvas->camera->WorldToScreen(to);
    }
    low = glm::min(from, to);
    high = glm::max(from, to);
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

std::string ReplaceNewlinesWith(std::string text, std::string_view replacement)
{
    std::string result;
    for (size_t i = 0; i < text.size(); ++i)
        if (text[i] == '\r' || text[i] == '\n') {
            result += replacement;
            if (text[i] == '\r' && i + 1 < text.size() && text[i + 1] == '\n')
                ++i;
        } else
            result += text[i];
    return result;
}

std::string HTMLBold(const std::string& text) { return "<b>" + text + "</b>"; }
std::string HTMLColored(const std::string& text, Color color) { return "<color=#" + color.ToHex(true) + ">" + text + "</color>"; }

std::string HTMLCapitalized(const std::string& text, bool makeUppercase)
{
    icu::UnicodeString all = icu::UnicodeString::fromUTF8(text);
    all.trim();
    if (makeUppercase)
        all.toUpper(icu::Locale::getRoot()); // independent of the machine's language
    std::string result;
    for (int32_t at = 0; at < all.length();) {
        const int32_t end = all.indexOf(u' ', at) < 0 ? all.length() : all.indexOf(u' ', at);
        const icu::UnicodeString word = all.tempSubStringBetween(at, end);
        std::string plain;
        word.toUTF8String(plain);
        const size_t sign = plain.starts_with('-') || plain.starts_with('+');
        const bool isNumber = plain.size() > sign && plain.find_first_not_of("0123456789", sign) == plain.npos;
        const int32_t first = isNumber ? word.length() : word.moveIndex32(0, 1);
        std::string large, small;
        word.tempSubStringBetween(0, first).toUTF8String(large);
        word.tempSubStringBetween(first).toUTF8String(small);
        if (!large.empty())
            result += "<size=100%>" + large + "</size>";
        if (!small.empty())
            result += "<size=75%>" + small + "</size>";
        if (end < all.length())
            result += ' ';
        at = end + 1;
    }
    return result;
}

std::string HTMLTitle(const std::string& text)
{
    size_t second = std::min<size_t>(1, text.size());
    while (second < text.size() && (text[second] & 0xc0) == 0x80) // a character may have several bytes
        ++second;
    return "<uppercase>" + text.substr(0, second) + "<size=75%>" + text.substr(second);
}

Color ColorFromHex(std::string_view text)
{
    constexpr Color unreadable{0, 1, 1, 1};
    if (!text.starts_with('#')) {
        static const std::map<std::string_view, uint32_t> names{
            {"red", 0xff0000},    {"green", 0x008000}, {"blue", 0x0000ff},    {"white", 0xffffff},  {"black", 0x000000},
            {"yellow", 0xffff00}, {"cyan", 0x00ffff},  {"magenta", 0xff00ff}, {"orange", 0xffa500}, {"purple", 0x800080},
            {"grey", 0x808080},   {"gray", 0x808080},  {"silver", 0xc0c0c0},  {"maroon", 0x800000}, {"navy", 0x000080},
            {"olive", 0x808000},  {"teal", 0x008080},  {"lime", 0x00ff00},    {"aqua", 0x00ffff},   {"fuchsia", 0xff00ff}};
        const auto found = names.find(text);
        return found != names.end() ? Color::FromHex(found->second) : unreadable;
    }
    text.remove_prefix(1);
    std::string full(text);
    if (text.size() == 3 || text.size() == 4) { // short form: each digit counts twice
        full.clear();
        for (const char digit : text)
            full.append(2, digit);
    }
    return Color::Parse(full).value_or(unreadable);
}

Routine AnimateTextCount(Ref<Label> label, float from, float to, float duration, bool useUnscaledTime)
{
    const float change = to - from, speed = duration > 0 ? change / duration : 0;
    float current = duration > 0 ? from : to;
    for (;;) {
        current += speed * (useUnscaledTime ? Time::realDelta : Time::delta);
        label->SetText(std::to_string(static_cast<int64_t>(current)));
        if ((change > 0 && current >= to) || (change < 0 && current <= to))
            co_return;
        co_await NextFrame();
    }
}

static Routine DelayedActionCR(Callback<void()> action, float delay)
{
    co_await Seconds(delay);
    action();
}
static Routine RealtimeDelayedActionCR(Callback<void()> action, float delay)
{
    co_await RealSeconds(delay);
    action();
}
RoutineHandle StartDelayedAction(Component& on, Callback<void()> action, float delay)
{
    return on.StartRoutine(DelayedActionCR(std::move(action), delay));
}
RoutineHandle StartRealtimeDelayedAction(Component& on, Callback<void()> action, float delay)
{
    return on.StartRoutine(RealtimeDelayedActionCR(std::move(action), delay));
}

Vector3 GetZeroYNormalizedVector(Vector3 v) { return Normalize(Vector3(v.x, 0, v.z)); }
bool IsCloseToZeroVector(Vector3 v) { return std::abs(v.x) < .01f && std::abs(v.y) < .01f && std::abs(v.z) < .01f; }

bool IsWithinAngleFromNormal(const RayHit& hit, float angleTolerance)
{
    return Angle(hit.normal, hit.collider->transform().Up()) < angleTolerance;
}
bool IsWithinSqrDistanceFromPoint(const RayHit& hit, Vector3 point, float squaredDistance)
{
    const Vector3 between = hit.point - point;
    return glm::dot(between, between) < squaredDistance;
}
