#include "LevelFilm.h"
#include "engine/data/Mesh.h"
#include "engine/platform/VideoWriter.h"
#include "game/session/ServerPrefs.h"
#include "game/ui/host/UIServerGeneric.h"
#include "LevelRun.h"

static void Blend(Bitmap& picture, const Bitmap& other, float part)
{
    for (size_t i = 0; i < picture.pixels.size(); ++i)
        picture.pixels[i] = static_cast<uint8_t>(std::lerp(float(picture.pixels[i]), float(other.pixels[i]), part));
}

// Hides texts, because one film serves players of all languages: "-2" instead of "-2 Ouch!".
static void HideTexts()
{
    const Ref<UIServerGeneric> interface = Find<UIServerGeneric>();
    if (!interface)
        return;
    interface->HideServerUI(true);
    interface->ScreenUICanvas()->SetEnabled(true); // stays visible, because it also contains the aim arrows
    interface->MessageWidget()->object->SetActive(false);
    if (const auto own = interface->SpecificServerUI())
        for (const Ref<Label>& label : own->object->AllInChildren<Label>(true))
            label->SetEnabled(false);
}

// The frame that is drawn at this second of the level.
static Bitmap Picture(LevelRun& level, double second)
{
    constexpr double frame = 1 / 60.;
    level.RunUntil(second - frame);
    if (const auto interface = Find<UIServerGeneric>())
        interface->HidePartialServerUI();                        // each round shows it again
    for (const Ref<CountdownUI>& words : FindAll<CountdownUI>()) // "Ready", "Go"
        words->object->Get<WidgetGroup>()->alpha = 0;
    Display::draws = true;
    level.RunUntil(second);
    Display::draws = false;
    return Display::Screenshot();
}

// The board is worth showing only when it returns after the first game. Runs until then, and returns the seconds played.
static double RunUntilBoardReturns(LevelRun& board)
{
    constexpr double look = .1, tooLong = 300; // seconds: time between two checks, and when to give up
    for (const bool wanted : {false, true})
        while (board.IsRunning() != wanted) {
            board.RunUntil(board.Played() + look);
            if (board.Played() > tooLong)
                throw Error(Format("the board has not returned after a game within {0} s", tooLong));
        }
    return board.Played();
}

void LevelFilm::Make(const std::string& path) const
{
    Display::Open({.title = "Film", .width = width, .height = height, .isHidden = true});
    Display::resolution = {width, height};
    const int count = std::max(static_cast<int>(std::lround((to - from) * frameRate)), 1);
    const bool isFilm = count > 1;
    Mesh::levelOfDetail = isFilm ? .7f : 1;                    // less detail is not noticeable in such small moving images
    ServerPrefs::Instance().TutorialMode = ETutorialMode::Off; // tutorials wait for human players
    const bool isForOne = session.Mode == FlowManager::EPlayMode::SURVIVAL;
    LevelRun run(level, session, seed, isForOne ? LevelRun::alone : LevelRun::aiPlayers);
    if (!isFilm)
        // A single image has time for full quality, even without a GPU. Set it only now, so that icons loaded with the level stay cheap.
        Display::quality = Display::Quality::Full;
    const double start = (level == EssentialSceneNames::Board ? RunUntilBoardReturns(run) : 0) + from;
    run.RunUntil(start - 1.5); // hide texts early: a text that appears now could still be visible when the film starts
    HideTexts();
    run.RunUntil(start - .1);
    for (const Ref<ServerPlayer>& player : Find<ServerPlayerManager>()->Players())
        player->SetProps({}); // show faces instead of the AI players' televisions

    constexpr int blended = 9;          // frames that blend into the first one, so that the film loops
    const double halfAFrame = 1 / 120.; // avoids rounding: otherwise one image could last three frames and the next only one
    VideoWriter film(path, width, height, isFilm ? frameRate : 1);
    Bitmap first;
    for (int i = 0; i < count; ++i) {
        Bitmap picture = Picture(run, start + static_cast<double>(i) / frameRate + halfAFrame);
        if (i == 0)
            first = picture;
        if (const int left = count - i; left <= blended)
            Blend(picture, first, 1 - static_cast<float>(left) / (blended + 1));
        film.Add(picture);
    }
    film.End();
}
