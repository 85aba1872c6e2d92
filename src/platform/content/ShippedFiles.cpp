/*
 * Lists the shipped folder once into a table sorted by name, and answers lookups from that table
 * by binary search. The list is rebuilt when the folder's path changes, which ends the life of
 * references and pointers given out before. ReadWholeFile stands apart and takes any path.
 */
#include "platform/content/ShippedFiles.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <stdexcept>

#include "platform/app/Application.h"
#include "platform/log/Log.h"

namespace platform::detail {
namespace {

// Deeper folders are no content but a link that leads in circles.
constexpr int MAX_FOLDER_DEPTH = 12;

std::vector<ShippedFile> ListFiles(const std::string& folder) {
    namespace fs = std::filesystem;
    std::vector<ShippedFile> files;
    std::error_code error;
    const auto options =
        fs::directory_options::follow_directory_symlink | fs::directory_options::skip_permission_denied;
    for (fs::recursive_directory_iterator it(folder, options, error), end; !error && it != end;
         it.increment(error)) {
        const std::string path = it->path().string();
        const bool isHidden = it->path().filename().string().starts_with('.');
        std::error_code ignored;
        if (it->is_directory(ignored)) {
            // Entries directly in the folder have depth 0, so a folder at depth 12 is listed past
            // but not entered.
            if (isHidden || it.depth() >= MAX_FOLDER_DEPTH) it.disable_recursion_pending();
        } else if (!isHidden && it->is_regular_file(ignored)) {
            // Cuts off the folder and one separator: "/app/data/UI/A.xml" below "/app/data"
            // becomes "UI/A.xml". The folder must therefore come without a slash at its end.
            files.push_back({path.substr(folder.size() + 1), path});
        }
    }
    // An error ends the walk, but what was found until then is still sorted and returned.
    if (error) Log::Error("The shipped files can't be listed: " + error.message());
    std::sort(files.begin(), files.end(),
              [](const ShippedFile& a, const ShippedFile& b) { return a.m_name < b.m_name; });
    return files;
}

}  // namespace

const std::vector<ShippedFile>& ShippedFiles() {
    static std::string s_folder;
    static std::vector<ShippedFile> s_files;
    if (s_folder != Application::ShippedFolder()) {
        s_folder = Application::ShippedFolder();
        s_files = ListFiles(s_folder);
    }
    return s_files;
}

const ShippedFile* FindShippedFile(std::string_view name) {
    const std::vector<ShippedFile>& files = ShippedFiles();
    const auto it = std::lower_bound(
        files.begin(), files.end(), name,
        [](const ShippedFile& file, std::string_view wanted) { return file.m_name < wanted; });
    // lower_bound gives the first name that is not smaller, which may be a different one.
    return it != files.end() && it->m_name == name ? &*it : nullptr;
}

std::string ReadWholeFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary | std::ios::ate);
    // Opened at its end, the file tells its size at once. One that can't be opened counts as 0
    // bytes and then fails in read, while an empty file reads well and gives an empty string.
    std::string bytes(file ? static_cast<size_t>(file.tellg()) : 0, '\0');
    file.seekg(0);
    if (!file.read(bytes.data(), static_cast<std::streamsize>(bytes.size()))) {
        throw std::runtime_error("a file of the content can't be read");
    }
    return bytes;
}

}  // namespace platform::detail
