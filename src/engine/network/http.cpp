/*
 * Runs HTTP requests with curl's multi interface on one background thread. A request's constructor
 * either refuses it at once or queues its `Transfer`, which the thread wraps in a `Job` holding
 * the curl handle. Curl's callbacks fill the `Transfer` while the caller polls it through atomics
 * and locks, and `finish` publishes the result. Both sides share ownership of the `Transfer`, so
 * the `HttpRequest` may be destroyed while its transfer is still running.
 */
#include "engine/network.h"
#include "engine/network/trust.h"
#include "engine/text.h"

#include <curl/curl.h>

#include <algorithm>
#include <atomic>
#include <csignal>
#include <map>
#include <mutex>
#include <thread>

namespace eng {

/// What the caller and the network thread share. `body` and `error` belong to that thread until `done`.
struct HttpRequest::Transfer {
    explicit Transfer(HttpOptions given) : options(std::move(given)) {}

    // The order matters: `error` is written before `done`, so whoever sees `done` may read `error`
    // and `body` without a lock. The reply comes last, so a resumed waiter finds `done()` true.
    void finish(std::string failure) {
        error = std::move(failure);
        done = true;
        reply.set();
    }

    HttpOptions options;
    Reply<> reply;
    std::string body, error;
    std::atomic<bool> done{false}, cancelled{false};
    std::atomic<int> status{0};
    // `expected` is 0 while the length is unknown.
    std::atomic<std::int64_t> received{0}, expected{0};

    /// Held while the chunk handler runs, so that cancelling can wait for it.
    std::mutex handlerLock;
    // Guards `headers`, which callers may query while lines are still arriving.
    std::mutex headerLock;
    OrderedMap<std::string> headers;
};

namespace {

using Transfer = HttpRequest::Transfer;

/// Requests whose content must not travel in the clear.
bool isConfidential(const HttpOptions& options) {
    return !options.body.empty() || std::ranges::any_of(options.headers, [](const auto& header) {
        return equalCaseless(header.first, "Authorization");
    });
}

/// Returns the reason why a request may not be sent, or an empty string.
std::string refusal(const HttpOptions& options) {
    const std::optional<Url> url = parseUrl(options.url);
    // `parseUrl` also accepts ws and wss, which the scheme test rejects. `Job` relies on this
    // check when it dereferences its own `parseUrl` result.
    if (!url || !url->scheme.starts_with("http")) return "Not an http or https address";
    if (isConfidential(options) && !url->secure() && !url->loopback()) return "This request needs https";
    for (const auto& [name, value] : options.headers) {
        // A line break would end the header early and turn the rest into a header of its own.
        if ((name + value).find_first_of("\r\n") != std::string::npos)
            return "A header contains a line break";
    }
    return {};
}

/// One request being run by curl.
class Job {
public:
    // Runs on the network thread. The time limit is passed in milliseconds, so 2.5 seconds become
    // 2500, and curl takes 0 as no limit.
    explicit Job(std::shared_ptr<Transfer> transfer) : _transfer(std::move(transfer)) {
        const HttpOptions& options = _transfer->options;
        const Url url = *parseUrl(options.url);
        set(CURLOPT_URL, options.url.c_str());
        set(CURLOPT_PROTOCOLS_STR, "http,https");
        set(CURLOPT_REDIR_PROTOCOLS_STR, isConfidential(options) ? "https" : "http,https");
        set(CURLOPT_FOLLOWLOCATION, 1L);
        set(CURLOPT_MAXREDIRS, 8L);
        set(CURLOPT_NOSIGNAL, 1L);
        // Without this, a cancelled DNS lookup blocks the thread and every other request.
        set(CURLOPT_QUICK_EXIT, 1L);
        // After a change of network an idle connection is dead, which nobody notices before the time-out.
        set(CURLOPT_MAXAGE_CONN, 5L);
        set(CURLOPT_TIMEOUT_MS, static_cast<long>(options.timeoutSeconds * 1000));
        if (url.loopback()) set(CURLOPT_NOPROXY, "*");
        // Clearing the directory as well keeps the system's certificates from being accepted
        // beside those of the file.
        if (const std::string trusted = detail::trustedCertificates(); !trusted.empty()) {
            set(CURLOPT_CAINFO, trusted.c_str());
            set(CURLOPT_CAPATH, nullptr);
        }
        if (options.method == HttpOptions::Method::Head) set(CURLOPT_NOBODY, 1L);
        // Curl does not copy the body; it stays valid because `_transfer` outlives the handle. The
        // explicit size allows zero bytes in it.
        if (options.method == HttpOptions::Method::Post) {
            set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(options.body.size()));
            set(CURLOPT_POSTFIELDS, options.body.data());
        }
        addHeader("Expect:"); // Saves a round trip before large bodies.
        for (const auto& [name, value] : options.headers) addHeader(name + ": " + value);
        set(CURLOPT_HTTPHEADER, _headers.get());
        set(CURLOPT_HEADERDATA, this);
        set(CURLOPT_HEADERFUNCTION, &Job::onData<&Job::takeHeader>);
        set(CURLOPT_WRITEDATA, this);
        set(CURLOPT_WRITEFUNCTION, &Job::onData<&Job::takeBody>);
    }

    CURL* handle() const { return _handle.get(); }
    bool cancelled() const { return _transfer->cancelled; }

    void finish(CURLcode result) {
        // Success wins even if a cancellation came too late. Otherwise cancelling is checked
        // first, since it also shows up as a curl error, and a message kept from a callback is
        // preferred to curl's general one.
        if (result == CURLE_OK) return _transfer->finish({});
        if (cancelled()) return _transfer->finish("The request was cancelled");
        _transfer->finish(_failure.empty() ? curl_easy_strerror(result) : _failure);
    }

private:
    template <class T> void set(CURLoption option, T value) { curl_easy_setopt(handle(), option, value); }
    void addHeader(const std::string& line) {
        // Releasing first matters: appending returns the same list head, which `reset` would
        // otherwise free as its old value.
        _headers.reset(curl_slist_append(_headers.release(), line.c_str()));
    }

    /// No exception may pass through curl.
    template <bool (Job::*take)(std::string_view)>
    static std::size_t onData(char* data, std::size_t, std::size_t size, void* self) {
        Job& job = *static_cast<Job*>(self);
        try {
            // Any result other than `size` makes curl abort the transfer. The error constant also
            // works for an empty chunk, where 0 would mean success.
            return (job.*take)({data, size}) ? size : CURL_WRITEFUNC_ERROR;
        } catch (const std::exception& failure) {
            job._failure = failure.what();
            return CURL_WRITEFUNC_ERROR;
        }
    }

    // Curl calls this once per line. After a redirect, the status line of the next response clears
    // the headers so far, so those of the last response remain.
    bool takeHeader(std::string_view line) {
        const std::lock_guard lock(_transfer->headerLock);
        const std::size_t colon = line.find(':');
        if (line.starts_with("HTTP/")) {
            _transfer->headers.clear(); // These belong to a redirect.
        } else if (colon != std::string_view::npos) {
            _transfer->headers.set(line.substr(0, colon), trim(line.substr(colon + 1)));
        } else if (blank(line)) {
            long status = 0;
            curl_easy_getinfo(handle(), CURLINFO_RESPONSE_CODE, &status);
            // A length that is missing or unreadable becomes 0. `status` is set last, so whoever
            // sees it also finds the matching `expected`.
            _transfer->expected = parseInt64(_transfer->headers.get("Content-Length")).value_or(0);
            _transfer->status = static_cast<int>(status);
        }
        return true;
    }

    bool takeBody(std::string_view chunk) {
        Transfer& transfer = *_transfer;
        // Held through the handler call. The destructor sets `cancelled` under the same lock, so
        // no handler can start after it.
        const std::lock_guard lock(transfer.handlerLock);
        if (transfer.cancelled) return false;
        const std::int64_t received = transfer.received += static_cast<std::int64_t>(chunk.size());
        // Only a 2xx body goes to the handler: 206 / 100 is 2, but 404 / 100 is 4, so an error
        // page is kept in memory for `body()`.
        if (transfer.options.onChunk && transfer.status / 100 == 2)
            return transfer.options.onChunk(transfer.status, bytesOf(chunk));
        // The limit itself is allowed: with a limit of 10, chunks of 6 and 4 bytes pass, while 6
        // and 5 fail. `onData` catches the exception and keeps its text as the error.
        if (received > transfer.options.maxBodyBytes) throw NetworkError("The response is too large");
        transfer.body += chunk;
        return true;
    }

    // Members are destroyed in reverse order, so the curl handle goes before the header list and
    // the body it points to.
    std::shared_ptr<Transfer> _transfer;
    std::string _failure;
    std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> _headers{nullptr, curl_slist_free_all};
    std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> _handle{curl_easy_init(), curl_easy_cleanup};
};

/// Runs all requests concurrently on one thread.
class HttpThread {
public:
    /// Never destroyed: requests may still run when the program ends.
    static HttpThread& instance() {
        static HttpThread& the = *new HttpThread;
        return the;
    }

    void start(std::shared_ptr<Transfer> transfer) {
        {
            const std::lock_guard lock(_lock);
            _added.push_back(std::move(transfer));
        }
        // Curl remembers a wake-up that arrives between polls, so a request added just before the
        // thread goes to sleep is not left waiting.
        wake();
    }
    void wake() { curl_multi_wakeup(_multi); }

private:
    using Jobs = std::map<CURL*, std::unique_ptr<Job>>;

    HttpThread() {
        // Applies to the whole process: writing to a connection the peer has closed would
        // otherwise end the program.
        std::signal(SIGPIPE, SIG_IGN);
        curl_global_init(CURL_GLOBAL_DEFAULT);
        _multi = curl_multi_init();
        // The thread starts last, when `_multi` is ready for it.
        std::thread([this] { serve(); }).detach();
    }

    // Apart from wake-ups, the multi handle and `_jobs` are used only on this thread and need no
    // lock.
    void serve() {
        constexpr int kIdleMilliseconds = 60'000;
        for (;;) {
            adoptAdded();
            for (auto at = _jobs.begin(); at != _jobs.end();)
                at = at->second->cancelled() ? end(at, CURLE_ABORTED_BY_CALLBACK) : std::next(at);
            int count = 0;
            curl_multi_perform(_multi, &count);
            // The result is copied into the argument before `end` removes the handle, which
            // invalidates the message.
            while (const CURLMsg* message = curl_multi_info_read(_multi, &count))
                end(_jobs.find(message->easy_handle), message->data.result);
            // Returns early on socket activity, a curl timer or `wake`, so the idle time does not
            // delay new or cancelled requests.
            curl_multi_poll(_multi, nullptr, 0, kIdleMilliseconds, nullptr);
        }
    }

    void adoptAdded() {
        std::vector<std::shared_ptr<Transfer>> added;
        {
            const std::lock_guard lock(_lock);
            // Swapping keeps the lock short: the jobs are built without it, and `start` does not
            // wait for them.
            added.swap(_added);
        }
        for (std::shared_ptr<Transfer>& transfer : added) {
            auto job = std::make_unique<Job>(std::move(transfer));
            CURL* const handle = job->handle();
            curl_multi_add_handle(_multi, handle);
            _jobs.emplace(handle, std::move(job));
        }
    }

    // The handle must leave the multi handle before erasing the job frees it. Returns the next
    // job, so the loop over cancelled ones can go on.
    Jobs::iterator end(Jobs::iterator at, CURLcode result) {
        curl_multi_remove_handle(_multi, at->first);
        at->second->finish(result);
        return _jobs.erase(at);
    }

    CURLM* _multi = nullptr;
    Jobs _jobs;
    std::mutex _lock;
    std::vector<std::shared_ptr<Transfer>> _added;
};

} // namespace

HttpRequest::HttpRequest(HttpOptions options) : _transfer(std::make_shared<Transfer>(std::move(options))) {
    // A refused request is already done when the constructor returns and never reaches the network
    // thread.
    if (std::string reason = refusal(_transfer->options); !reason.empty())
        _transfer->finish(std::move(reason));
    else
        HttpThread::instance().start(_transfer);
}

HttpRequest::~HttpRequest() {
    {
        // Waits for a chunk handler that is running, so a handler must not destroy its own
        // request. Clearing `onChunk` also releases whatever it captured.
        const std::lock_guard lock(_transfer->handlerLock);
        _transfer->cancelled = true;
        _transfer->options.onChunk = nullptr;
    }
    // Without this, an idle connection could keep the cancelled transfer until the next poll ends.
    if (!done()) HttpThread::instance().wake();
}

bool HttpRequest::done() const { return _transfer->done; }
Task<> HttpRequest::finished() const { return detail::awaitReply<void>(_transfer->reply); }
bool HttpRequest::complete() const { return done() && _transfer->error.empty(); }
int HttpRequest::status() const { return _transfer->status; }
std::string HttpRequest::error() const { return done() ? _transfer->error : std::string(); }
std::int64_t HttpRequest::receivedBytes() const { return _transfer->received; }

const std::string& HttpRequest::body() const {
    // Until the request is done the network thread may be appending to the real body, so callers
    // get this empty one.
    static const std::string kNothing;
    return done() ? _transfer->body : kNothing;
}

float HttpRequest::progress() const {
    // A completed request reports 1 even if its length was never known. Otherwise 300 of 1200
    // bytes give 0.25, and a failed request keeps its last fraction.
    if (complete()) return 1;
    const std::int64_t expected = _transfer->expected;
    return expected > 0 ? std::min(static_cast<float>(receivedBytes()) / static_cast<float>(expected), 1.0f)
                        : 0;
}

std::optional<std::string> HttpRequest::header(std::string_view name) const {
    const std::lock_guard lock(_transfer->headerLock);
    const std::string* value = _transfer->headers.find(name);
    // Returns a copy, because a later response may clear the headers once the lock is released.
    return value ? std::optional(*value) : std::nullopt;
}

} // namespace eng
