#pragma once
#include "engine/render/Camera.h"
#include "game/foundation/BRMonoBehaviour.h"

class ServerPlayer;

// On a level's players. Apes that meet in the picture step aside there, until no head is behind or before another ape. Their bodies stay
// where they are, and their pictures come back as soon as there is room.
class ElbowRoom : public BRGameObject {
public:
    static constexpr int order = 140; // the ragdolls have shown the apes by then; whoever else moves pictures comes later

    void OnAfterFrame() override;

private:
    struct Ape {
        Ref<ServerPlayer> player;
        Vector3 speed{0}; // metres a second

        Vector2 head{0}, belly{0}, beside{0}; // metres in the picture: where they are without others; how far aside it is seen now
        Vector2 wanted{0};                    // … and should be
        float size = 1;
        bool stays = false;           // it holds on to something
        Vector3 right{0}, upwards{0}; // ways in the world that lead there; upwards there may be none

        void Find(const Camera& camera, float depth);
        void GoBy(Vector2 way);
        void KeepInside(const Camera& camera); // the picture, the floor and the walls
        void Show();
    };
    void FindApes();
    static void Part(Ape& one, Ape& other);

    std::vector<Ape> m_Apes;

    CLASS(ElbowRoom, BRGameObject)
};
