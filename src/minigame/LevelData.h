#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/PlatformNames.h"
#include "framework/util/ItemColor.h"
#include "platform/template/Description.h"
#include "ui/effects/ColoredSprite.h"

namespace VelmorGames::Marble {

struct BallTypeSprite {
    ItemColor Type = ItemColor::Uncolored;
    std::string Sprite;  // content address
    void Describe(Description& d) { d.Field("Type", Type).Field("Sprite", Sprite); }
};

// The path of a board, and how its marbles move. A record in content/data/Marble/, written by a tool.
//
// A place on the path is a number: its whole part is the segment between two points, the rest the way along
// it. Neighbours on a chain are 1 apart.
class LevelData {
public:
    int ballWidth = 1, ballHeight = 1;  // screen units for one unit of the map
    float pathRadius = 0;               // of the two round segments, in units of the map
    std::vector<Vec2> MapInfo;          // from the gate to the well
    std::vector<BallTypeSprite> mBallTypeSprite;
    bool fallback = false;     // the part ahead of a gap rolls back, else a marble from behind rolls on
    bool rollByTrust = false;  // only the rearmost chain is driven, and pushes what it touches

    // Null, with an error in the log, for one that can't be read.
    static std::shared_ptr<LevelData> Load(std::string_view name);

    // False, with an error in the log, for a path that is too short and a colour that is named twice.
    bool InitRunningConfg();
    // On the screen. Before the first point and behind the last one there is nothing but these.
    Vec3 GetPoint(float place) const;
    const Vec3& GetMapPointInfo(int i) const { return m_mapRuntime.at(static_cast<size_t>(i)); }
    // "" for a colour without one.
    std::string GetSpriteFromType(ItemColor type) const;

    int Length() const { return static_cast<int>(m_mapRuntime.size()); }
    float FailurePoint() const { return m_failurePoint; }  // where the well takes a marble

    void Describe(Description& d);

private:
    std::vector<Vec3> m_mapRuntime;
    std::map<ItemColor, std::string> mDicBallSprite;
    float m_failurePoint = 0;
};

}  // namespace VelmorGames::Marble
