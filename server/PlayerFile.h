#pragma once

#include <functional>
#include <optional>
#include <string>

#include "codec/Codec.h"
#include "server/PlayerState.h"

namespace VelmorGames::LocalServer {

// Keeps the player in one file, which is always whole: a new one takes the old one's place at once.
class PlayerFile {
public:
    // With an empty path nothing is kept.
    explicit PlayerFile(std::string path) : m_path(std::move(path)) {}

    // Nothing when there is no file yet. A damaged one is renamed, and `log` told so.
    std::optional<PlayerState> Read(const std::function<void(const std::string&)>& log);
    // Nothing is written when nothing has changed. Throws std::system_error.
    void Write(const PlayerState& player);

private:
    const std::string m_path;
    Codec::Bytes m_written;
};

}  // namespace VelmorGames::LocalServer
