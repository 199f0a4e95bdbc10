#include "UICreditsObject.h"
#include <charconv>

REGISTER(UICreditsObject)
REGISTER(UICreditsObjectSingleColumn)
REGISTER(UICreditsObjectTwoColumns)
REGISTER(UICreditsObjectSpace)

std::optional<float> ReadCreditsNumber(std::string_view text)
{
    if (text.ends_with('\r')) // the file has Windows line endings
        text.remove_suffix(1);
    float number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size())
        return {};
    return number;
}

void UICreditsObjectTwoColumns::Init()
{
    m_Text->SetText(data);
    m_Text2->SetText(data2);
}

void UICreditsObjectSpace::Init()
{
    const std::optional<float> factor = ReadCreditsNumber(data);
    if (!factor)
        Log::Write(LogKind::Log, "Fail to parse space size", this);
    (m_Space ? m_Space : object->Get<Rectangle>())->sizeDelta.y *= factor.value_or(1);
}

float UICreditsObjectSpace::HeightWith(const std::string& text) const
{
    return UICreditsObject::HeightWith(text) * ReadCreditsNumber(text).value_or(1);
}
