/*
 * Replaces the SDK, HTTP client, notification centre and audio device with scripted ones, and
 * gathers the log. A test first scripts what a device should answer, then runs the code, then
 * reads the public lists of calls. The devices work in memory and answer at once within the call;
 * only a silenced address leaves its caller waiting. LogBook also guards the test, since an
 * exception that was logged and never read makes it fail.
 */
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "platform/audio/Audio.h"
#include "platform/http/Http.h"
#include "platform/log/Log.h"
#include "platform/sdk/Notifications.h"
#include "platform/sdk/SdkBridge.h"

// The outside world as a test scripts it. Each keeps the calls that were made.
namespace test {

class ScriptedSdk : public platform::ISdk {
public:
    struct Made {
        std::string m_method;
        platform::SdkArguments m_arguments;
    };
    std::vector<Made> Calls;

    // Runs when the method is called, for example to Answer.
    void On(const std::string& method, std::function<void()> reaction) {
        // A later reaction for the same method replaces the earlier one.
        m_reactions[method] = std::move(reaction);
    }
    // What the method returns.
    void On(const std::string& method, const char* text) { m_texts[method] = text; }
    // Takes the place of any reaction set before. The method name is captured by copy because the
    // lambda outlives this call.
    void Refuse(const std::string& method) {
        On(method, [method] { throw platform::SdkError(method + " is refused"); });
    }
    // What the SDK says by itself; arrives in a later frame.
    void Answer(std::string name, std::optional<std::string> text = std::nullopt) {
        // Says nothing as long as nobody has set a receiver with SetAnswer.
        if (m_answer) m_answer(std::move(name), std::move(text));
    }
    int CountOf(std::string_view method) const {
        return static_cast<int>(std::count_if(Calls.begin(), Calls.end(),
                                              [&](const Made& call) { return call.m_method == method; }));
    }

    // Records the call first, so that a refused one still shows in Calls and CountOf. The reaction
    // runs before the text is looked up, so it can still set what this very call returns.
    std::optional<std::string> Call(std::string_view method,
                                    const platform::SdkArguments& arguments) override {
        const std::string name(method);
        Calls.push_back({name, arguments});
        if (const auto reaction = m_reactions.find(name); reaction != m_reactions.end()) reaction->second();
        const auto text = m_texts.find(name);
        // No value means that no text was scripted, which a caller can tell from an empty text.
        return text == m_texts.end() ? std::nullopt : std::optional(text->second);
    }
    void SetAnswer(ISdk::Answer answer) override { m_answer = std::move(answer); }

private:
    std::map<std::string, std::function<void()>> m_reactions;
    std::map<std::string, std::string> m_texts;
    ISdk::Answer m_answer;
};

// Addresses are compared without their query. One that nobody scripted gets no connection.
class ScriptedHttp : public platform::IHttpClient {
public:
    std::vector<platform::HttpRequest> Requests;
    int Cancelled = 0;

    // The address has to be given without a query, since Start cuts the query off before it looks
    // here. An empty error text goes with the response, whatever the status: a 404 is still an
    // answer.
    void On(const std::string& url, std::string body, int status = 200) {
        m_outcomes[url] = {{status, std::move(body), {}}, ""};
    }
    void Fail(const std::string& url, std::string why = "Couldn't connect to server") {
        m_outcomes[url] = {{}, std::move(why)};
    }
    // The address is known but has no outcome, so neither progress nor done is called, as with a
    // server that never replies.
    void Silence(const std::string& url) { m_outcomes[url] = std::nullopt; }

    // Calls done before it returns, so the caller has no request id yet when the outcome arrives.
    uint64_t Start(const platform::HttpRequest& request, std::function<void(float)> progress,
                   std::function<void(Outcome)> done) override {
        Requests.push_back(request);
        // Without a question mark, find gives npos and substr keeps the whole address.
        const auto scripted = m_outcomes.find(request.m_url.substr(0, request.m_url.find('?')));
        if (scripted == m_outcomes.end()) {
            done({{}, "Nobody answers there"});
        } else if (scripted->second) {
            // One report halfway, for scripted failures as well as for answers.
            progress(0.5f);
            done(*scripted->second);
        }
        // The request's place in Requests, counted from 1, if done started no other request
        // meanwhile.
        return Requests.size();
    }
    void Cancel(uint64_t) override { ++Cancelled; }

private:
    std::map<std::string, std::optional<Outcome>> m_outcomes;
};

class ScriptedNotifications : public platform::INotificationCentre {
public:
    struct Notice {
        int m_id;
        std::string m_title, m_text;
        int64_t m_localTimeMs;
        std::string m_channel;
    };
    std::vector<Notice> Pending;
    std::vector<platform::NotificationChannel> Channels;
    int TimesCleared = 0;
    // What State reports for a pending notice; a test changes it to play another state.
    platform::NotificationState NextState = platform::NotificationState::Scheduled;

    // Only counted; Pending stays as it is.
    void ClearShown() override { ++TimesCleared; }
    void RegisterChannel(const platform::NotificationChannel& channel) override {
        Channels.push_back(channel);
    }
    // Ids begin at 1 and go on rising after CancelAll, so an old id is not given out again and
    // State answers Unknown for it.
    int Schedule(const std::string& title, const std::string& text, int64_t localTimeMs,
                 const std::string& channel) override {
        Pending.push_back({++m_lastId, title, text, localTimeMs, channel});
        return m_lastId;
    }
    void CancelAll() override { Pending.clear(); }
    platform::NotificationState State(int id) override {
        const bool isPending =
            std::any_of(Pending.begin(), Pending.end(), [id](const Notice& n) { return n.m_id == id; });
        return isPending ? NextState : platform::NotificationState::Unknown;
    }

private:
    int m_lastId = 0;
};

class ScriptedAudio : public platform::IAudioDevice {
public:
    // Stopped sounds stay in Played with their last volume, so a test can look at them afterwards.
    struct Sound {
        uint32_t m_id;
        std::string m_name;
        float m_volume;
        bool m_isStopped = false;
    };
    std::vector<Sound> Played;
    std::vector<int64_t> Vibrations;

    void Play(uint32_t id, std::shared_ptr<const platform::AudioClip> clip, float volume) override {
        Played.push_back({id, clip->m_name, volume});
    }
    void SetVolume(uint32_t id, float volume) override { Find(id).m_volume = volume; }
    void Stop(uint32_t id) override { Find(id).m_isStopped = true; }
    void Vibrate(int64_t milliseconds) override { Vibrations.push_back(milliseconds); }

private:
    // The id must have gone through Play before, because the place found is used without a check.
    Sound& Find(uint32_t id) {
        return *std::find_if(Played.begin(), Played.end(),
                             [id](const Sound& sound) { return sound.m_id == id; });
    }
};

// What was logged since its making. An exception that the test never asked for fails it.
class LogBook {
public:
    // The sink holds this object's address, which is why copying is forbidden below. The lock lets
    // entries come from another thread while the test reads.
    LogBook() {
        m_sink = platform::Log::AddSink([this](const platform::LogEntry& entry) {
            const std::lock_guard lock(m_mutex);
            m_entries.push_back(entry);
        });
    }
    // The sink goes first, so that no entry is added while the loop reads without the lock.
    ~LogBook() {
        platform::Log::RemoveSink(m_sink);
        for (const platform::LogEntry& entry : m_entries) {
            if (IsException(entry) && !m_hasReadExceptions) {
                ADD_FAILURE() << "unread exception: " << entry.m_text << " " << entry.m_objectPath;
            }
        }
    }
    LogBook(const LogBook&) = delete;
    LogBook& operator=(const LogBook&) = delete;

    std::vector<std::string> Lines(platform::LogKind kind) {
        const std::lock_guard lock(m_mutex);
        const bool wantsExceptions = kind == platform::LogKind::Exception;
        // Reading exceptions once marks all of them as expected, including those logged later.
        m_hasReadExceptions = m_hasReadExceptions || wantsExceptions;
        std::vector<std::string> lines;
        for (const platform::LogEntry& entry : m_entries) {
            if (entry.m_kind == kind || (wantsExceptions && IsException(entry)))
                lines.push_back(entry.m_text);
        }
        return lines;
    }
    // Also forgets exceptions nobody has read, so they no longer fail the test.
    void Clear() {
        const std::lock_guard lock(m_mutex);
        m_entries.clear();
    }

private:
    // Also one that a callback threw and its caller survived.
    static bool IsException(const platform::LogEntry& entry) {
        return entry.m_kind == platform::LogKind::Exception ||
               entry.m_text.starts_with("InvokeSafely Exception");
    }

    std::mutex m_mutex;
    std::vector<platform::LogEntry> m_entries;
    int m_sink = 0;
    bool m_hasReadExceptions = false;
};

}  // namespace test
