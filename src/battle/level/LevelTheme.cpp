/*
 * Reads a theme from the built-in content and answers which of its pieces a document means and how
 * much room they take. Load fills the fields from the JSON, takes each child of the optional XML
 * as an item, then calls itself for the base theme and appends what that one has. Own items stay
 * in front, so Find, which stops at the first match, prefers them to the base's items of the same
 * name.
 */
#include "battle/level/LevelTheme.h"

#include <algorithm>

#include "battle/level/LevelDesign.h"
#include "battle/level/SlotContents.h"
#include "framework/services/DebugLogger.h"
#include "platform/content/Content.h"
#include "platform/data/Records.h"
#include "platform/template/Templates.h"

namespace VelmorGames {

void LevelTheme::SceneLink::Describe(platform::Description& d) {
    d.Field("Name", Name).Field("Width", Width).Field("Height", Height);
}
void LevelTheme::Growth::Describe(platform::Description& d) {
    d.Field("Prefab", Prefab).Field("AtSides", AtSides).Field("Inside", Inside).Field("IsTall", IsTall);
}
void LevelTheme::Describe(platform::Description& d) {
    d.Field("Name", Name)
        .Field("Base", Base)
        .Field("Cloth", Cloth)
        .Field("SceneRoot", SceneRoot)
        .Field("Scenes", Scenes)
        .Field("Scenery", Scenery);
}

platform::SceneObject* LevelTheme::Find(std::string_view name) const {
    const auto it = std::ranges::find_if(
        Items, [=](const ObjectLink& item) { return item.Prefab && item.Prefab->Name() == name; });
    return it == Items.end() ? nullptr : it->Prefab.get();
}
LevelArea LevelTheme::RoomOf(const platform::SceneObject& piece, platform::Int2 cell) {
    const auto* const object = piece.Get<LevelContents::IBigObject>();
    // Both corners start at the piece's own cell, so it counts even if the shape leaves it out,
    // and a piece without a shape takes 1 by 1. Steps (1, 0) and (0, -1) on cell (3, 4) give
    // position (3, 3) and size 2 by 2.
    platform::Int2 low, high;
    for (const platform::Int2 step : object ? object->Shape() : std::vector<platform::Int2>()) {
        low = {std::min(low.x, step.x), std::min(low.y, step.y)};
        high = {std::max(high.x, step.x), std::max(high.y, step.y)};
    }
    return {{cell.x + low.x, cell.y + low.y}, {high.x - low.x + 1, high.y - low.y + 1}};
}

std::shared_ptr<const LevelTheme> LevelTheme::Load(const std::string& address) {
    static const DebugLogger s_logger{"LevelTheme"};
    const std::optional<std::string> text = platform::Content::BuiltIn(address + ".json");
    if (!text) {
        s_logger.ErrorFormat("Load theme failed, {0}", address);
        return nullptr;
    }
    auto theme = std::make_shared<LevelTheme>();
    try {
        platform::FromJson(*text, *theme);
        theme->AssetPath = address;
        if (const auto pieces = platform::Content::BuiltIn(address + ".xml")) {
            const auto root = platform::Templates::Parse(address, *pieces);
            for (platform::SceneObject* const piece : root->Children()) {
                // The pointer shares ownership of the root but points at the child, so the whole
                // tree lives as long as one item does, even in a theme that took it from its base.
                theme->Items.push_back({piece->Name(), std::shared_ptr<platform::SceneObject>(root, piece)});
            }
        }
    } catch (const platform::FormatError& error) {
        s_logger.ErrorFormat("Load theme failed, {0}: {1}", address, error.what());
        return nullptr;
    }
    // A theme that names itself as its base would load itself without end.
    if (theme->Base.empty() || theme->Base == address) return theme;
    const std::shared_ptr<const LevelTheme> base = Load(theme->Base);
    if (!base) return nullptr;
    theme->Items.insert(theme->Items.end(), base->Items.begin(), base->Items.end());
    // Scenery is taken over whole or not at all, never mixed.
    if (theme->Scenery.empty()) theme->Scenery = base->Scenery;
    return theme;
}

}  // namespace VelmorGames
