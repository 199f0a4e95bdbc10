#include "engine/data/Files.h"
#include "engine/platform/VideoDecoder.h"
#include "Strip.h"

using namespace engine;

// Twenty frames of the films that loading covers show: `./test sheet film Pong Skeet`.
SHEET("film")
{
    for (const std::string& game : words.subspan(1)) {
        VideoDecoder film(Files::Find("films/" + game + ".mp4"), false);
        std::vector<Bitmap> pictures;
        while (!film.IsOver())
            if (film.Next())
                pictures.push_back(film.Take().picture);
        if (pictures.empty())
            throw Error("There is no film of '" + game + "', or it cannot be decoded: " + film.Error());
        constexpr int columns = 4, rows = 5, count = columns * rows;
        sheets::Strip strip(columns, rows);
        for (size_t i = 0; i < count; ++i)
            strip.Add(pictures[i * (pictures.size() - 1) / (count - 1)]);
        sheets::Save("film " + game, strip.Picture());
    }
}
