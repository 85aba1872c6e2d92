#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace base {

// Length in bytes of the well-formed character at the start of `text`, or 0 if there is none.
size_t CharacterLength(std::string_view text);

// The character at byte `at`, which moves behind it. Damaged bytes read as U+FFFD, one by one.
char32_t NextCharacter(std::string_view text, size_t& at);

size_t CountCharacters(std::string_view text);

// Not only blanks, joiners and marks that leave no trace: a name made of them couldn't be found or tapped.
bool CanBeSeen(std::string_view text);

// Byte `at` lies inside of a character: don't cut there.
inline bool IsInsideCharacter(std::string_view text, size_t at) {
    return at < text.size() && (static_cast<unsigned char>(text[at]) & 0xC0) == 0x80;
}

// The text itself if it is UTF-8; otherwise with U+FFFD for what is not. Texts from
// outside pass through here, so that nothing behind it meets a broken one.
std::string ToUtf8(std::string_view text);

}  // namespace base
