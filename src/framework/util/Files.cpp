/*
 * Finds the folders for shipped and saved data, and reads and writes whole files. File system
 * failures come back as false or empty text rather than as exceptions. Writing doesn't create
 * folders, so call EnsureDir with the file's path first when its folder may be absent.
 */
#include "framework/util/Files.h"

#include <filesystem>
#include <fstream>
#include <sstream>

#include "framework/services/DebugLogger.h"
#include "framework/services/InterfaceSDK.h"
#include "platform/app/Application.h"

namespace VelmorGames::Utility {
namespace {

const DebugLogger& Logger() {
    static const DebugLogger logger("Utility");
    return logger;
}

}  // namespace

std::string StreamingAssetsPath() {
    // A URL into the application's archive, not a path that the file functions here could open.
    return "jar:file://" + Application::ShippedFolder() + "!/assets";
}

const std::string& PersistentDataPath() {
    static std::string path;
    if (!path.empty()) return path;
    path = Application::DataFolder();
    constexpr uint8_t PROBE[] = {0, 0};
    // The data folder counts only if a small file can be written there; else the SDK's folder is
    // taken. The choice is kept for later calls unless it is empty.
    if (path.size() < 2 || !WriteData(PROBE, path + "/Try.txt")) path = InterfaceSDK::getSDCardPath();
    return path;
}

std::string FixUrl(std::string_view url) {
    if (url.empty()) Logger().Error("FixUrl : strUrl is NULL!\r\n");
    std::string fixed;
    // Only spaces are replaced. An existing "%20" stays as it is, so fixing a URL twice does no
    // harm.
    for (const char c : url) {
        if (c == ' ') {
            fixed += "%20";
        } else {
            fixed += c;
        }
    }
    return fixed;
}

void EnsureDir(const std::string& filePath) {
    const size_t slash = filePath.rfind('/');
    // A bare file name or one directly under the root needs no folder; "/a/b/c.txt" leads to
    // "/a/b".
    if (slash == std::string::npos || slash == 0) return;
    const std::string folder = filePath.substr(0, slash);
    if (!IsDirExist(folder)) Mkdir(folder);
}

bool IsDirExist(const std::string& path) {
    std::error_code error;
    return std::filesystem::is_directory(path, error);
}

bool Mkdir(const std::string& path) {
    std::error_code error;
    std::filesystem::create_directories(path, error);
    if (error) Logger().ErrorFormat("{0} can't be made: {1}", path, error.message());
    // A folder that exists already is no error, so the result is true for it too.
    return !error;
}

bool WriteData(std::span<const uint8_t> data, const std::string& fileName) {
    std::ofstream file(fileName, std::ios::binary | std::ios::trunc);
    file.write(reinterpret_cast<const char*>(data.data()), static_cast<std::streamsize>(data.size()));
    // Closed before the check, because buffered bytes may fail only when they are flushed.
    file.close();
    if (!file) Logger().ErrorFormat("{0} can't be written", fileName);
    return !file.fail();
}

std::string ReadData(const std::string& filePath) {
    std::ifstream file(filePath, std::ios::binary);
    // A file that can't be opened gives the same result as an empty one.
    if (!file) return {};
    std::ostringstream text;
    text << file.rdbuf();
    std::string content = std::move(text).str();
    constexpr std::string_view UTF8_MARK = "\xEF\xBB\xBF";
    // The mark would otherwise stand as three stray bytes before the text.
    if (content.starts_with(UTF8_MARK)) content.erase(0, UTF8_MARK.size());
    return content;
}

std::string RemoveFileExtension(std::string_view path) {
    // Cuts at the last dot, so "a.tar.gz" becomes "a.tar"; without a dot the whole path is kept.
    return std::string(path.substr(0, path.rfind('.')));
}

}  // namespace VelmorGames::Utility
