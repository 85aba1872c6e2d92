#include "server/Tables.h"

#include <fstream>
#include <iterator>
#include <stdexcept>

#include "codec/Codec.h"

namespace VelmorGames::LocalServer {
namespace {

Codec::Bytes ReadAsset(const std::string& folder, const char* name) {
    const std::string path = folder + "/" + name + ".bytes";
    std::ifstream file(path, std::ios::binary);
    if (!file) throw std::runtime_error("The table " + path + " can't be read.");
    return {std::istreambuf_iterator<char>(file), {}};
}

template <class T>
Table<T> Load(const std::string& folder, const char* name, int32_t T::*key) {
    const Codec::Bytes asset = ReadAsset(folder, name);
    std::vector<T> rows;
    for (const Codec::ByteView row : Codec::SplitRows(asset))
        rows.push_back(Codec::Decode<T>(row));
    return Table<T>(std::move(rows), key);
}

}  // namespace

using namespace Template;

Tables::Tables(const std::string& folder)
    : m_global(Codec::Decode<GlobalConfigTemplate>(ReadAsset(folder, "GlobalConfig"))),
      m_heroes(Load(folder, "HerosConfig", &HeroTemplate::Id)),
      m_heroClasses(Load(folder, "HeroClasssConfig", &HeroClassTemplate::Id)),
      m_heroLevels(Load(folder, "HeroLevelsConfig", &HeroLevelTemplate::Level)),
      m_items(Load(folder, "ItemsConfig", &ItemTemplate::Id)),
      m_gear(Load(folder, "EquipValuesConfig", &EquipValueTemplate::LevelId)),
      m_playerLevels(Load(folder, "PlayerLevelsConfig", &PlayerLevelTemplate::Level)),
      m_stages(Load(folder, "DuplicatesConfig", &DuplicateTemplate::ID)),
      m_chapters(Load(folder, "ChaptersConfig", &ChapterTemplate::ID)),
      m_drawGroups(Load(folder, "DrawGroupsConfig", &DrawGroupTemplate::Id)) {}

}  // namespace VelmorGames::LocalServer
