#pragma once
#include "engine/data/Files.h"

// One text of a language file, where its line is "where: what";"KEY";"English";"translated";"for the translator".
struct GameText {
    std::string use, key, text;
};
inline std::vector<GameText> ReadTexts(const std::string& language)
{
    std::vector<GameText> texts;
    const std::string file = engine::Files::Read("texts/BriLoc/" + language + ".txt").value_or("");
    for (size_t at = 0; at < file.size();) {
        const size_t end = std::min(file.find('\n', at), file.size());
        std::vector<std::string> fields;
        for (size_t quote = file.find('"', at); quote < end; quote = file.find('"', quote + 1)) {
            const size_t close = file.find('"', quote + 1);
            fields.push_back(file.substr(quote + 1, close - quote - 1));
            quote = close;
        }
        at = end + 1;
        if (fields.size() < 4)
            continue;
        for (size_t line; (line = fields[3].find("\\n")) != std::string::npos;)
            fields[3].replace(line, 2, "\n");
        texts.push_back({fields[0], fields[1], fields[3]});
    }
    return texts;
}
