/*
 * Looks an atlas up by page size; the null entry that the map adds for a new size is filled
 * through the reference.
 */
#include "ui/atlas/UIDynamicAtlasManager.h"

namespace VelmorGames {

std::shared_ptr<UIDynamicAtlas> UIDynamicAtlasManager::GetDynamicAtlas(DynamicAtlasGroup group,
                                                                       bool topFirst) {
    std::shared_ptr<UIDynamicAtlas>& atlas = m_DynamicAtlas[group];
    if (!atlas) atlas = std::make_shared<UIDynamicAtlas>(group, topFirst);
    return atlas;
}

}  // namespace VelmorGames
