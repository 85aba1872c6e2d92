#pragma once

#include <string>
#include <utility>

#include "platform/data/Records.h"
#include "platform/http/Http.h"

namespace VelmorGames {

struct ObservableWWWX {
    static constexpr size_t MAX_ANSWER = 1 << 20;

    // The record under "data" in a JSON answer. Fails with an HttpError, or with a FormatError for anything else
    // than such an answer.
    template <class T>
    static platform::OneShot<T> Get(std::string url, platform::Http::Progress progress = nullptr) {
        using Answer = typename platform::OneShot<T>::Answer;
        return platform::OneShot<T>(
            [url = std::move(url), progress = std::move(progress)](const Answer& answer) {
                const auto read = [answer](const platform::HttpReply& reply) {
                    try {
                        T record;
                        platform::FromJson(platform::JsonValue::Parse(reply.m_body)["data"], record);
                        answer.Succeed(record);
                    } catch (const platform::FormatError& error) {
                        answer.Fail(error);
                    }
                };
                answer.Holds(
                    platform::Http::Get(url, progress, MAX_ANSWER)
                        .Subscribe(read, [answer](const std::exception_ptr& error) { answer.Fail(error); }));
            });
    }
};

}  // namespace VelmorGames
