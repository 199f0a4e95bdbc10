#pragma once
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "game/foundation/BRMonoBehaviour.h"

class ServerPlayer;

// On a level's players. Apes that meet are seen one before the other, not inside each other: whoever has just scored comes first, then
// whoever carries something, then whoever shows its face. Only their pictures move, towards whoever looks, so each stays where it is seen.
class HeapSorter : public BRGameObject {
public:
    static constexpr int order = CharactersAreInPlace;

    void OnAfterFrame() override;

private:
    struct Ape {
        Ref<ServerPlayer> player;
        Vector3 place{0};
        float before = 0;                     // others, the more the larger
        float forward = 0;                    // metres by which its picture is nearer
        float shade = 0;                      // 0 … 1: of whoever is before it
        std::vector<Ref<MeshRenderer>> moved; // with all that it wears and carries

        void ComeForward(std::span<Ape> behind, const Transform& eye);
        void Show(Vector3 eye);
    };
    void FindApes();
    void Sort(const Camera& camera);

    std::vector<Ape> m_Apes; // each is seen before those that stand before it here

    CLASS(HeapSorter, BRGameObject)
};
