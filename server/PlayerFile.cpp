/*
 * Loads the player from a file and saves it again, so that a crash in the middle of saving leaves
 * the old file in place. Write encodes the state, skips the disk if the bytes equal those last
 * read or written, and otherwise fills a second file and renames it over the first. Read remembers
 * the bytes it accepted in m_written, which is what Write compares with.
 */
#include "server/PlayerFile.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <system_error>

namespace VelmorGames::LocalServer {
namespace {

// Reads errno, so nothing that may change it can come between the failed call and this one.
[[noreturn]] void FailAt(const std::string& path) {
    throw std::system_error(errno, std::generic_category(), path);
}

// A single write may take only part of the bytes, so the rest is offered again, also after an
// interruption by a signal.
void WriteWhole(const std::string& path, Codec::ByteView bytes) {
    const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    if (file < 0) FailAt(path);
    bool isWritten = true;
    while (isWritten && !bytes.empty()) {
        const ssize_t count = write(file, bytes.data(), bytes.size());
        isWritten = count > 0 || (count < 0 && errno == EINTR);
        if (count > 0) bytes = bytes.subspan(size_t(count));
    }
    // The bytes must be on the disk before the caller renames the file over the old one.
    isWritten = isWritten && fsync(file) == 0;
    // close may change errno, which FailAt still needs.
    const int error = errno;
    close(file);
    errno = error;
    if (!isWritten) FailAt(path);
}

}  // namespace

std::optional<PlayerState> PlayerFile::Read(const std::function<void(const std::string&)>& log) {
    if (m_path.empty()) return std::nullopt;
    std::ifstream file(m_path, std::ios::binary);
    if (!file) {
        // Whoever begins anew beside a player that can't be read just now would write over it.
        if (errno != ENOENT) FailAt(m_path);
        return std::nullopt;
    }
    Codec::Bytes bytes(std::istreambuf_iterator<char>(file), {});
    std::string reason = "it holds something else";
    try {
        if (std::optional<PlayerState> player = Codec::ReadStored<PlayerState>(bytes)) {
            m_written = std::move(bytes);
            return player;
        }
    } catch (const Codec::CodecError& error) {
        reason = error.what();
    }
    std::string aside = m_path + ".damaged";
    // Earlier damaged files are kept: the names tried are .damaged, .damaged2, .damaged3 and so
    // on.
    for (int i = 2; std::filesystem::exists(aside); ++i)
        aside = m_path + ".damaged" + std::to_string(i);
    std::filesystem::rename(m_path, aside);
    log("The player's file was damaged (" + reason + "); it is now " + aside);
    return std::nullopt;
}

void PlayerFile::Write(const PlayerState& player) {
    if (m_path.empty()) return;
    Codec::Bytes bytes = Codec::WriteStored(player);
    if (bytes == m_written) return;
    const std::filesystem::path path = m_path;
    if (path.has_parent_path()) std::filesystem::create_directories(path.parent_path());
    // The new file lies in the same directory, so the rename stays within one file system and
    // replaces the old file in one step.
    WriteWhole(m_path + ".new", bytes);
    std::filesystem::rename(m_path + ".new", m_path);
    // Set only after the rename. If anything before it throws, the next Write tries again.
    m_written = std::move(bytes);
}

}  // namespace VelmorGames::LocalServer
