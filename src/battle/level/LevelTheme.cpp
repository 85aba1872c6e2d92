#include "battle/level/LevelTheme.h"

#include <algorithm>

#include "framework/services/DebugLogger.h"
#include "platform/content/Content.h"
#include "platform/data/Records.h"

namespace VelmorGames {

namespace {
constexpr platform::EnumName<AreaType> AREA_TYPES[] = {
    {AreaType::None, "None"},
    {AreaType::Placement, "Placement"},
    {AreaType::Terrian, "Terrian"},
    {AreaType::Water, "Water"},
};
}  // namespace

std::span<const platform::EnumName<AreaType>> EnumNames(AreaType) {
    return AREA_TYPES;
}

void LevelTheme::ObjectLink::Describe(platform::Description& d) {
    d.Field("Name", Name).Field("Prefab", Prefab).Field("IsWall", IsWall).Field("AllowedType", AllowedType);
    d.Field("Height", Height).Field("Size", Size).Field("Scale", Scale).Field("Shift", Shift);
}
void LevelTheme::Growth::Describe(platform::Description& d) {
    d.Field("Prefab", Prefab).Field("AtSides", AtSides).Field("Inside", Inside).Field("IsTall", IsTall);
}
void LevelTheme::Describe(platform::Description& d) {
    d.Field("Name", Name)
        .Field("Base", Base)
        .Field("Cloth", Cloth)
        .Field("Items", Items)
        .Field("Scenery", Scenery);
}

const LevelTheme::ObjectLink* LevelTheme::Find(std::string_view name) const {
    const auto it = std::ranges::find(Items, name, &ObjectLink::Name);
    return it == Items.end() ? nullptr : &*it;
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
    } catch (const platform::FormatError& error) {
        s_logger.ErrorFormat("Load theme failed, {0}: {1}", address, error.what());
        return nullptr;
    }
    if (theme->Base.empty() || theme->Base == address) return theme;
    const std::shared_ptr<const LevelTheme> base = Load(theme->Base);
    if (!base) return nullptr;
    theme->Items.insert(theme->Items.end(), base->Items.begin(), base->Items.end());
    if (theme->Scenery.empty()) theme->Scenery = base->Scenery;
    return theme;
}

}  // namespace VelmorGames
