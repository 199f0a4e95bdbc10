#include "Exclamations.h"

REGISTER(Exclamations)

void Exclamations::OnCreate()
{
    BRGameObject::OnCreate();
    object->Get<ServerPlayer>()->AnimationTriggeredEvent.Add({this, &Exclamations::OnAnimation});
}

void Exclamations::OnAnimation(const std::string& trigger)
{
    constexpr float atOnce = 1; // second
    const auto now = std::ranges::find(m_Exclamations, trigger, &Exclamation::Animation);
    const auto speaks = [&](const Ref<Exclamations>& ape) {
        return (ape == this || ape->m_Said == now->Text) && Time::game < ape->m_SaidAt + atOnce;
    };
    if (now == m_Exclamations.end() || std::ranges::any_of(FindAll<Exclamations>(), speaks))
        return;
    m_Said = now->Text;
    m_SaidAt = Time::game;
    object->Get<ServerPlayer>()->Say(now->Text);
}
