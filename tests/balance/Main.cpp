#include "tests/watch/PlayedLevel.h"
#include <cstdio>
#include <numeric>
#include <thread>

// Plays games without rendering and prints one line for each: its length, who wins, how long a player's button does nothing (because the
// ape is idle or in flight), how much of the time an ape is behind the scores, outside the view or inside another ape, the ball is behind
// apes, or a face is behind text, and all warnings and errors.
//     ./test balance                  every game, 20 times
//     ./test balance Pong JUNGLE 50   one game in one world, 50 times
//     ./test balance Pong 50 51       50 other games: the second number is the first random seed
//     ./test balance Pong guests      three players who do not know the game, against one AI player
//     ./test balance Pong people 24   24 games in each world: two players follow the instructions, one of them late, one mashes the button,
//                                     and one never presses; team games also show what the first player scores with each teammate
//     ./test balance Pong pair 24     the two who follow the instructions, with two AI players

namespace {
struct Wanted {
    std::vector<std::string> games;
    std::optional<ETheme> theme;
    int times = 20;
    int seed = 1;
    std::function<Thumb::Habits(uint64_t seed)> habits = [](uint64_t) { return Thumb::Habits{}; };
    bool arePeople = false; // for `people` and `pair`: print each world separately

    explicit Wanted(std::span<char*> words)
    {
        bool hasTimes = false;
        for (const char* word : words)
            if (const int number = std::atoi(word); number > 0)
                (std::exchange(hasTimes, true) ? seed : times) = number;
            else if (word == std::string("guests"))
                habits = Thumb::Guests;
            else if (word == std::string("people") || word == std::string("pair")) {
                habits = word == std::string("pair") ? Thumb::Pair : Thumb::People;
                arePeople = true;
            } else if (const auto named = ParseEnum<ETheme>(word))
                theme = named;
            else
                games.emplace_back(word);
    }
    bool Has(const MiniGame& game) const
    {
        return games.empty() ? game.IsAnActualMinigame() : std::ranges::find(games, game.levelName) != games.end();
    }
};

std::vector<ETheme> Themes(const MiniGame& game, const Wanted& wanted)
{
    std::vector<ETheme> themes;
    for (const ThemeSettings& settings : game.GetAllEnableThemes())
        themes.push_back(settings.Theme);
    return wanted.theme || themes.empty() ? std::vector{wanted.theme.value_or(ETheme::JUNGLE)} : themes;
}

std::vector<PlayedLevel> Play(const MiniGame& game, const std::vector<ETheme>& themes, const Wanted& wanted)
{
    const size_t atOnce = std::max(1u, std::thread::hardware_concurrency());
    std::vector<PlayedLevel> played;
    std::deque<LevelProcess> running;
    for (int i = 0; i < wanted.times || !running.empty(); ++i) {
        if (i < wanted.times)
            running.emplace_back(game.levelName, themes[i % themes.size()], wanted.seed + i, LevelProcess::Until::End,
                                 wanted.habits(wanted.seed + i));
        if (running.size() == atOnce || i >= wanted.times - 1) {
            played.push_back(running.front().Result());
            running.pop_front();
        }
    }
    return played;
}

template<class Value>
float Mean(const std::vector<PlayedLevel>& games, const Value& value)
{
    float sum = 0;
    for (const PlayedLevel& game : games)
        sum += value(game);
    return sum / games.size();
}

std::string Waits(const std::vector<PlayedLevel>& games, const char* what, float PlayedLevel::* wait)
{
    float longest = -1;
    for (const PlayedLevel& game : games)
        longest = std::max(longest, game.*wait);
    return longest < 0 ? "" : Format(" {0} {1:0.0}", what, longest);
}

// Percentages of the time for which an ape is behind the scores, outside the view, or overlaps another ape.
std::string Hidden(const std::vector<PlayedLevel>& games)
{
    const float all = 4 * Mean(games, [](const PlayedLevel& one) { return one.length; }) / 100;
    return Format(" {0:0.0} {1:0.0} tangled {2:0.0}", Mean(games, [](const PlayedLevel& one) { return one.behindScores; }) / all,
                  Mean(games, [](const PlayedLevel& one) { return one.besideView; }) / all,
                  Mean(games, [](const PlayedLevel& one) { return one.tangled; }) / all);
}

// Percentage of the time for which the ball is behind apes.
std::string HiddenBall(const std::vector<PlayedLevel>& games)
{
    const float hidden = Mean(games, [](const PlayedLevel& one) { return one.ballBehindApes; });
    return hidden < 0 ? "" : Format(" ball {0:0}", 100 * hidden / Mean(games, [](const PlayedLevel& one) { return one.length; }));
}

// Percentage of games won by each start position, from left to right; a tie for the most points counts as a win. Then the mean points of
// each position, or the teams' points in all games, because points show an advantage much sooner than wins do.
std::string Wins(const std::vector<PlayedLevel>& games)
{
    std::array<int, 4> places{};
    std::array<float, 4> gained{};
    std::array<int, 2> teams{}, points{};
    for (const PlayedLevel& game : games)
        for (size_t i = 0; i < places.size(); ++i) {
            if (game.team[i] != EPlayerTeam::None)
                points[game.team[i] == EPlayerTeam::Two] += game.points[i];
            const auto place = std::ranges::count_if(game.start, [&](float start) { return start < game.start[i]; });
            gained[place] += game.points[i];
            if (game.Most() > 0 && game.points[i] == game.Most()) {
                ++places[place];
                const bool isFirstOfTeam = std::find(game.team.begin(), game.team.end(), game.team[i]) == game.team.begin() + i;
                if (game.team[i] != EPlayerTeam::None && isFirstOfTeam)
                    ++teams[game.team[i] == EPlayerTeam::Two];
            }
        }
    const int all = static_cast<int>(games.size());
    std::string text;
    for (int wins : places)
        text += Format(" {0}", 100 * wins / all);
    if (teams[0] + teams[1] == 0) {
        text += " with";
        for (float sum : gained)
            text += Format(" {0:0.0}", sum / all);
        text += " points";
    }
    if (teams[0] + teams[1] > 0)
        text += Format(" teams {0} {1} with {2} {3} points", 100 * teams[0] / all, 100 * teams[1] / all, points[0], points[1]);
    return text;
}

// Percentage of the time for which a face is behind text.
std::string HiddenFaces(const std::vector<PlayedLevel>& games)
{
    return Format(" faces {0:0.0}", 100 * Mean(games, [](const PlayedLevel& one) { return one.behindWords; }) /
                                        Mean(games, [](const PlayedLevel& one) { return one.length; }));
}

// Mean points of the first, second, third and last player. They show how close games are.
std::string PointsByPlace(const std::vector<PlayedLevel>& games)
{
    std::string text;
    for (size_t place = 0; place < 4; ++place)
        text += Format(" {0:0}", Mean(games, [&](const PlayedLevel& one) {
                           std::array<int, 4> points = one.points;
                           std::ranges::sort(points, std::greater());
                           return static_cast<float>(points[place]);
                       }));
    return text;
}

const std::vector<std::pair<Thumb::Habit, std::string>> people{{Thumb::Habit::None, "AI player"},      {Thumb::Habit::Obeys, "Obeys"},
                                                               {Thumb::Habit::ObeysLate, "ObeysLate"}, {Thumb::Habit::Mashes, "Mashes"},
                                                               {Thumb::Habit::Holds, "Holds"},         {Thumb::Habit::Taps, "Taps"},
                                                               {Thumb::Habit::Rests, "Rests"}};

// What players of each habit scored, and how often nobody had more points. Players with the same habit are averaged.
void PrintPeople(const std::vector<PlayedLevel>& games)
{
    for (const auto& person : people) {
        const Thumb::Habit habit = person.first;
        const auto seats = std::ranges::count(games.front().habits, habit);
        if (seats == 0)
            continue;
        const auto ofThem = [&](const auto& gained) {
            return Mean(games, [&](const PlayedLevel& one) {
                float sum = 0;
                for (size_t seat = 0; seat < one.habits.size(); ++seat)
                    sum += one.habits[seat] == habit ? static_cast<float>(gained(one, seat)) : 0;
                return sum / seats;
            });
        };
        const float points = ofThem([](const PlayedLevel& one, size_t seat) { return one.points[seat]; });
        const float stars = ofThem([](const PlayedLevel& one, size_t seat) { return one.stars[seat]; });
        const float first = ofThem([](const PlayedLevel& one, size_t seat) { return one.Most() > 0 && one.points[seat] == one.Most(); });
        std::printf("    %s",
                    Format("{0} {1:0.0} points, {2:0.0} stars, first in {3:0} %", person.second, points, stars, 100 * first).c_str());
    }
    std::puts("");
}

// Whether following the instructions pays off with every kind of teammate: the mean points of the team of `Obeys`, and of the other team.
void PrintTeams(const std::vector<PlayedLevel>& games)
{
    std::string text;
    for (const auto& [habit, name] : people) {
        std::vector<PlayedLevel> together;
        std::ranges::copy_if(games, std::back_inserter(together), [&](const PlayedLevel& one) {
            const EPlayerTeam team = one.team[one.SeatOf(Thumb::Habit::Obeys)];
            bool isBeside = false;
            for (size_t seat = 0; seat < one.team.size(); ++seat)
                isBeside |= habit != Thumb::Habit::Obeys && one.habits[seat] == habit && one.team[seat] == team;
            return isBeside && team != EPlayerTeam::None;
        });
        if (together.empty())
            continue;
        const auto points = [&](bool own) {
            return Mean(together, [&](const PlayedLevel& one) {
                const EPlayerTeam team = one.team[one.SeatOf(Thumb::Habit::Obeys)];
                const auto seat = std::ranges::find_if(one.team, [&](EPlayerTeam other) { return (other == team) == own; });
                return static_cast<float>(one.points[seat - one.team.begin()]);
            });
        };
        text += Format("    beside {0} {1:0.0} : {2:0.0}", name, points(true), points(false));
    }
    if (!text.empty())
        std::printf("    Obeys%s\n", text.c_str());
}

void PrintTroubles(const std::vector<PlayedLevel>& games)
{
    std::map<std::string, int> troubles;
    for (const PlayedLevel& one : games)
        for (size_t at = 0, end; (end = one.troubles.find('\n', at)) != std::string::npos; at = end + 1)
            ++troubles[one.troubles.substr(at, end - at)];
    for (const auto& [what, count] : troubles)
        std::printf("    in %d of %zu: %s\n", count, games.size(), what.c_str());
    std::fflush(stdout);
}

void Print(const MiniGame& game, const std::vector<PlayedLevel>& games)
{
    const auto ofAll = [](const std::array<int, 4>& numbers) { return std::accumulate(numbers.begin(), numbers.end(), 0) / 4.f; };
    std::printf("%-14s%s\n", game.levelName.c_str(),
                Format("{0:0} s, points{1}, stars {2:0.0}, presses {3:0}; won %{4}; waits s{5}{6}{7}{8}; hidden %{9}{10}{11}",
                       Mean(games, [](const PlayedLevel& one) { return one.length; }), PointsByPlace(games),
                       Mean(games, [&](const PlayedLevel& one) { return ofAll(one.stars); }),
                       Mean(games, [](const PlayedLevel& one) { return one.presses / 4.f; }), Wins(games),
                       Waits(games, "ape", &PlayedLevel::idle), Waits(games, "flight", &PlayedLevel::flight),
                       Waits(games, "point", &PlayedLevel::scoreless), Waits(games, "ball", &PlayedLevel::stillBall), Hidden(games),
                       HiddenBall(games), HiddenFaces(games))
                    .c_str());
    if (games.front().habits != Thumb::Habits{})
        PrintPeople(games);
}
}

int main(int count, char** arguments)
{
    const Wanted wanted({arguments + 1, arguments + count});
    const std::set<std::string> withScenes = LevelsWithScenes();
    std::puts("game          length, points from the first to the last player, stars and presses per player; wins by start position, "
              "from left to right; longest waits; how much of the time apes are behind the scores, cut off by the screen's edge or "
              "overlapping, the ball is behind apes, and faces are behind pop-up text");
    bool isAny = false;
    for (const MiniGame& game : EnabledGames::Instance()->GamesToPlay())
        if (wanted.Has(game) && withScenes.contains(game.levelName)) {
            isAny = true;
            const std::vector<ETheme> themes = Themes(game, wanted);
            if (!wanted.arePeople) {
                const std::vector<PlayedLevel> games = Play(game, themes, wanted);
                Print(game, games);
                PrintTroubles(games);
                continue;
            }
            for (const ETheme theme : themes) {
                const std::vector<PlayedLevel> games = Play(game, {theme}, wanted);
                std::printf("%-10s%-8s", game.levelName.c_str(), std::string(EnumName(theme)).c_str());
                PrintPeople(games);
                PrintTeams(games);
                PrintTroubles(games);
            }
        }
    if (!isAny)
        std::fprintf(stderr, "No minigame matches these arguments. game/minigames/README.md lists their names.\n");
    return isAny ? 0 : 1;
}
