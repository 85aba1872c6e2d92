/*
 * Sends requests to an IHttpClient, or reads shipped files in its place, and brings the outcome
 * back as a OneShot's answer. Send enters each request in s_running under a key of its own.
 * Finish, an abort and StopHttp each take the entry out before they act on it, so the first of
 * them decides and the others find nothing. Outcomes of every origin pass through FinishLater,
 * which moves them to a later frame. Progress is reported once StartHttp has added its step.
 */
#include "platform/http/Http.h"

#include <atomic>
#include <map>
#include <optional>

#include "base/Hex.h"
#include "platform/app/Application.h"
#include "platform/app/Frame.h"
#include "platform/app/LaterFrame.h"
#include "platform/app/Platform.h"
#include "platform/content/ShippedFiles.h"

namespace platform {
namespace {

using Answer = OneShot<HttpReply>::Answer;

// What the main thread keeps of a request; the client's thread knows its number only.
struct Running {
    Answer m_answer;
    Http::Progress m_progress;
    // Shared with the client's callback, which writes it on another thread and may outlive this
    // entry.
    std::shared_ptr<std::atomic<float>> m_share;
    // Stays 0 for shipped files and when there is no client: then there is nothing to cancel.
    uint64_t m_clientId = 0;
};
std::map<uint64_t, Running> s_running;
// Keys aren't used twice, so a late outcome can't reach another request.
uint64_t s_lastKey = 0;

// The texts begin with a space because Finish puts them right behind the number: 404 gives "404
// Not Found", while 418 stays "418".
const char* ReasonOf(int status) {
    switch (status) {
        case 400:
            return " Bad Request";
        case 401:
            return " Unauthorized";
        case 403:
            return " Forbidden";
        case 404:
            return " Not Found";
        case 408:
            return " Request Timeout";
        case 429:
            return " Too Many Requests";
        case 500:
            return " Internal Server Error";
        case 502:
            return " Bad Gateway";
        case 503:
            return " Service Unavailable";
        case 504:
            return " Gateway Timeout";
        default:
            return "";
    }
}

void Report(const Http::Progress& progress, float share) {
    try {
        // An exception from a receiver ends here, so it keeps neither the other receivers from
        // their reports nor a finished request from its answer.
        progress(share);
    } catch (...) {
        detail::LogCallbackException("download progress");
    }
}

void Finish(uint64_t key, IHttpClient::Outcome outcome) {
    const auto it = s_running.find(key);
    // The request was aborted or dropped while its outcome was on the way.
    if (it == s_running.end()) return;
    const Running running = std::move(it->second);
    // Taken out before any receiver runs, since receivers may start or end requests and thereby
    // change the map.
    s_running.erase(it);

    HttpReply& reply = outcome.m_reply;
    if (reply.m_status == 0) {
        // Without an answer the text is, for example, "0 There is no network".
        running.m_answer.Fail(HttpError("0 " + outcome.m_error, "", {}));
    } else if (reply.m_status >= 400) {
        running.m_answer.Fail(HttpError(std::to_string(reply.m_status) + ReasonOf(reply.m_status),
                                        std::move(reply.m_body), std::move(reply.m_headers)));
    } else {
        // A body of unknown length has stood at 0 until now. Failures get no closing report.
        if (running.m_progress) Report(running.m_progress, 1);
        running.m_answer.Succeed(reply);
    }
}

// Also called on the client's thread, so it passes the key on and leaves s_running alone.
void FinishLater(uint64_t key, IHttpClient::Outcome outcome) {
    detail::PostToLaterFrame(
        Owner::Program(), [key, outcome = std::move(outcome)]() mutable { Finish(key, std::move(outcome)); });
}

// "%41" becomes "A". A percent sign without two hex digits behind it, as in "%zz" or a final "%4",
// stays as it is.
std::string Unescape(std::string_view text) {
    const auto digit = [](char c) {
        return c >= '0' && c <= '9'   ? c - '0'
               : c >= 'a' && c <= 'f' ? c - 'a' + 10
               : c >= 'A' && c <= 'F' ? c - 'A' + 10
                                      : -1;
    };
    std::string plain;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '%' && i + 2 < text.size() && digit(text[i + 1]) >= 0 && digit(text[i + 2]) >= 0) {
            plain += static_cast<char>(digit(text[i + 1]) * 16 + digit(text[i + 2]));
            i += 2;
        } else {
            plain += text[i];
        }
    }
    return plain;
}

// The name of a shipped file that the address means; nothing for an address of the web.
std::optional<std::string> PackageFileName(std::string_view url) {
    constexpr std::string_view PACKAGE = "jar:file://", INSIDE = "!/assets/", FILE = "file://";
    if (url.starts_with(PACKAGE)) {
        const size_t inside = url.find(INSIDE);
        // A package address without the inner folder gives an empty name, not nullopt: Send then
        // looks among the shipped files and doesn't turn to the network.
        return inside == std::string_view::npos ? "" : Unescape(url.substr(inside + INSIDE.size()));
    }
    if (!url.starts_with(FILE)) return std::nullopt;
    const std::string path = Unescape(url.substr(FILE.size()));
    // The slash at the end matters: with the folder "/opt/game", "/opt/game/a.txt" gives "a.txt",
    // but "/opt/game2/a.txt" gives an empty name.
    const std::string folder = Application::ShippedFolder() + "/";
    return path.starts_with(folder) ? path.substr(folder.size()) : "";
}

IHttpClient::Outcome ReadPackageFile(const std::string& name) {
    IHttpClient::Outcome outcome;
    const detail::ShippedFile* const file = detail::FindShippedFile(name);
    // Borrows the web's status numbers, so that Finish treats a missing file like any other 404.
    outcome.m_reply.m_status = file ? 200 : 404;
    if (file) outcome.m_reply.m_body = detail::ReadWholeFile(file->m_path);
    return outcome;
}

OneShot<HttpReply> Send(HttpRequest request, Http::Progress progress) {
    return OneShot<HttpReply>(
        [request = std::move(request), progress = std::move(progress)](const Answer& answer) {
            const uint64_t key = ++s_lastKey;
            const auto share = std::make_shared<std::atomic<float>>(0.0f);
            // Entered before the client starts. The reference stays valid when other requests are
            // added, as a std::map doesn't move its entries.
            Running& running = s_running.emplace(key, Running{answer, progress, share}).first->second;

            const std::shared_ptr<IHttpClient> client = Platform::Outside().m_http;
            const std::optional<std::string> packageFile = PackageFileName(request.m_url);
            if (packageFile) {
                FinishLater(key, ReadPackageFile(*packageFile));
            } else if (!client) {
                FinishLater(key, {{}, "There is no network"});
            } else {
                // The callbacks hold the share and the key but no reference to the entry, which
                // may be gone when they run.
                running.m_clientId = client->Start(
                    request, [share](float now) { *share = now; },
                    [key](IHttpClient::Outcome outcome) { FinishLater(key, std::move(outcome)); });
            }
            answer.OnAbort([key, client] {
                const auto it = s_running.find(key);
                if (it == s_running.end()) return;
                const Running aborted = std::move(it->second);
                // Erased before Cancel, so that an outcome already posted finds no entry and is
                // dropped.
                s_running.erase(it);
                if (client && aborted.m_clientId) client->Cancel(aborted.m_clientId);
            });
        });
}

void ReportProgress() {
    // The keys are gathered first, because a receiver that starts or ends requests would upset a
    // walk through the map itself.
    std::vector<uint64_t> keys;
    for (const auto& [key, running] : s_running) {
        if (running.m_progress) keys.push_back(key);
    }
    for (const uint64_t key : keys) {
        const auto it = s_running.find(key);  // a receiver may end other requests
        if (it == s_running.end()) continue;
        // A copy, since the receiver may end its own request and so destroy the entry while it
        // runs.
        const Http::Progress progress = it->second.m_progress;
        Report(progress, *it->second.m_share);
    }
}

}  // namespace

OneShot<HttpReply> Http::Get(std::string url, Progress progress, size_t maxBytes) {
    HttpRequest request;
    request.m_url = std::move(url);
    request.m_maxBytes = maxBytes;
    return Send(std::move(request), std::move(progress));
}

OneShot<HttpReply> Http::PostForm(std::string url, HttpFields fields, float timeout) {
    HttpRequest request;
    request.m_url = std::move(url);
    request.m_isPost = true;
    request.m_timeout = timeout;
    for (const auto& [name, value] : fields) {
        // The fields a = "1 2" and b = "x&y" become "a=1%202&b=x%26y", so an ampersand within a
        // value can't be taken for a separator.
        if (!request.m_form.empty()) request.m_form += '&';
        request.m_form += EscapeUrl(name) + "=" + EscapeUrl(value);
    }
    return Send(std::move(request), nullptr);
}

// Works byte by byte: a letter outside ASCII, such as "ä" in UTF-8, becomes "%C3%A4".
std::string EscapeUrl(std::string_view text) {
    std::string escaped;
    for (const char c : text) {
        const bool isPlain = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') ||
                             std::string_view("-._~").find(c) != std::string_view::npos;
        if (isPlain) {
            escaped += c;
        } else {
            escaped += '%';
            base::AppendHex(escaped, static_cast<uint8_t>(c), base::UPPER_HEX);
        }
    }
    return escaped;
}

namespace detail {

void StartHttp() {
    Frame::AddStep(Phase::Posted, ReportProgress);
}

void StopHttp() {
    // Emptied first, so outcomes that still come in find nothing. The dropped requests get neither
    // success nor failure from here.
    const std::map<uint64_t, Running> dropped = std::exchange(s_running, {});
    const std::shared_ptr<IHttpClient> client = Platform::Outside().m_http;
    for (const auto& [key, running] : dropped) {
        if (client && running.m_clientId) client->Cancel(running.m_clientId);
    }
}

}  // namespace detail
}  // namespace platform
