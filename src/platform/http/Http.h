#pragma once

#include <cstdint>
#include <functional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/rx/Observable.h"

namespace platform {

using HttpFields = std::vector<std::pair<std::string, std::string>>;

struct HttpReply {
    int m_status = 0;
    std::string m_body;
    HttpFields m_headers;  // names in lower case
};

// No connection, or an answer of status 400 and above.
class HttpError : public std::runtime_error {
public:
    HttpError(std::string text, std::string body, HttpFields headers)
        : std::runtime_error(text),
          m_text(std::move(text)),
          m_body(std::move(body)),
          m_headers(std::move(headers)) {}

    // Begins with the status number, "404 Not Found", or with 0 when no answer came.
    const std::string& Text() const { return m_text; }
    const std::string& Body() const { return m_body; }
    const HttpFields& Headers() const { return m_headers; }

private:
    std::string m_text, m_body;
    HttpFields m_headers;
};

// Requests whose answers arrive in a later frame. Ending the subscription cancels the request.
// An error that isn't handled is logged, without the address's query.
class Http {
public:
    // Told each frame while the body arrives, from 0 to 1; 0 while its length is unknown.
    using Progress = std::function<void(float)>;

    // Addresses of the program's package ("jar:file://…!/assets/NAME" or a file below the shipped
    // folder) read shipped files and nothing else.
    // A longer body than `maxBytes` is an error.
    static OneShot<HttpReply> Get(std::string url, Progress progress = nullptr, size_t maxBytes = 512 << 20);
    // `timeout` in seconds, 0 for none.
    static OneShot<HttpReply> PostForm(std::string url, HttpFields fields, float timeout = 0);
};

// Texts as they stand in an address or a form: all but letters, digits and "-._~" as %XX.
std::string EscapeUrl(std::string_view text);

struct HttpRequest {
    std::string m_url;
    bool m_isPost = false;
    std::string m_form;
    float m_timeout = 0;
    size_t m_maxBytes = 512 << 20;
};

// Who carries requests out. Both functions are called from any thread, `done` once at the most.
class IHttpClient {
public:
    struct Outcome {
        HttpReply m_reply;    // status 0 when no answer came
        std::string m_error;  // then: why
    };
    virtual ~IHttpClient() = default;
    // Returns a number for Cancel. Doesn't call `done` inside the call.
    virtual uint64_t Start(const HttpRequest& request, std::function<void(float)> progress,
                           std::function<void(Outcome)> done) = 0;
    virtual void Cancel(uint64_t id) = 0;
};

// With libcurl, on a thread of its own: http and https only, at most ten redirections.
std::shared_ptr<IHttpClient> MakeHttpClient();

}  // namespace platform
