#pragma once

#include <optional>
#include <string>
#include <string_view>

// Files in the user's data folder that nobody else may read.
namespace platform {

// With all folders above it. True when it stands there afterwards.
bool MakePrivateFolder(const std::string& path);

// Nothing when there is no such file or it can't be read.
std::optional<std::string> ReadPrivateFile(const std::string& path);

// Replaces the whole file at once: after a crash it holds the old content or the new.
bool WritePrivateFile(const std::string& path, std::string_view content);

// The same, but never replaces a file: false when one is there already.
bool CreatePrivateFile(const std::string& path, std::string_view content);

// Renames a damaged file to "name.damaged", so that it can be looked at, and logs it with the reason.
void SetFileAside(const std::string& path, std::string_view reason);

}  // namespace platform
