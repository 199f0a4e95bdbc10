#include "Exclamations.h"

REGISTER(Exclamations)

void Exclamations::OnCreate()
{
    BRGameObject::OnCreate();
    object->Get<ServerPlayer>()->AnimationTriggeredEvent.Add({this, &Exclamations::OnAnimation});
}

void Exclamations::OnAnimation(const std::string& trigger)
{
    const auto now = std::ranges::find(m_Exclamations, trigger, &Exclamation::Animation);
    if (now == m_Exclamations.end() || MustBeQuiet(now->Text))
        return;
    m_Said = now->Text;
    m_SaidAt = Time::game;
    object->Get<ServerPlayer>()->Say(now->Text);
}

// Somebody is just saying so, or it is still saying something else.
bool Exclamations::MustBeQuiet(const std::string& text) const
{
    constexpr float lasts = 1; // second
    const auto speaks = [&](const Ref<Exclamations>& ape) {
        return (ape == this || ape->m_Said == text) && Time::game < ape->m_SaidAt + lasts;
    };
    return std::ranges::any_of(FindAll<Exclamations>(), speaks);
}
