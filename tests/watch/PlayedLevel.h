#pragma once
#include "engine/data/Files.h"
#include "engine/physics/Physics.h"
#include "engine/render/Display.h"
#include "game/camera/AreaBelowScores.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/debug/LevelRun.h"
#include "game/framework/level/GameStateBase.h"
#include "game/ui/host/AnnouncementPlate.h"
#include "Greeting.h"
#include "LateCheers.h"
#include "Leaving.h"
#include "tests/people/Thumb.h"
#include <csignal>
#include <set>
#include <sys/time.h>
#include <sys/wait.h>
#include <unistd.h>

// The catalogue's games and tutorials that have a scene. Reads only names, because tests are listed before anything else is set up.
inline std::set<std::string> LevelsWithScenes()
{
    const std::string catalogue = Files::Read("settings/Rules/EnabledGames.yaml").value_or("");
    std::set<std::string> levels;
    for (const std::string& file : Files::List("scenes", ".yaml")) {
        const size_t start = std::strlen("scenes/");
        const std::string level = file.substr(start, file.find('_') - start);
        if (file.ends_with("_server.yaml") && catalogue.find("levelName: " + level + ",") != std::string::npos && level != "Wrap" &&
            level != "Board")
            levels.insert(level);
    }
    return levels;
}

// The results of a level that was played to its end.
struct PlayedLevel {
    float length = 0;            // seconds of play
    std::array<int, 4> points{}; // in joining order
    std::array<int, 4> stars{};  // in joining order
    std::array<EPlayerTeam, 4> team{EPlayerTeam::None, EPlayerTeam::None, EPlayerTeam::None, EPlayerTeam::None};
    Thumb::Habits habits{};       // who plays, in joining order
    std::array<float, 4> start{}; // start positions in joining order, in metres to the right as the camera sees it
    int presses = 0;

    // The longest waits, in seconds of play
    float idle = 0;       // a player could not use the button
    float flight = 0;     // the same while the ape was flying: this is exciting to watch, so it is not counted as idle
    float scoreless = 0;  // no player scored a point
    float stillBall = -1; // no ball moved; −1: the level has no ball

    // Seconds in which an ape was not fully visible, summed over all apes
    float behindScores = 0;    // behind the scores or above the image
    float besideView = 0;      // left, right or below the image
    float ballBehindApes = -1; // the ball's centre was hidden by apes; −1: the level has no ball
    float tangled = 0;         // an ape was in front of another one's belly
    float behindWords = 0;     // a face was hidden by a pop-up text, summed over all faces

    std::string troubles; // one per line

    int Most() const { return *std::ranges::max_element(points); }
    size_t SeatOf(Thumb::Habit habit) const { return std::ranges::find(habits, habit) - habits.begin(); } // 4: no player has it
};

// Plays one level in its own process and without drawing, so that a crash or a hang does not stop the other tests.
// Tutorials wait for human players, so all four players there have phones, and nobody presses their buttons.
class LevelProcess {
public:
    enum class Until {
        End,
        Sofa // all players leave for the sofa as soon as a looping sound plays, or after six seconds of play
    };

    LevelProcess(const std::string& level, ETheme theme, uint64_t seed, Until until = Until::End, Thumb::Habits habits = {})
        : m_Habits(habits)
    {
        int ends[2];
        if (pipe(ends) != 0)
            throw Error("cannot create a pipe to the level's process");
        std::fflush(nullptr);
        id = fork();
        if (id != 0) {
            close(ends[1]);
            m_From = ends[0];
            return;
        }
        const itimerval computing{.it_interval = {}, .it_value = {.tv_sec = tooLong, .tv_usec = 0}};
        setitimer(ITIMER_PROF, &computing, nullptr);
        alarm(tooStill);
        const PlayedLevel played = Play(level, theme, seed, until, habits);
        const std::string text = played.troubles.substr(0, 8000);
        const bool isWritten = write(ends[1], &played, figures) == ssize_t(figures) && write(ends[1], text.data(), text.size()) >= 0;
        _exit(isWritten ? 0 : 1);
    }

    // Waits until the process has ended.
    PlayedLevel Result()
    {
        PlayedLevel played;
        std::string text;
        char part[4096];
        for (ssize_t count; (count = read(m_From, part, sizeof part)) > 0;)
            text.append(part, count);
        close(m_From);
        int status = 0;
        waitpid(id, &status, 0);
        if (text.size() >= figures)
            std::memcpy(static_cast<void*>(&played), text.data(), figures);
        played.habits = m_Habits; // known even if the process crashed
        played.troubles = text.size() >= figures ? text.substr(figures) : "";
        const int signal = WIFSIGNALED(status) ? WTERMSIG(status) : 0;
        if (signal == SIGPROF || signal == SIGALRM)
            played.troubles += "the level hangs\n";
        else if (signal != 0)
            played.troubles += "the level crashes: " + std::string(strsignal(signal)) + "\n";
        else if (status != 0) // sanitizers end a process like this
            played.troubles += "the level's process ends with an error\n";
        return played;
    }

private:
    static constexpr size_t figures = offsetof(PlayedLevel, troubles); // size of the plain numbers at the beginning
    static constexpr int tooLong = 120;         // seconds of CPU time, so that a busy machine does not look like a hang
    static constexpr unsigned tooStill = 1800;  // seconds of real time, for a process that only waits
    static constexpr double longestLevel = 300; // seconds since the level was shown

    static PlayedLevel Play(const std::string& level, ETheme theme, uint64_t seed, Until until, Thumb::Habits habits);

    pid_t id = 0;
    int m_From = -1;
    Thumb::Habits m_Habits;
};

// Watches a level while it is played.
class LevelWatch {
public:
    LevelWatch()
    {
        Log::toTerminal = false;
        Log::lines.Add([this](const LogLine& line) {
            if (line.text.find("Cannot save") != std::string::npos || line.text.find("Trophy manager") != std::string::npos)
                return;                                                        // expected: nothing is installed here
            const bool isMisspelt = line.text.starts_with("The controller '"); // a name that the animation controller does not know
            if (line.kind == LogKind::Error || line.kind == LogKind::Exception || isMisspelt)
                Note(line.text);
        });
        BREvents::AddListener<GubboButtonDownMessageEvent>([this](const GubboButtonDownMessageEvent&) { played.presses += m_IsPlaying; });
        BREvents::AddListener<OnPlayerPointsChangedEvent>([this](const OnPlayerPointsChangedEvent&) { m_Scoreless = 0; });
    }

    void Note(const std::string& trouble)
    {
        std::string line = trouble.substr(0, trouble.find('\n'));
        if (const size_t message = line.find("</b> "); message != std::string::npos) // without time and colour tags
            line = line.substr(message + 5, line.rfind("</color>") - message - 5);
        line = line.substr(0, line.find(" (for the ")) + "\n"; // without "(for the 10th time)"
        if (played.troubles.find(line) == std::string::npos)
            played.troubles += line;
    }

    void Look(float passed)
    {
        const auto game = Find<GameStateBase>();
        const auto manager = Find<ServerPlayerManager>();
        if (!game || !manager)
            return;
        for (const Ref<ServerPlayer>& player : manager->Players())
            LookAt(*player);
        m_Greeting.Look(*game, *manager, passed);
        m_LateCheers.Look(*game);
        m_IsPlaying = game->IsInState(GameStateBase::GAMEPLAY);
        if (!m_IsPlaying)
            return;
        if (played.length == 0)
            NoteStart(*manager);
        played.length += passed;
        for (const Ref<ServerPlayer>& player : manager->Players())
            WaitForButton(*player, passed);
        for (const Ref<ServerPlayer>& player : manager->Players()) {
            Miss(*player, passed);
            played.tangled += IsTangled(*player, *manager) ? passed : 0;
        }
        for (const auto& ape : FindAll<PlayerAvatarView>())
            played.behindWords += IsBehindWords(*ape) ? passed : 0;
        Wait(m_Scoreless, passed, true, played.scoreless);
        if (const auto ball = FastestBall()) {
            Wait(m_StillBall, passed, glm::length(ball->Velocity()) < .3f, played.stillBall);
            played.ballBehindApes = std::max(played.ballBehindApes, 0.f) + (IsBehindApes(*ball) ? passed : 0);
        }
    }

    PlayedLevel played;

private:
    static void Wait(float& since, float passed, bool waits, float& longest)
    {
        since = waits ? since + passed : 0;
        longest = std::max(longest, since);
    }

    void WaitForButton(const ServerPlayer& player, float passed)
    {
        const bool waits = !player.PlayerInputEnabled || !Thumb::MayPress(player), flies = Flies(player);
        auto& [idle, flight] = m_WithoutButton.at(player.PlayerID);
        Wait(idle, flies ? 0 : passed, waits, played.idle);
        Wait(flight, flies ? passed : 0, waits, played.flight);
    }

    void NoteStart(const ServerPlayerManager& manager)
    {
        constexpr float behind = .01f; // an ape behind another one counts as slightly further right
        const Transform& view = Camera::Main()->transform();
        for (const Ref<ServerPlayer>& player : manager.Players())
            played.start.at(player->PlayerID) = glm::dot(player->transform().Position(), view.Right() + view.Forward() * behind);
    }

    void Miss(const ServerPlayer& player, float passed)
    {
        constexpr float half = .4f; // metres: more than half the size of an unscaled ape
        const Ref<Camera> camera = Camera::Main();
        if (!camera || !player.VisualsCenter || !player.VisualsCenter->object->IsActive())
            return;
        const float size = half * player.Puppet->Root()->WorldScale().y;
        const Vector3 middle = player.VisualsCenter->Position(), up = camera->transform().Up() * size,
                      right = camera->transform().Right() * size;
        if (!AreaBelowScores::Contains(middle + up))
            played.behindScores += passed;
        else if (camera->WorldToViewport(middle - up).y < 0 || camera->WorldToViewport(middle - right).x < 0 ||
                 camera->WorldToViewport(middle + right).x > 1)
            played.besideView += passed;
    }

    // True if its belly and another ape's belly overlap in the image.
    static bool IsTangled(const ServerPlayer& player, const ServerPlayerManager& manager)
    {
        constexpr float belly = .6f; // metres wide, for an unscaled ape
        const auto isThere = [](const ServerPlayer& one) { return one.VisualsCenter && one.VisualsCenter->object->IsActive(); };
        const Ref<Camera> camera = Camera::Main();
        return camera && isThere(player) && std::ranges::any_of(manager.Players(), [&](const Ref<ServerPlayer>& other) {
                   if (other.Get() == &player || !isThere(*other))
                       return false;
                   const Vector3 way = other->VisualsCenter->Position() - player.VisualsCenter->Position();
                   const Vector3 seen = way - camera->transform().Forward() * glm::dot(way, camera->transform().Forward());
                   return glm::length(seen) < belly * player.Puppet->Root()->WorldScale().y;
               });
    }

    // Tests the centre of the face.
    static bool IsBehindWords(const PlayerAvatarView& ape)
    {
        const auto face = ape.FaceInPicture();
        return face && std::ranges::any_of(FindAll<AnnouncementPlate>(), [&](const Ref<AnnouncementPlate>& words) {
                   return words->ScreenRect().Contains(face->Center() * Vector2(Display::size));
               });
    }

    void LookAt(const ServerPlayer& player)
    {
        const size_t place = player.PlayerID;
        if (const int points = player.playerData->PointsCount()) // points are reset before the level is unloaded
            played.points.at(place) = points;
        played.stars.at(place) = std::max(played.stars.at(place), player.playerData->StarsCount());
        const auto config = player.sceneContext->Config();
        played.team.at(place) = config && config->Minigame().IsTeamGame ? player.Team : EPlayerTeam::None;
    }

    // True after the ape was shot or thrown, until it comes to rest.
    static bool Flies(const ServerPlayer& player)
    {
        constexpr float rests = 1; // metres per second
        return player.Puppet->IsInState(EBasePuppetState::Unpinned) && glm::length(player.MovableRoot()->Velocity()) > rests;
    }

    static Ref<RigidBody> FastestBall()
    {
        Ref<RigidBody> fastest;
        for (const Ref<RigidBody>& body : FindAll<RigidBody>())
            if (body->object->tag.find("Ball") != std::string::npos &&
                (!fastest || glm::length(body->Velocity()) > glm::length(fastest->Velocity())))
                fastest = body;
        return fastest;
    }

    static bool IsBehindApes(const RigidBody& ball)
    {
        RayHit ape;
        return Physics::CastLine(Camera::Main()->transform().Position(), ball.Position(), ape, LayerMask::Of({"GamePlayer"}));
    }

    bool m_IsPlaying = false;
    std::array<std::pair<float, float>, 4> m_WithoutButton{}; // seconds without a usable button: at rest, in flight
    float m_Scoreless = 0, m_StillBall = 0;
    Greeting m_Greeting{[this](const std::string& trouble) { Note(trouble); }};
    LateCheers m_LateCheers{[this](const std::string& trouble) { Note(trouble); }};
};

inline PlayedLevel LevelProcess::Play(const std::string& level, ETheme theme, uint64_t seed, Until until, Thumb::Habits habits)
{
    auto& watch = *new LevelWatch; // never deleted, because the process ends first
    Display::draws = false;        // the games' icons open a window
    try {
        const auto leaving = until == Until::Sofa ? std::make_optional<Leaving>() : std::nullopt;
        std::vector<Thumb> thumbs;
        LevelRun::Seats seats = theme == ETheme::TUTORIAL ? LevelRun::phones : LevelRun::aiPlayers;
        for (int i = 0; i < 4; ++i)
            if (habits[i] != Thumb::Habit::None) {
                thumbs.emplace_back(i, habits[i], seed);
                seats[i] = LevelRun::Who::Phone;
            }
        auto& run = *new LevelRun(level, theme, seed, seats);
        constexpr double press = .03;   // seconds between two updates of a thumb: two frames
        constexpr float longEnough = 6; // seconds until looping sounds have begun
        while (run.IsRunning() && run.Played() < longestLevel) {
            const auto game = Find<GameStateBase>();
            if (!GlobalAudioManager::Instance() && (leaving || (game && game->GameTimerStarted() && game->GameTimeLeft() <= 1)))
                Instantiate(Resources::Load<SceneObject>("persistent/Sound"))->SurviveScenes(); // as late as possible, because it is slow
            const double before = run.Played();
            for (int i = 0; i < 3; ++i) {
                run.RunUntil(run.Played() + press);
                for (Thumb& thumb : thumbs)
                    thumb.Move();
            }
            watch.Look(static_cast<float>(run.Played() - before));
            const float played = watch.played.length;
            if (leaving && played > 0 && (played > longEnough || !Leaving::Loops().empty())) {
                leaving->Leave(run, [&](const std::string& trouble) { watch.Note(trouble); });
                return watch.played;
            }
        }
        if (run.IsRunning())
            watch.Note(Format("the level does not end within {0} s", longestLevel));
    } catch (const std::exception& error) {
        watch.Note(error.what());
    }
    return watch.played;
}
