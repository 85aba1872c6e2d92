#pragma once

#include <map>
#include <memory>

#include "framework/kernel/SystemService.h"
#include "ui/atlas/UIDynamicAtlas.h"

namespace VelmorGames {

// Keeps the atlases for the life of the process.
class UIDynamicAtlasManager : public SystemServiceComponent<UIDynamicAtlasManager> {
    VELMOR_CLASS(UIDynamicAtlasManager);

    // Made at the first request, whose `topFirst` counts.
    std::shared_ptr<UIDynamicAtlas> GetDynamicAtlas(DynamicAtlasGroup group, bool topFirst);

private:
    std::map<DynamicAtlasGroup, std::shared_ptr<UIDynamicAtlas>> m_DynamicAtlas;
};

}  // namespace VelmorGames
