#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "battle/BattleTypes.h"
#include "platform/math/Colour.h"
#include "platform/math/Vec.h"
#include "platform/template/Description.h"

namespace VelmorGames {

std::span<const platform::EnumName<AreaType>> EnumNames(AreaType);

// How a level looks, and what the contents that its document names mean for the field. A file of
// content/levels/Themes for each.
struct LevelTheme {
    struct ObjectLink {
        std::string Name;    // as the documents call it
        std::string Prefab;  // what stands there; empty for nothing
        bool IsWall = false;                     // nobody gets through
        AreaType AllowedType = AreaType::None;  // who can be put there
        float Height = 0;                        // of its surface
        platform::Int2 Size{1, 1};               // in cells, from its own to the right and away
        platform::Vec3 Scale{1, 1, 1};
        platform::Vec3 Shift;  // from the middle of its cells

        void Describe(platform::Description& d);
    };
    // What grows where nobody walks or stands, on so many of 100 cells.
    struct Growth {
        std::string Prefab;
        int AtSides = 0;  // in the outer columns
        int Inside = 0;
        bool IsTall = false;  // never right before a cell that is played on, where it would hide somebody

        void Describe(platform::Description& d);
    };

    std::string Name;
    std::string Base;  // the address of a theme whose items this one has as well
    platform::Colour Cloth;
    std::vector<ObjectLink> Items;
    std::vector<Growth> Scenery;  // without any, that of its base

    void Describe(platform::Description& d);
    // Null for a name that it doesn't know.
    const ObjectLink* Find(std::string_view name) const;
    // Null, with a line in the log, when there is no such theme or its file is broken.
    static std::shared_ptr<const LevelTheme> Load(const std::string& address);
};

}  // namespace VelmorGames
