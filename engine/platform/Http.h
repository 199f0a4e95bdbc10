#pragma once
#include "engine/core/Callback.h"

namespace engine {
struct HttpRequest {
    std::string method = "GET", url;
    std::vector<std::string> headers; // "Name: value"
    std::string body;                 // only for POST; an empty one is sent as an empty form
};

struct HttpResponse {
    int status = 0; // 0: there was no response, `error` says why. Redirects are not followed but returned
    std::string reason, body, error;
};

// A pending request. Routines can co_await it.
class HttpCall {
public:
    HttpCall() = default;
    bool IsActive() const { return m_State && !m_State->isDone; }
    const HttpResponse& Response() const;

private:
    friend HttpCall Send(HttpRequest, Callback<void(const HttpResponse&)>);
    friend struct Http;
    struct State {
        HttpResponse response;
        bool isDone = false;
    };
    std::shared_ptr<State> m_State;
};

// HTTPS with verified certificates; plain HTTP only to this machine, for tests. `whenDone` is called at the start of a frame.
// URLs and headers may contain tokens, so they are never logged.
HttpCall Send(HttpRequest request, Callback<void(const HttpResponse&)> whenDone = {});

struct Http {
    static void Stop(); // at the program's end: aborts pending requests immediately
};
}
