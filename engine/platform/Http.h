#pragma once
#include "engine/core/Callback.h"

namespace engine {
struct HttpRequest {
    std::string method = "GET", url;
    std::vector<std::string> headers; // "Name: value"
    std::string body;                 // an empty one is sent as an empty form
};

struct HttpAnswer {
    int status = 0; // 0: none came, `error` says why. A redirect is an answer too
    std::string reason, body, error;
};

// A request on its way. Routines wait for it by co_await.
class HttpCall {
public:
    HttpCall() = default;
    bool IsActive() const { return m_State && !m_State->isDone; }
    const HttpAnswer& Answer() const;

private:
    friend HttpCall Send(HttpRequest, Callback<void(const HttpAnswer&)>);
    friend struct Http;
    struct State {
        HttpAnswer answer;
        bool isDone = false;
    };
    std::shared_ptr<State> m_State;
};

// HTTPS with checked certificates; plain HTTP only to this machine, for tests. The answer comes at the start of a frame.
// Addresses and headers can carry tokens and are never logged.
HttpCall Send(HttpRequest request, Callback<void(const HttpAnswer&)> whenDone = {});

struct Http {
    static void Stop(); // at the program's end: what is still on its way is given up at once
};
}
