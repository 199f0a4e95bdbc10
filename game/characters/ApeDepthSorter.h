#pragma once
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "game/foundation/BRMonoBehaviour.h"

class ServerPlayer;

// Component beside the level's player manager. Draws overlapping apes one in front of the other, not inside each other. An ape is more
// likely to be in front if it is nearer to the camera, has just scored, carries something, or shows its face. Only the drawn meshes move,
// towards the camera, so each ape stays at the same position on the screen.
class ApeDepthSorter : public BRGameObject {
public:
    static constexpr int order = CharactersAreInPlace;

    void OnAfterFrame() override;

private:
    struct Ape {
        Ref<ServerPlayer> player;
        Vector3 place{0};
        float before = 0;                     // sorting value: apes with a larger one are drawn in front
        float forward = 0;                    // metres by which it is drawn nearer to the camera
        float shade = 0;                      // 0 … 1: shadow of the apes in front of it
        std::vector<Ref<MeshRenderer>> moved; // including what it wears and carries

        void ComeForward(std::span<Ape> behind, const Transform& eye);
        void Show(Vector3 eye);
    };
    void FindApes();
    void Sort(const Camera& camera);

    std::vector<Ape> m_Apes; // sorted from back to front

    CLASS(ApeDepthSorter, BRGameObject)
};
