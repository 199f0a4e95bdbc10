#pragma once
#include "engine/core/Core.h"

namespace engine {
class Asset;

// A complete scene whose hooks have not run yet. They run once Enter has been called. Discarding the scene before has no side effects.
class PreparedScene {
public:
    // Reads "Pong_jungle_server" from its own file or, as most themes have none, from that of "Pong_server". Null when neither exists.
    static std::shared_ptr<PreparedScene> Read(std::string_view name);
    ~PreparedScene();

    bool IsReady() const { return m_Next == m_Waiting.size(); } // all its assets are prepared
    std::span<SceneObject* const> Roots() const { return m_Roots; }
    void Enter();                      // at the end of this frame
    static std::string_view Current(); // the current scene's name, as passed to Read

    static inline double secondsPerFrame = .008; // seconds per frame for preparing the assets of waiting scenes
    static void Advance();                       // called once per frame: prepares some of these assets
    static void BecomeCurrent();                 // called by the frame loop between the old scene and the new one

private:
    PreparedScene() = default;

    std::string m_Name;
    std::vector<SceneObject*> m_Roots;
    std::vector<Ref<Asset>> m_Waiting;
    size_t m_Next = 0;
};
}
