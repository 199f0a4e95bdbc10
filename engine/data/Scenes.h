#pragma once
#include "engine/core/Core.h"

namespace engine {
class Asset;

// A whole scene of which no hook has run. It waits until it is entered; dropping it has no effects.
class PreparedScene {
public:
    // "Pong_jungle_server", from its own file or, as most themes have none, from that of "Pong_server". None when there is neither.
    static std::shared_ptr<PreparedScene> Read(std::string_view name);
    ~PreparedScene();

    bool IsReady() const { return m_Next == m_Waiting.size(); } // all that it shows is made
    std::span<SceneObject* const> Roots() const { return m_Roots; }
    void Enter();                      // at the end of this frame
    static std::string_view Current(); // the name as it was asked for

    static inline double most = .008; // seconds of each frame for making what scenes wait for
    static void Advance();            // the frame's: does that
    static void BecomeCurrent();      // the frame's: between the old scene and the new one

private:
    PreparedScene() = default;

    std::string m_Name;
    std::vector<SceneObject*> m_Roots;
    std::vector<Ref<Asset>> m_Waiting;
    size_t m_Next = 0;
};
}
