#include "Sheet.h"
#include <cstdio>
#include <filesystem>

namespace sheets {
std::vector<Sheet>& Sheets()
{
    static std::vector<Sheet> sheets;
    return sheets;
}

std::string File(std::string_view name)
{
    std::filesystem::create_directories("sheets");
    std::string path = "sheets/" + std::string(name);
    std::printf("%s\n", path.c_str());
    return path;
}
}

int main(int count, char** arguments)
{
    const std::vector<std::string> words(arguments + 1, arguments + count);
    if (words.empty()) {
        std::printf("sheets:");
        for (const sheets::Sheet& sheet : sheets::Sheets())
            std::printf(" %s", std::string(sheet.name).c_str());
        std::printf("\n");
        return 0;
    }
    for (std::string_view name : {std::string_view(words[0]), std::string_view("*")})
        for (const sheets::Sheet& sheet : sheets::Sheets())
            if (sheet.name == name)
                return engine::Guard(nullptr, "sheet", [&] { sheet.draw(words); }) ? 0 : 1;
    std::fprintf(stderr, "There is no sheet '%s'. ./test sheet lists all of them.\n", words[0].c_str());
    return 1;
}
