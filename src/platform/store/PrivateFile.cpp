#include "platform/store/PrivateFile.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cctype>
#include <cerrno>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <mutex>
#include <set>
#include <string>
#include <vector>

#include "platform/log/Log.h"

namespace platform {
namespace {

// What a killed game has left behind of this file. Those of a game that runs just now are young.
void RemoveLeftovers(const std::filesystem::path& path) {
    constexpr size_t MARK = 7;  // ".a1B2c3"
    const std::string name = path.filename().string();
    const auto old = std::filesystem::file_time_type::clock::now() - std::chrono::minutes(10);
    std::error_code error;
    std::vector<std::filesystem::path> leftovers;
    for (const auto& file : std::filesystem::directory_iterator(path.parent_path(), error)) {
        const std::string other = file.path().filename().string();
        const bool isOurs =
            other.size() == name.size() + MARK && other.starts_with(name + ".") &&
            std::all_of(other.end() - MARK + 1, other.end(), [](unsigned char c) { return std::isalnum(c); });
        if (isOurs && file.last_write_time(error) < old && !error) leftovers.push_back(file.path());
    }
    for (const std::filesystem::path& file : leftovers)
        std::filesystem::remove(file, error);
}

// A new file beside `path`, written and flushed to the disk; its name, or empty when that failed.
std::string WriteBeside(const std::string& path, std::string_view content) {
    static std::set<std::string> s_tidied;
    static std::mutex s_lock;
    {
        const std::lock_guard lock(s_lock);
        if (s_tidied.insert(path).second) RemoveLeftovers(path);
    }
    std::string temporary = path + ".XXXXXX";
    const int file = mkostemp(temporary.data(), O_CLOEXEC);  // made for the user alone
    if (file < 0) return "";
    size_t written = 0;
    while (written < content.size()) {
        const ssize_t count = write(file, content.data() + written, content.size() - written);
        if (count < 0 && errno == EINTR) continue;
        if (count <= 0) break;
        written += static_cast<size_t>(count);
    }
    const bool isWhole = written == content.size() && fsync(file) == 0;
    if (close(file) != 0 || !isWhole) {
        unlink(temporary.c_str());
        return "";
    }
    return temporary;
}

}  // namespace

bool MakePrivateFolder(const std::string& path) {
    std::error_code error;
    if (std::filesystem::is_directory(path, error)) return true;
    const std::string parent = std::filesystem::path(path).parent_path().string();
    if (!parent.empty() && parent != path && !MakePrivateFolder(parent)) return false;
    return mkdir(path.c_str(), 0700) == 0 || errno == EEXIST;
}

std::optional<std::string> ReadPrivateFile(const std::string& path) {
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NOFOLLOW);
    if (file < 0) return std::nullopt;
    std::string content;
    char buffer[16384];
    ssize_t count = 0;
    while ((count = read(file, buffer, sizeof buffer)) > 0 || (count < 0 && errno == EINTR)) {
        if (count > 0) content.append(buffer, static_cast<size_t>(count));
    }
    close(file);
    if (count < 0) return std::nullopt;
    return content;
}

bool WritePrivateFile(const std::string& path, std::string_view content) {
    const std::string temporary = WriteBeside(path, content);
    if (temporary.empty()) return false;
    if (rename(temporary.c_str(), path.c_str()) == 0) return true;
    unlink(temporary.c_str());
    return false;
}

bool CreatePrivateFile(const std::string& path, std::string_view content) {
    const std::string temporary = WriteBeside(path, content);
    if (temporary.empty()) return false;
    const bool isNew = link(temporary.c_str(), path.c_str()) == 0;
    unlink(temporary.c_str());
    return isNew;
}

void SetFileAside(const std::string& path, std::string_view reason) {
    const std::string aside = path + ".damaged";
    const bool isMoved = rename(path.c_str(), aside.c_str()) == 0;
    Log::Error(std::string(reason) + (isMoved ? ", set aside as " + aside : ", " + path + " stays"));
}

}  // namespace platform
