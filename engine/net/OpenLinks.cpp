// Chooses how phones and television connect: by UDP, or by WebSocket as browsers do.
#include "Link.h"
#include "PhonePage.h"
#include <unistd.h>

namespace engine {
std::vector<std::unique_ptr<Link>> Listen(LinkSettings& settings)
{
    if (settings.hostName.empty()) {
        char name[256] = "";
        gethostname(name, sizeof name - 1);
        settings.hostName = name;
    }
    const bool isAnyPort = settings.port == 0;
    for (int tries = 0; tries < (isAnyPort ? 10 : 1); ++tries) { // a port may be free for UDP, but taken for TCP
        std::vector<std::unique_ptr<Link>> links;
        LinkSettings tried = settings;
        links.push_back(ListenByUdp(tried));
        if (links[0])
            links.push_back(ListenByWeb({settings.address, tried.port}));
        if (!Contains(links, nullptr)) {
            settings = tried;
            if (PhonePage::Progress() == PhonePage::Complete)
                settings.pageAddress = tried.address + ":" + std::to_string(tried.port);
            return links;
        }
    }
    return {};
}

std::unique_ptr<Link> Join(const LinkSettings& settings, const EndpointPtr& endpoint)
{
    static constexpr std::string_view asBrowsersDo = "ws://";
    if (!settings.address.starts_with(asBrowsersDo))
        return JoinByUdp(settings, endpoint);
    LinkSettings web = settings;
    web.address.erase(0, asBrowsersDo.size());
    return JoinByWeb(web, endpoint);
}
}
