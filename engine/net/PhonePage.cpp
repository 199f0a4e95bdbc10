#include "PhonePage.h"
#include "engine/data/Files.h"

namespace engine {
std::optional<int> PhonePage::Progress()
{
    if (Files::Find("page.making").empty())
        return Files::Find("page/index.html.gz").empty() ? std::nullopt : std::optional(Complete);
    const std::string percent = Files::Read("page.making").value_or(""); // empty for a moment while it is written
    return percent.starts_with("stopped") || LacksInternet() ? std::nullopt
                                                             : std::optional(std::clamp(std::atoi(percent.c_str()), 0, Complete - 1));
}

bool PhonePage::LacksInternet() { return Files::Read("page.making").value_or("").starts_with("offline"); }
}
