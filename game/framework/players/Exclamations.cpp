#include "Exclamations.h"
#include "game/framework/level/GameStateBase.h"

REGISTER(Exclamations)

void Exclamations::OnCreate()
{
    BRGameObject::OnCreate();
    object->Get<ServerPlayer>()->AnimationTriggeredEvent.Add({this, &Exclamations::OnAnimation});
}

void Exclamations::OnAnimation(const std::string& trigger)
{
    const Ref<ServerPlayer> player = object->Get<ServerPlayer>();
    const auto now = std::ranges::find(m_Exclamations, trigger, &Exclamation::Animation);
    const Ref<GameStateBase> game = player->sceneContext->GameState();
    if (now == m_Exclamations.end() || (game && game->IsTimeUp()) || MustBeQuiet(now->Text)) // silent once the time is up
        return;
    m_Said = now->Text;
    m_SaidAt = Time::game;
    player->Say(now->Text);
}

// True if any ape is just saying the same text, or if this ape is still speaking.
bool Exclamations::MustBeQuiet(const std::string& text) const
{
    constexpr float lasts = 1; // second
    const auto speaks = [&](const Ref<Exclamations>& ape) {
        return (ape == this || ape->m_Said == text) && Time::game < ape->m_SaidAt + lasts;
    };
    return std::ranges::any_of(FindAll<Exclamations>(), speaks);
}
