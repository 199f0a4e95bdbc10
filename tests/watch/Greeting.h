#pragma once
#include "engine/ui/Graphic.h"
#include "game/camera/AreaBelowScores.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/framework/level/GameStateBase.h"
#include "game/framework/players/ServerPlayerManager.h"

// Checks how a game begins: players on the sofa first look for their ape, and then for where to go.
class Greeting {
public:
    explicit Greeting(std::function<void(const std::string& trouble)> note) : m_Note(std::move(note)) {}

    void Look(const GameStateBase& game, const ServerPlayerManager& manager, float passed)
    {
        if (game.sceneContext->Config()->IsTutorial())
            return;
        if (game.IsInState(GameStateBase::INTRO_TO_GAME))
            LookAtApes(manager, passed);
        else if (m_Passed > 0)
            Judge();
    }

private:
    void LookAtApes(const ServerPlayerManager& manager, float passed)
    {
        m_Passed += passed;
        for (const Ref<ServerPlayer>& player : manager.Players())
            m_Faces[player].push_back(IsSeenWhole(*player, manager) ? player->AvatarView->FaceInPicture()->height : 0);
        if (m_Passed < IntroHelper::GetIntroDuration(EIntroType::Group) - GameStateBase::ROUND_COUNTDOWN_DURATION)
            m_ViewWhenReady = View();
    }

    // Each ape must have been seen for a while, larger than in play, and the camera must already be where it is in play.
    void Judge()
    {
        constexpr size_t longEnough = 7;             // samples, ten per second; not all, because a twirling ape turns its back for a moment
        constexpr float larger = 1.25f, least = .1f; // `larger`: times the face's height in play; `least`: share of the image height
        for (auto& [player, faces] : m_Faces) {
            const auto face = player->AvatarView->FaceInPicture();
            const float inPlay = face ? face->height : 0;
            std::ranges::sort(faces, std::greater());
            const float seen = faces.size() < longEnough ? 0 : faces[longEnough - 1];
            if (seen < std::max(least, larger * inPlay))
                m_Note(Format("the face of player {0} is too small before the game: {1:0.000} of the image's height, in play {2:0.000}",
                              player->PlayerID, seen, inPlay));
        }
        if (glm::distance(View().first, m_ViewWhenReady.first) > .1f || glm::dot(View().second, m_ViewWhenReady.second) < .9999f)
            m_Note("the camera still moves during the countdown");
        m_Passed = 0;
    }

    static std::pair<Vector3, Vector3> View()
    {
        const Transform& view = Camera::Main()->transform();
        return {view.Position(), view.Forward()};
    }

    // True if the ape's face is turned to the camera, is below the scores and is hidden by neither texts nor another ape.
    static bool IsSeenWhole(const ServerPlayer& player, const ServerPlayerManager& manager)
    {
        const Vector3 eye = View().first;
        const PlayerAvatarView& ape = *player.AvatarView;
        const std::optional<Rect> face = ape.FaceInPicture();
        if (!face || face->x < 0 || face->x + face->width > 1 || face->y < 0 || face->y + face->height > AreaBelowScores::Top ||
            ape.ShowsFaceTo(eye) < .3f)
            return false;
        const auto isBefore = [&](const Ref<ServerPlayer>& other) {
            const std::optional<Rect> body = other->AvatarView->BodyInPicture();
            return other.Get() != &player && body && Overlap(*face, *body) &&
                   glm::distance(eye, other->AvatarView->Hip()) < glm::distance(eye, ape.Hip());
        };
        const auto isAbove = [&](const Ref<Graphic>& words) {
            return (words->object->name == "Versus" || words->object->name == "Round start") && Overlap(*face, InPicture(*words));
        };
        return std::ranges::none_of(manager.Players(), isBefore) && std::ranges::none_of(FindAll<Graphic>(), isAbove);
    }

    static Rect InPicture(const Graphic& graphic)
    {
        const auto corners = static_cast<Rectangle&>(graphic.transform()).WorldCorners();
        const Vector2 least = Vector2(corners[0]) / Vector2(Display::size), most = Vector2(corners[2]) / Vector2(Display::size);
        return {least.x, least.y, most.x - least.x, most.y - least.y};
    }

    static bool Overlap(const Rect& a, const Rect& b)
    {
        return a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;
    }

    std::function<void(const std::string&)> m_Note;
    float m_Passed = 0;                                      // seconds
    std::map<Ref<ServerPlayer>, std::vector<float>> m_Faces; // face heights in each sample; 0: not fully visible
    std::pair<Vector3, Vector3> m_ViewWhenReady;             // position and direction of the camera
};
