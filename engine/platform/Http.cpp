#include "Http.h"
#include "engine/core/Frame.h"
#include <curl/curl.h>
#include <thread>

namespace engine {
namespace {
constexpr size_t LargestResponse = 1 << 20;

struct Job {
    HttpRequest request;
    std::function<void(HttpResponse)> whenDone;
    HttpResponse response;
    curl_slist* headers = nullptr;
    bool isTooLarge = false;

    ~Job() { curl_slist_free_all(headers); }
};

size_t TakeBody(char* data, size_t size, size_t count, void* user)
{
    Job& job = *static_cast<Job*>(user);
    if (job.response.body.size() + size * count > LargestResponse) {
        job.isTooLarge = true;
        return 0; // makes curl abort the request
    }
    job.response.body.append(data, size * count);
    return size * count;
}

// Takes the reason from the status line. If several responses arrive (100 Continue comes first), each begins with a status line of its own.
size_t TakeHeader(char* data, size_t size, size_t count, void* user)
{
    std::string_view line(data, size * count);
    if (line.starts_with("HTTP/")) {
        const size_t status = line.find(' ');
        const size_t reason = status == line.npos ? line.npos : line.find(' ', status + 1);
        line = reason == line.npos ? "" : line.substr(reason + 1);
        while (line.ends_with('\r') || line.ends_with('\n'))
            line.remove_suffix(1);
        static_cast<Job*>(user)->response.reason = line;
    }
    return size * count;
}

bool IsThisMachine(std::string_view url)
{
    if (!url.starts_with("http://"))
        return false;
    url.remove_prefix(7);
    const std::string_view host = url.substr(0, url.find_first_of(":/?#"));
    return host == "127.0.0.1" || host == "localhost";
}

// One thread serves all requests.
class Worker {
public:
    Worker()
    {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        m_Multi = curl_multi_init();
        m_Thread = std::thread([this] { Run(); });
    }
    ~Worker()
    {
        m_IsStopping = true;
        curl_multi_wakeup(m_Multi);
        m_Thread.join();
        curl_multi_cleanup(m_Multi);
    }
    void Add(std::unique_ptr<Job> job)
    {
        {
            LockGuard locked(m_Lock);
            m_New.push_back(std::move(job));
        }
        curl_multi_wakeup(m_Multi);
    }

private:
    void Run()
    {
        while (!m_IsStopping) {
            std::vector<std::unique_ptr<Job>> fresh;
            {
                LockGuard locked(m_Lock);
                fresh.swap(m_New);
            }
            for (auto& job : fresh)
                Begin(std::move(job));
            int running = 0;
            curl_multi_perform(m_Multi, &running);
            int left = 0;
            while (CURLMsg* message = curl_multi_info_read(m_Multi, &left))
                if (message->msg == CURLMSG_DONE)
                    Finish(message->easy_handle, message->data.result);
            curl_multi_poll(m_Multi, nullptr, 0, 1000, nullptr);
        }
        for (auto& [easy, job] : m_Jobs) {
            curl_multi_remove_handle(m_Multi, easy);
            curl_easy_cleanup(easy);
        }
        m_Jobs.clear();
    }

    void Begin(std::unique_ptr<Job> job)
    {
        CURL* easy = curl_easy_init();
        const HttpRequest& request = job->request;
        curl_easy_setopt(easy, CURLOPT_URL, request.url.c_str());
        curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, IsThisMachine(request.url) ? "http" : "https");
        if (request.method == "POST") {
            curl_easy_setopt(easy, CURLOPT_POST, 1L);
            curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
            curl_easy_setopt(easy, CURLOPT_POSTFIELDS, request.body.c_str());
            job->headers = curl_slist_append(job->headers, "Expect:"); // otherwise curl waits a second for permission to send the body
        } else if (request.method != "GET")
            curl_easy_setopt(easy, CURLOPT_CUSTOMREQUEST, request.method.c_str());
        for (const std::string& header : request.headers)
            job->headers = curl_slist_append(job->headers, header.c_str());
        curl_easy_setopt(easy, CURLOPT_HTTPHEADER, job->headers);
        curl_easy_setopt(easy, CURLOPT_CONNECTTIMEOUT, 5L);
        curl_easy_setopt(easy, CURLOPT_TIMEOUT, 15L);
        curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(easy, CURLOPT_QUICK_EXIT, 1L); // otherwise the program waits for DNS when it ends
        curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, TakeBody);
        curl_easy_setopt(easy, CURLOPT_WRITEDATA, job.get());
        curl_easy_setopt(easy, CURLOPT_HEADERFUNCTION, TakeHeader);
        curl_easy_setopt(easy, CURLOPT_HEADERDATA, job.get());
        curl_multi_add_handle(m_Multi, easy);
        m_Jobs.emplace(easy, std::move(job));
    }

    void Finish(CURL* easy, CURLcode result)
    {
        const auto found = m_Jobs.find(easy);
        const std::unique_ptr<Job> job = std::move(found->second);
        m_Jobs.erase(found);
        if (result == CURLE_OK) {
            long status = 0;
            curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
            job->response.status = status;
        } else
            job->response = {0, "", "", job->isTooLarge ? "the response is too large" : curl_easy_strerror(result)};
        curl_multi_remove_handle(m_Multi, easy);
        curl_easy_cleanup(easy);
        Frame::Post(
            [whenDone = std::move(job->whenDone), response = std::move(job->response)]() mutable { whenDone(std::move(response)); });
    }

    CURLM* m_Multi;
    Lock m_Lock;
    std::vector<std::unique_ptr<Job>> m_New;      // guarded by m_Lock
    std::map<CURL*, std::unique_ptr<Job>> m_Jobs; // only used by the thread
    std::atomic<bool> m_IsStopping = false;
    std::thread m_Thread;
};
std::unique_ptr<Worker> worker;
}

const HttpResponse& HttpCall::Response() const
{
    static const HttpResponse none;
    return m_State ? m_State->response : none;
}

HttpCall Send(HttpRequest request, Callback<void(const HttpResponse&)> whenDone)
{
    HttpCall call;
    call.m_State = std::make_shared<HttpCall::State>();
    const auto finish = [state = call.m_State, whenDone = std::move(whenDone)](HttpResponse response) {
        state->response = std::move(response);
        state->isDone = true;
        Guard(nullptr, "Send", [&] { whenDone(state->response); });
    };
    if (!request.url.starts_with("https://") && !IsThisMachine(request.url)) {
        Frame::Post([finish] { finish({0, "", "", "only https is sent over the network"}); });
        return call;
    }
    if (!worker)
        worker = std::make_unique<Worker>();
    auto job = std::make_unique<Job>();
    job->request = std::move(request);
    job->whenDone = finish;
    worker->Add(std::move(job));
    return call;
}

void Http::Stop() { worker = nullptr; }
}
