/*
 * Tests HTTP from both ends. The HttpTest cases prepare answers on m_http, send requests through
 * Http and step frames with Run until Subscribe has put the reply or error into a Result. The last
 * test drives the client from MakeHttpClient over real sockets against TinyServer, which hands out
 * raw answers from a thread of its own. Also covered are package addresses, which are answered
 * from shipped files and never reach m_http.
 */
#include "platform/http/Http.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "Outside.h"

using namespace platform;

namespace {

// Filled through references held by the subscription, so it must outlive the request. The body
// comes from the reply or, after an HTTP error, from the error.
struct Result {
    std::string m_body, m_error;
    bool m_isCompleted = false;
};

Subscription Subscribe(const OneShot<HttpReply>& request, Result& result) {
    return request.Subscribe([&result](const HttpReply& reply) { result.m_body = reply.m_body; },
                             [&result](const std::exception_ptr& error) {
                                 // An exception_ptr can only be looked into by rethrowing it;
                                 // anything but an HttpError goes on out of this handler.
                                 try {
                                     std::rethrow_exception(error);
                                 } catch (const HttpError& e) {
                                     result.m_error = e.Text();
                                     result.m_body = e.Body();
                                 }
                             },
                             [&result] { result.m_isCompleted = true; });
}

// Answers one request after the other on a free loopback port, each with the next of these texts.
class TinyServer {
public:
    // The port is left at 0, so bind picks a free one and getsockname reads it back for Url.
    // Listening starts before the thread does, so a client may connect as soon as the constructor
    // is done.
    explicit TinyServer(std::vector<std::string> answers) : m_socket(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        EXPECT_EQ(bind(m_socket, reinterpret_cast<sockaddr*>(&address), size), 0);
        listen(m_socket, 8);
        getsockname(m_socket, reinterpret_cast<sockaddr*>(&address), &size);
        m_port = ntohs(address.sin_port);
        m_thread = std::thread([this, answers = std::move(answers)] {
            for (const std::string& answer : answers) {
                const int peer = accept(m_socket, nullptr, nullptr);
                char buffer[4096];
                // One read is taken for the whole request, so requests must be short; a failed
                // read is kept as an empty text.
                const ssize_t count = recv(peer, buffer, sizeof buffer, 0);
                m_requests.emplace_back(buffer, count > 0 ? static_cast<size_t>(count) : 0);
                // Without MSG_NOSIGNAL, a client that has already hung up would end the process
                // with SIGPIPE.
                send(peer, answer.data(), answer.size(), MSG_NOSIGNAL);
                close(peer);
            }
        });
    }
    ~TinyServer() {
        // Waits until every answer has been handed out, so a test must make as many connections as
        // it gave answers or it hangs here.
        m_thread.join();
        close(m_socket);
    }
    std::string Url(const std::string& path) const {
        return "http://127.0.0.1:" + std::to_string(m_port) + path;
    }

    std::vector<std::string> m_requests;

private:
    int m_socket;
    int m_port = 0;
    std::thread m_thread;
};

}  // namespace

class HttpTest : public Outside {};

TEST_F(HttpTest, AnswersInALaterFrame) {
    m_http->On("http://host/ok", "body");
    m_http->On("http://host/gone", "why", 404);
    m_http->Fail("http://host/down");
    Result ok, gone, down;
    float progress = 0;
    // The exception thrown here must end up in the log, while the reply still arrives.
    const auto follow = [&](float share) {
        progress = share;
        throw std::runtime_error("costs nobody the answer");
    };
    // The prepared address has no query, yet it answers this one. The returned Subscription is
    // dropped, which doesn't end it.
    Subscribe(Http::Get("http://host/ok?token=1", follow), ok);
    Subscribe(Http::Get("http://host/gone"), gone);
    Subscribe(Http::PostForm("http://host/down", {{"log", "a&b=c d"}, {"x", "ü"}}, 3), down);
    EXPECT_FALSE(ok.m_isCompleted);
    Run(1);
    EXPECT_TRUE(ok.m_isCompleted);
    EXPECT_EQ(ok.m_body, "body");
    EXPECT_EQ(progress, 1);
    EXPECT_FALSE(m_log.Lines(LogKind::Exception).empty());
    EXPECT_EQ(gone.m_error, "404 Not Found");
    EXPECT_EQ(gone.m_body, "why");
    EXPECT_EQ(down.m_error, "0 Couldn't connect to server");
    // Separators inside a value are escaped, the space becomes %20 rather than a plus, and ü is
    // escaped as its two UTF-8 bytes.
    EXPECT_EQ(m_http->Requests.back().m_form, "log=a%26b%3Dc%20d&x=%C3%BC");
}

TEST_F(HttpTest, EndingTheSubscriptionCancels) {
    m_http->Silence("http://host/slow");
    Result result;
    Subscription request = Subscribe(Http::Get("http://host/slow"), result);
    Run(2);
    request.End();
    // A second End does nothing, so one cancellation is counted.
    request.End();
    EXPECT_EQ(m_http->Cancelled, 1);
}

TEST_F(HttpTest, PackageAddressesReadShippedFilesOnly) {
    Ship("My Config.json", "{}");
    // Lies beside the shipped folder, where the paths with two dots below would lead.
    std::ofstream(m_folder + "/secret") << "secret";
    struct Case {
        std::string m_url, m_body, m_error;
    };
    // What stands before !/assets/ in a jar address doesn't matter. Escapes are decoded, so %20
    // finds the file with a space and %2e%2e must be refused just like two plain dots. A refusal
    // looks the same as a missing file.
    const Case cases[] = {
        {"jar:file:///data/app/base.apk!/assets/My%20Config.json", "{}", ""},
        {"file://" + m_folder + "/shipped/My%20Config.json", "{}", ""},
        {"file://" + m_folder + "/secret", "", "404 Not Found"},
        {"file://" + m_folder + "/shipped/../secret", "", "404 Not Found"},
        {"file://" + m_folder + "/shipped/%2e%2e/secret", "", "404 Not Found"},
        {"jar:file:///x!/assets/../../secret", "", "404 Not Found"},
        {"file:///etc/hostname", "", "404 Not Found"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_url);
        Result result;
        Subscribe(Http::Get(c.m_url), result);
        Run(1);
        EXPECT_EQ(result.m_body, c.m_body);
        EXPECT_EQ(result.m_error, c.m_error);
    }
    EXPECT_TRUE(m_http->Requests.empty());
}

TEST(HttpClient, CarriesOutRealRequests) {
    setenv("http_proxy", "http://127.0.0.1:9", 1);  // isn't asked for what is on this machine
    // One answer per connection, in the order of the calls below: /first takes two because it is
    // redirected to /second, then come /log and /evil. The file address at the end makes no
    // connection.
    TinyServer server({"HTTP/1.1 302 Found\r\nLocation: /second\r\nContent-Length: 0\r\n\r\n",
                       "HTTP/1.1 200 OK\r\nX-Kind: test\r\nContent-Length: 5\r\n\r\nhello",
                       "HTTP/1.1 500 Oops\r\nContent-Length: 0\r\n\r\n",
                       "HTTP/1.1 302 Found\r\nLocation: file:///etc/passwd\r\nContent-Length: 0\r\n\r\n"});
    const std::shared_ptr<IHttpClient> client = MakeHttpClient();
    // Makes the call blocking: it waits up to 1000 times 10 ms, ten seconds in all. The callback
    // shares ownership of flag and outcome, so both outlive a wait that was given up, and it sets
    // the flag only after storing the outcome.
    const auto fetch = [&](const HttpRequest& request) {
        const auto done = std::make_shared<std::atomic<bool>>(false);
        const auto outcome = std::make_shared<IHttpClient::Outcome>();
        client->Start(
            request, [](float) {},
            [=](IHttpClient::Outcome result) {
                *outcome = std::move(result);
                *done = true;
            });
        for (int i = 0; i < 1000 && !*done; ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        return *outcome;
    };
    const IHttpClient::Outcome found = fetch({server.Url("/first"), false, "", 5});
    EXPECT_EQ(found.m_reply.m_status, 200);
    EXPECT_EQ(found.m_reply.m_body, "hello");
    ASSERT_EQ(found.m_reply.m_headers.size(), 2u) << "the redirection's are gone";
    // Header names come in lower case, whatever the server wrote.
    EXPECT_EQ(found.m_reply.m_headers[0], (std::pair<std::string, std::string>{"x-kind", "test"}));
    EXPECT_EQ(fetch({server.Url("/log"), true, "a=b", 5}).m_reply.m_status, 500);
    // The answer redirects to a local file, which must not be followed: no status and no content.
    const IHttpClient::Outcome local = fetch({server.Url("/evil"), false, "", 5});
    EXPECT_EQ(local.m_reply.m_status, 0);
    EXPECT_EQ(local.m_reply.m_body, "");
    EXPECT_EQ(fetch({"file:///etc/passwd", false, "", 5}).m_reply.m_body, "");
    // Index 2 is /log, after /first and /second; the form follows the blank line that ends the
    // headers.
    EXPECT_TRUE(server.m_requests[2].ends_with("\r\n\r\na=b"));
}
