#pragma once

#include <span>

namespace VelmorGames {

// What the player is told for a reply's code. Screens and popups check replies with a table of these:
//
//     constexpr ReplyTip TIPS[] = {{2, "UI_MSG_NOT_ENOUGH"}, {3, 101000131}};
//     Ask(request, TIPS, [](const auto& reply) { … });
//
// 1 is success. Every code that the table lacks says that it didn't work; one with an empty key says nothing, for
// whoever asked has an answer of his own.
struct ReplyTip {
    static constexpr int ANY = -1;  // for every code but 1 that the table lacks

    constexpr ReplyTip(int code, int textId) : m_code(code), m_textId(textId) {}
    constexpr ReplyTip(int code, const char* key) : m_code(code), m_key(key) {}

    // Null when there is nothing to say.
    static const ReplyTip* Find(int code, std::span<const ReplyTip> tips);

    int m_code;
    int m_textId = 0;
    const char* m_key = nullptr;  // goes first
};

}  // namespace VelmorGames
