#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

// Paths and files.
namespace VelmorGames::Utility {

std::string StreamingAssetsPath();            // of the shipped files, for Http::Get
const std::string& PersistentDataPath();      // a folder that was found writable
std::string FixUrl(std::string_view url);     // blanks become %20
void EnsureDir(const std::string& filePath);  // makes the folder of this file
bool IsDirExist(const std::string& path);
// False, with the reason in the log, when that fails.
bool Mkdir(const std::string& path);
bool WriteData(std::span<const uint8_t> data, const std::string& fileName);
std::string ReadData(const std::string& filePath);  // "" when there is no such file
std::string RemoveFileExtension(std::string_view path);

}  // namespace VelmorGames::Utility
