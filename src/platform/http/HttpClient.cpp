/*
 * Carries out requests with libcurl's multi interface on one thread per client. Start and Cancel
 * leave their orders in m_new and m_cancelled under the mutex and wake that thread. Its loop in
 * Run takes the orders over, lets curl work, hands out results and waits for the next event. The
 * easy handles are made, used and released on that thread alone, so a running request ends at the
 * loop's next turn and not inside Cancel.
 */
#include <curl/curl.h>

#include <atomic>
#include <cstdio>
#include <map>
#include <mutex>
#include <string_view>
#include <thread>
#include <utility>

#include "platform/http/Http.h"
#include "platform/log/Log.h"

namespace platform {
namespace {

constexpr long CONNECT_TIMEOUT_MS = 20'000;
constexpr long LONGEST_SILENCE_SECONDS = 60;  // of a download

// Changes ASCII letters alone, whatever the locale; other bytes stay.
std::string ToLower(std::string_view text) {
    std::string lower(text);
    for (char& c : lower) {
        if (c >= 'A' && c <= 'Z') c = static_cast<char>(c - 'A' + 'a');
    }
    return lower;
}

// Also takes off the line end that curl leaves on header lines. The result points into `text` and
// lives no longer than it.
std::string_view Trim(std::string_view text) {
    const size_t first = text.find_first_not_of(" \t\r\n");
    if (first == std::string_view::npos) return {};
    return text.substr(first, text.find_last_not_of(" \t\r\n") - first + 1);
}

bool IsOnThisMachine(const std::string& url) {
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parts(curl_url(), curl_url_cleanup);
    char* found = nullptr;
    if (curl_url_set(parts.get(), CURLUPART_URL, url.c_str(), 0) != CURLUE_OK ||
        curl_url_get(parts.get(), CURLUPART_HOST, &found, 0) != CURLUE_OK)
        return false;
    // Copied, because curl allocated the text and it is freed next.
    const std::string host = found;
    curl_free(found);
    return host == "localhost" || host.starts_with("127.") || host == "[::1]";
}

// One thread carries all requests out. The maps' mutex is never held while a callback runs.
class CurlClient : public IHttpClient {
public:
    CurlClient() {
        // Static, so curl's global setup runs once however many clients are made.
        static const CURLcode global = curl_global_init(CURL_GLOBAL_DEFAULT);
        (void)global;
        m_multi = curl_multi_init();
        // Started last, when m_multi is set and all members exist. In the initialiser list it
        // would run before the mutex and the maps, which are declared after it.
        m_thread = std::thread([this] { Run(); });
    }
    ~CurlClient() override {
        // The order counts: the flag, then the wake-up that ends the wait in Run, then the join.
        // The multi handle goes last, since the thread uses it until then. Requests still open are
        // dropped without a call of `done`.
        m_isStopping = true;
        curl_multi_wakeup(m_multi);
        m_thread.join();
        curl_multi_cleanup(m_multi);
    }

    uint64_t Start(const HttpRequest& request, std::function<void(float)> progress,
                   std::function<void(Outcome)> done) override {
        auto transfer = std::make_unique<Transfer>();
        transfer->m_request = request;
        transfer->m_progress = std::move(progress);
        transfer->m_done = std::move(done);
        uint64_t id = 0;
        {
            const std::lock_guard lock(m_mutex);
            // Numbers begin at 1, which leaves 0 free to mean "no request".
            id = ++m_lastId;
            m_new.emplace(id, std::move(transfer));
        }
        curl_multi_wakeup(m_multi);
        return id;
    }

    void Cancel(uint64_t id) override {
        {
            const std::lock_guard lock(m_mutex);
            // A request that the thread hasn't taken yet vanishes here. Otherwise its number is
            // left for the thread, and `done` may still be called until TakeOrders gets to it.
            if (m_new.erase(id) == 0) m_cancelled.push_back(id);
        }
        curl_multi_wakeup(m_multi);
    }

private:
    // Must stay at one address while it runs, because curl holds pointers to it and to its form.
    // That is why the maps hold it by unique_ptr.
    struct Transfer {
        HttpRequest m_request;
        std::function<void(float)> m_progress;
        std::function<void(Outcome)> m_done;
        HttpReply m_reply;
        CURL* m_curl = nullptr;
        // Lets TakeResults tell a body that OnBody refused from other errors.
        bool m_isTooLong = false;

        ~Transfer() {
            // The handle must have left the multi handle by now; whoever erases a running transfer
            // removes it first.
            if (m_curl) curl_easy_cleanup(m_curl);
        }
    };

    void Run() {
        while (!m_isStopping) {
            TakeOrders();
            int running = 0;
            curl_multi_perform(m_multi, &running);
            TakeResults();
            // Waits for network activity or a wake-up, a second at most. A wake-up that came
            // before this call isn't lost: it ends the wait at once.
            curl_multi_poll(m_multi, nullptr, 0, 1000, nullptr);
        }
        for (auto& [id, transfer] : m_running) {
            curl_multi_remove_handle(m_multi, transfer->m_curl);
        }
        m_running.clear();
    }

    void TakeOrders() {
        std::map<uint64_t, std::unique_ptr<Transfer>> started;
        std::vector<uint64_t> cancelled;
        {
            const std::lock_guard lock(m_mutex);
            // Swapped out under the lock, so that the work with curl below doesn't hold up Start
            // and Cancel.
            started.swap(m_new);
            cancelled.swap(m_cancelled);
        }
        for (auto& [id, transfer] : started) {
            Prepare(*transfer);
            curl_multi_add_handle(m_multi, transfer->m_curl);
            // The move changes the owner but not the Transfer's address, so the pointers given to
            // curl in Prepare stay good.
            m_running.emplace(id, std::move(transfer));
        }
        for (const uint64_t id : cancelled) {
            const auto it = m_running.find(id);
            // It finished before the cancellation was read.
            if (it == m_running.end()) continue;
            curl_multi_remove_handle(m_multi, it->second->m_curl);
            m_running.erase(it);
        }
    }

    static void Prepare(Transfer& transfer) {
        CURL* const curl = transfer.m_curl = curl_easy_init();
        const HttpRequest& request = transfer.m_request;
        curl_easy_setopt(curl, CURLOPT_URL, request.m_url.c_str());
        curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
        // The list above covers the address itself, this one the addresses that redirections lead
        // to.
        curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
        curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 10L);
        // Keeps curl from using signals for its timeouts, which doesn't go together with several
        // threads.
        curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
        // The user's proxy would look for the game's own server on itself.
        if (IsOnThisMachine(request.m_url)) curl_easy_setopt(curl, CURLOPT_PROXY, "");
        curl_easy_setopt(curl, CURLOPT_ACCEPT_ENCODING, "");
        curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT_MS, CONNECT_TIMEOUT_MS);
        // A name that is still looked up then holds up neither the other requests nor the program's end.
        curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L);
        if (request.m_timeout > 0) {
            // Covers the whole transfer: 1.5 seconds become 1500. Without it there is no limit on
            // the total time.
            curl_easy_setopt(curl, CURLOPT_TIMEOUT_MS, static_cast<long>(request.m_timeout * 1000));
        }
        if (!request.m_isPost) {
            // A connection that died without a word would be waited for without end.
            curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, 1L);
            // Together with the limit above: less than 1 byte per second over this span ends the
            // download with an error.
            curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, LONGEST_SILENCE_SECONDS);
        } else {
            curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE,
                             static_cast<curl_off_t>(request.m_form.size()));
            // Curl doesn't copy the form, so it must stay unchanged in the Transfer until the end.
            // This option also makes the request a POST, even when the form is empty.
            curl_easy_setopt(curl, CURLOPT_POSTFIELDS, request.m_form.c_str());
        }
        // The way back from a finished handle to its Transfer, used in TakeResults.
        curl_easy_setopt(curl, CURLOPT_PRIVATE, &transfer);
        curl_easy_setopt(curl, CURLOPT_WRITEDATA, &transfer);
        curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, OnBody);
        curl_easy_setopt(curl, CURLOPT_HEADERDATA, &transfer);
        curl_easy_setopt(curl, CURLOPT_HEADERFUNCTION, OnHeader);
        // Curl leaves progress calls out by default; without this line OnProgress wouldn't run.
        curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
        curl_easy_setopt(curl, CURLOPT_XFERINFODATA, &transfer);
        curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, OnProgress);
    }

    static size_t OnBody(char* bytes, size_t size, size_t count, void* user) {
        Transfer& transfer = *static_cast<Transfer*>(user);
        std::string& body = transfer.m_reply.m_body;
        // With a limit of 100 and 90 bytes kept, 20 more make 110 and are refused, while 10 more
        // just fit. Returning 0 for a piece that isn't empty makes curl end the transfer with a
        // write error.
        transfer.m_isTooLong = body.size() + size * count > transfer.m_request.m_maxBytes;
        if (transfer.m_isTooLong) return 0;
        body.append(bytes, size * count);
        return size * count;
    }

    static size_t OnHeader(char* bytes, size_t size, size_t count, void* user) {
        Transfer& transfer = *static_cast<Transfer*>(user);
        const std::string_view line(bytes, size * count);
        const size_t colon = line.find(':');
        if (line.starts_with("HTTP/")) {
            transfer.m_reply.m_headers.clear();  // those before were a redirection's
        } else if (colon != std::string_view::npos) {
            transfer.m_reply.m_headers.emplace_back(ToLower(Trim(line.substr(0, colon))),
                                                    Trim(line.substr(colon + 1)));
        }
        return size * count;
    }

    static int OnProgress(void* user, curl_off_t total, curl_off_t now, curl_off_t, curl_off_t) {
        const Transfer& transfer = *static_cast<Transfer*>(user);
        // While the length is unknown `total` is 0 and nothing is reported. The call comes on the
        // client's thread.
        if (transfer.m_progress && total > 0) {
            transfer.m_progress(static_cast<float>(static_cast<double>(now) / static_cast<double>(total)));
        }
        // Any other value would abort the transfer.
        return 0;
    }

    void TakeResults() {
        int left = 0;
        while (const CURLMsg* const message = curl_multi_info_read(m_multi, &left)) {
            if (message->msg != CURLMSG_DONE) continue;
            // Result and handle are read out now, because the message is no longer valid once the
            // handle is removed.
            const CURLcode result = message->data.result;
            CURL* const curl = message->easy_handle;
            char* owner = nullptr;
            curl_easy_getinfo(curl, CURLINFO_PRIVATE, &owner);
            Transfer* const transfer = reinterpret_cast<Transfer*>(owner);
            long status = 0;
            curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
            curl_multi_remove_handle(m_multi, curl);

            Outcome outcome;
            outcome.m_reply = std::move(transfer->m_reply);
            outcome.m_reply.m_status = static_cast<int>(status);
            if (result != CURLE_OK) {
                // A broken transfer may already have status 200 and half a body. Emptying the
                // reply sets the status back to 0, which marks it as no answer.
                outcome.m_reply = {};
                outcome.m_error =
                    transfer->m_isTooLong ? "The answer is too long" : curl_easy_strerror(result);
            }
            // Runs without the lock, so `done` may itself call Start or Cancel.
            transfer->m_done(std::move(outcome));
            // Found by its address, as the message doesn't carry our number. This destroys the
            // Transfer and its handle, so neither may be used afterwards.
            std::erase_if(m_running, [&](const auto& entry) { return entry.second.get() == transfer; });
        }
    }

    CURLM* m_multi = nullptr;
    std::thread m_thread;
    std::atomic<bool> m_isStopping = false;

    std::mutex m_mutex;  // guards the next four
    uint64_t m_lastId = 0;
    std::map<uint64_t, std::unique_ptr<Transfer>> m_new;
    std::vector<uint64_t> m_cancelled;

    std::map<uint64_t, std::unique_ptr<Transfer>> m_running;  // the thread's own
};

}  // namespace

std::shared_ptr<IHttpClient> MakeHttpClient() {
    return std::make_shared<CurlClient>();
}

}  // namespace platform
