/*
 * Reads a board's path from a JSON record and turns a place on it into a point on the screen. Load
 * only fills the fields; InitRunningConfg must succeed before the path can be used, as it checks
 * them and makes the scaled points, the sprite lookup and the failure point. GetPoint then joins
 * the points by straight lines, except on two segments that it computes as arcs from the unscaled
 * map.
 */
#include "minigame/LevelData.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "framework/services/DebugLogger.h"
#include "platform/content/Content.h"
#include "platform/data/Records.h"
#include "ui/effects/ColoredSprite.h"

namespace VelmorGames::Marble {
namespace {

constexpr int FIRST_BEND = 9, SECOND_BEND = 10, FEWEST_POINTS = 3;
constexpr float BEFORE_THE_END = 0.1f;

const DebugLogger& Log() {
    static const DebugLogger log("LevelData");
    return log;
}

}  // namespace

void LevelData::Describe(Description& d) {
    d.Field("ballWidth", ballWidth).Field("ballHeight", ballHeight).Field("pathRadius", pathRadius);
    d.Field("MapInfo", MapInfo).Field("mBallTypeSprite", mBallTypeSprite);
    d.Field("fallback", fallback).Field("rollByTrust", rollByTrust);
}

std::shared_ptr<LevelData> LevelData::Load(std::string_view name) {
    const std::optional<std::string> text =
        platform::Content::BuiltIn("Data/Marble/" + std::string(name) + ".json");
    if (!text) {
        Log().ErrorFormat("There is no level {0}.", name);
        return nullptr;
    }
    try {
        const auto level = std::make_shared<LevelData>();
        platform::FromJson(*text, *level);
        return level;
    } catch (const platform::FormatError& error) {
        Log().ErrorFormat("The level {0} can't be read: {1}", name, error.what());
        return nullptr;
    }
}

bool LevelData::InitRunningConfg() {
    if (static_cast<int>(MapInfo.size()) < FEWEST_POINTS) {
        Log().ErrorFormat("A path needs {0} points, this one has {1}.", FEWEST_POINTS, MapInfo.size());
        return false;
    }
    // Built aside and moved in after the last check, so a failure leaves the former path and
    // sprites untouched.
    std::map<ItemColor, std::string> sprites;
    for (const BallTypeSprite& ball : mBallTypeSprite) {
        if (sprites.emplace(ball.Type, ball.Sprite).second) continue;
        Log().ErrorFormat("The colour {0} is named twice.", static_cast<int>(ball.Type));
        return false;
    }
    mDicBallSprite = std::move(sprites);
    m_mapRuntime.clear();
    for (const Vec2 point : MapInfo)
        m_mapRuntime.push_back(
            {point.x * static_cast<float>(ballWidth), point.y * static_cast<float>(ballHeight), 0});
    // With 12 points the last place is 11 and this is 12 - 2 - 0.1 = 9.9. The check for three
    // points keeps it at 0.9 or more.
    m_failurePoint = static_cast<float>(Length() - 2) - BEFORE_THE_END;
    return true;
}

Vec3 LevelData::GetPoint(float place) const {
    if (m_mapRuntime.empty()) return {};
    // Written so that NaN, too, ends up at the first point; the cast to int below would be
    // undefined for it.
    if (!(place > 0)) return m_mapRuntime.front();
    if (place >= static_cast<float>(Length() - 1)) return m_mapRuntime.back();
    const int segment = static_cast<int>(place);
    const float share = place - static_cast<float>(segment);
    const auto i = static_cast<size_t>(segment);
    if (segment != FIRST_BEND && segment != SECOND_BEND)
        return Vec3::Lerp(m_mapRuntime[i], m_mapRuntime[i + 1], share);

    // Two quarters of a circle: the path turns back. The first one's centre lies below its point, the second
    // one's to the right of it.
    const float angle =
        std::numbers::pi_v<float> / 2 * (static_cast<float>(segment - FIRST_BEND + 1) + share);
    // With a radius of 2 and point 9 at (5, 8) the first centre is (5, 6), and 90 to 180 degrees
    // lead from (5, 8) to (3, 6). From a point 10 at (3, 6) the second arc goes on to (5, 4). The
    // arcs don't look at the points they end at, so the map must have them there or the marbles
    // jump.
    const Vec2 centre = MapInfo[i] + (segment == FIRST_BEND ? Vec2{0, -pathRadius} : Vec2{pathRadius, 0});
    return {(centre.x + std::cos(angle) * pathRadius) * static_cast<float>(ballWidth),
            (centre.y + std::sin(angle) * pathRadius) * static_cast<float>(ballHeight), 0};
}

std::string LevelData::GetSpriteFromType(ItemColor type) const {
    const auto found = mDicBallSprite.find(type);
    return found == mDicBallSprite.end() ? std::string() : found->second;
}

}  // namespace VelmorGames::Marble
