#pragma once
#include "Advice.h"
#include "game/level/hazards/Teleports.h"
#include "game/minigames/tug/TugNTugCoopObject.h"
#include "game/minigames/tug/TugNTugFlying.h"
#include "game/minigames/tug/TugNTugPlayer.h"
#include "game/minigames/tug/tuttugntug/TutTugNTug.h"

// "Tap to pull toward your arrow!" Players want the shield or basket where objects arrive, and pull when that position is on their arrow's
// side.
class PullAdvice : public Advice {
public:
    explicit PullAdvice(Ref<ServerPlayer> player) : m_Player(player.As<TugNTugPlayer>()) {}

    bool AsksToPress(float foreseen) override
    {
        if (!m_Player->IsAttached())
            return false;
        const Transform& shared = m_Player->Handle()->Holder->Body()->transform();
        const std::optional<Coming> next = Next(shared.Position());
        if (!next)
            return false;
        const float toArrow = shared.Right().x * (m_Player->IsRight() ? -1.f : 1.f);
        const float beside = (next->x - shared.Position().x) * toArrow; // metres
        if (next->isBeehive)
            return IsToPushAway(beside);
        constexpr float middle = .6f, half = 1.4f; // metres from a shield's centre: the end of its middle part, and its edge
        // "Both tap at once: smash!"
        return beside > middle || (HasSecondLine(*m_Player) && next->seconds < foreseen && beside > -half);
    }

private:
    struct Coming {
        float x;       // where it will arrive, as far as players can tell
        float seconds; // until it arrives
        bool isBeehive;
    };

    // The object that will arrive first.
    static std::optional<Coming> Next(Vector3 shared)
    {
        std::optional<Coming> next;
        const auto look = [&](Vector3 place, Vector3 speed, bool isBeehive) {
            constexpr float face = .9f; // metres in front of the centre, where the object is hit
            const float seconds = (shared.z - std::copysign(face, shared.z) - place.z) / speed.z;
            if (seconds > 0 && (!next || seconds < next->seconds))
                next = {Arrival(place.x, speed.x, seconds) + ThroughHole(place, speed), seconds, isBeehive};
        };
        for (const auto& thing : FindAll<TugNTugFlying>())
            if (thing->IsMoving() && (thing->object->tag == "Objective" || thing->object->tag == "Beehive"))
                look(thing->transform().Position(), thing->OldVelocity(), thing->object->tag == "Beehive");
        for (const auto& banana : FindAll<TutTugNTugBanana>())
            look(banana->transform().Position(), Forward * std::copysign(1.f, banana->transform().Position().z), false);
        return next;
    }

    // Players foresee that walls reflect the object, but not how far it will move after a long way.
    static float Arrival(float x, float speed, float seconds)
    {
        constexpr float wall = 3.5f, farAhead = 1; // `wall`: metres from the centre; `farAhead`: seconds
        x += speed * std::min(seconds, farAhead);
        return std::abs(x) > wall ? std::copysign(2 * wall, x) - x : x;
    }

    // Players have seen a ball roll into one hole and come out of the other. Returns how many metres further to the right it will be.
    static float ThroughHole(Vector3 place, Vector3 speed)
    {
        constexpr float near = .9f; // metres: from here on, the ball's edge is in the hole
        const std::vector<Ref<GenericTeleport>> holes = FindAll<GenericTeleport>();
        for (const auto& hole : holes) {
            const Vector3 way = hole->transform().Position() - place;
            const float seconds = way.z / speed.z;
            if (seconds > 0 && std::abs(Arrival(place.x, speed.x, seconds) - hole->transform().Position().x) < near)
                for (const auto& other : holes)
                    if (other != hole)
                        return other->transform().Position().x - hole->transform().Position().x;
        }
        return 0;
    }

    // "Smash them with your cushions." The player whose arrow points away from the beehive pulls.
    static bool IsToPushAway(float beside)
    {
        constexpr float mouth = 1.2f; // metres from the centre, including half a beehive
        return beside <= 0 && beside > -mouth;
    }

    Ref<TugNTugPlayer> m_Player;
};
