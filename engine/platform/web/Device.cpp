#include "engine/platform/Device.h"
#include "engine/data/Track.h"
#include "Page.h"

namespace engine {
std::vector<Locale> Device::PreferredLocales()
{
    std::vector<Locale> all;
    const std::string languages = Page::Fact("languages"); // "nb-NO en"
    for (const std::string_view tag : SplitWords(languages)) {
        const size_t end = std::min(tag.find('-'), tag.size()), last = tag.rfind('-') + 1; // a script may come between: zh-Hans-CN
        all.push_back({std::string(tag.substr(0, end)), last && tag.size() - last == 2 ? std::string(tag.substr(last)) : ""});
    }
    return all;
}

int Device::UtcOffset() { return std::atoi(Page::Fact("offset").c_str()); }

bool Device::OpenPage(const std::string& url)
{
    if (!url.starts_with("https://"))
        return false;
    Page_open(url.data(), url.size());
    return true;
}

void Device::KeepAwake() { Page_keepAwake(); }
void Device::Vibrate(int milliseconds) { Page_vibrate(milliseconds); }
}
