// A page without a certificate can only reach the television that served it, so every HTTP request fails.
#include "engine/platform/Http.h"
#include "engine/core/Core.h"
#include "engine/platform/Digest.h"

namespace engine {
const HttpResponse& HttpCall::Response() const
{
    static const HttpResponse none{0, "", "", "the phones' page has no access to the internet"};
    return none;
}

HttpCall Send(HttpRequest, Callback<void(const HttpResponse&)> whenDone)
{
    Frame::Post([whenDone] {
        if (whenDone)
            whenDone(HttpCall().Response());
    });
    return {};
}
void Http::Stop() {}

// Only needed to sign requests, which the page cannot send.
std::string Digest::Md5(std::string_view) { return ""; }
std::string Digest::HmacSha1(std::string_view, std::string_view) { return ""; }
std::string Digest::Base64(std::string_view) { return ""; }
}
