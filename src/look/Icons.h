#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/content/Makers.h"
#include "platform/text/Coverage.h"

// All icons of the icon package, by name: outlines that are drawn at exactly the size at which they show.
// Main thread only.
namespace look {

using namespace platform;

std::optional<IconId> FindIcon(std::string_view name);
// The icon whose name shares most with this one ("icon_gold_coin_02" gives "two-coins"), or none.
std::optional<IconId> ClosestIcon(std::string_view name);
// What the parts of a technical name say to a reader: "btn_DailyQuest_02" is "Daily quest". May be empty.
std::string ReadableName(std::string_view name);
std::string_view IconName(IconId icon);
const VectorPath& IconPath(IconId icon);

// Outlines of our own, such as the professions' plates, get a name like the icons.
void AddIcon(std::string_view name, std::string_view path);

// Where the build put the icons, the table of pictures and the like.
std::filesystem::path ArtFile(std::string_view name);

}  // namespace look
