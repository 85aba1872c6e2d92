#pragma once

#include <cstddef>
#include <stdexcept>
#include <string>

namespace platform {

// Text or bytes from outside that a reader refuses. Nothing was changed by the attempt.
class FormatError : public std::runtime_error {
public:
    explicit FormatError(const std::string& text, int line = 0)
        : std::runtime_error(line > 0 ? "line " + std::to_string(line) + ": " + text : text), m_line(line) {}

    int Line() const { return m_line; }  // 0 when unknown

private:
    int m_line;
};

// What the readers of this folder accept at most.
inline constexpr size_t MAX_DOCUMENT_BYTES = 64 * 1024 * 1024;
inline constexpr int MAX_DOCUMENT_DEPTH = 200;

}  // namespace platform
