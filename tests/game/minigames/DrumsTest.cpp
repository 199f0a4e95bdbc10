#include "engine/physics/Physics.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/framework/contacts/BouncePlayerOnCollision.h"
#include "game/minigames/launch/long/LongPlayer.h"
#include "tests/game/framework/PlayersTest.h"

// The objects that throw players in each game, also lying and upside down.
struct DrumsTest : PlayersTest {
    const Vector3 weight = Physics::gravity;

    ~DrumsTest() override { Physics::gravity = weight; }

    // How fast a player leaves the drum's skin, in metres per second.
    Vector3 ThrowSpeed(const Ref<BouncePlayerOnCollision>& drum, float force)
    {
        RunSeconds(.5); // a drum does not throw the same player again at once
        FindField(*drum, "m_ExtraForceSpan").As<Vector2>() = Vector2(force);
        ServerPlayer& player = *players->GetPlayerFromGuid<ServerPlayer>("a");
        if (dynamic_cast<LongPlayer*>(&player))
            player.ChangeState(GolfShootingPlayer::IN_AIR);
        RigidBody& body = *player.MovableRoot();
        body.Stop();
        for (const Muscle& muscle : player.Puppet->Rig()->muscles) // limbs that still move would pull at the body
            muscle.body->Stop();
        const Vector3 away = body.WithoutFrozenAxes(drum->transform().Up() + Right * .01f);
        const ContactPoint point{.position = body.Position(), .normal = Normalize(away)};
        drum->OnContactStart({.collider = body.object->Get<Collider>(),
                              .body = body,
                              .object = body.object,
                              .relativeVelocity = point.normal * -10.f,
                              .points = std::span(&point, 1)});
        Run();
        return body.Velocity();
    }
};

TEST_F(DrumsTest, UpsideDownDrumsThrowPlayersLessStrongly)
{
    Random::Seed(1); // limbs swing, and affect the result a little
    Join("a");
    // Never starts the same game twice in a row: the second start would go unnoticed.
    const std::vector<std::pair<std::string, std::string>> drums{{"Floater", "FloaterBongo"},        {"Basket", "BasketBouncingBongo"},
                                                                 {"Floater", "FloaterBouncePlayer"}, {"Basket", "BasketBouncingPlant"},
                                                                 {"Long", "LongBongoExtraForce"},    {"Jumper", "JumperBongoExtraForce"}};
    for (const auto& [game, kind] : drums) {
        SCOPED_TRACE(kind);
        Write("templates/test/" + kind, "BoxCollider:\n" + kind + ":");
        Write("scenes/" + game + "_jungle_server", "from: " + game + "_server\n/" + game + ": { +/Lies: { from: test/" + kind +
                                                       ", at: 0 90 0 }, +/Hangs: { from: test/" + kind + ", at: 0 95 0, turn: 180 0 0 } }");
        Play(game, ETheme::JUNGLE);
        RunSeconds(.5);
        Physics::gravity = Vector3(0);
        const auto drum = [&](const char* name) {
            return Find<BaseSceneContext>()->transform().Find(name)->object->Get<BouncePlayerOnCollision>();
        };
        const float strength = game == "Floater" ? 6 : 60; // swimmers weigh little
        const auto push = [&](const char* name) { return glm::distance(ThrowSpeed(drum(name), strength), ThrowSpeed(drum(name), 0)); };
        push("Lies"); // after this push, the player no longer stands
        // The smaller of two pushes, because a sling may release the player during one of them.
        const auto pure = [&](const char* name) { return std::min(push(name), push(name)); };
        const float lying = pure("Lies"), hanging = pure("Hangs");
        EXPECT_GT(lying, 2);
        EXPECT_NEAR(hanging / lying, .75f, .12f);
        Physics::gravity = weight;
    }
}
