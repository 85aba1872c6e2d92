#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace platform::detail {

// The files that came with the program, by their names below the shipped folder ("Config.json",
// "UI/UIStage.xml"). The folder is listed once; a name from outside is looked up here and never
// becomes a path.
struct ShippedFile {
    std::string m_name;
    std::string m_path;
};

// Sorted by name. Listed anew when Application::ShippedFolder() has changed.
const std::vector<ShippedFile>& ShippedFiles();
const ShippedFile* FindShippedFile(std::string_view name);

// Throws std::runtime_error when it can't be read.
std::string ReadWholeFile(const std::string& path);

}  // namespace platform::detail
