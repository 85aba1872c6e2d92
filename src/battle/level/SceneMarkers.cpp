/*
 * Carries what a scene's markers hold over to the running battle. SpawnerProxy asks the battle for
 * a spawner and fills it in, and LaneProxy tells the grid the cells of its lines. Both report
 * false without a battle. SpawnTracker is separate from binding and works out the same lines as
 * places on the field.
 */
#include "battle/level/SceneMarkers.h"

#include "battle/IBattlePlayer.h"
#include "battle/level/Placement.h"
#include "battle/level/Spawner.h"
#include "framework/kernel/GamePlayer.h"

namespace VelmorGames {

namespace {
constexpr platform::EnumName<SpawnType> SPAWN_TYPES[] = {
    {SpawnType::Hero, "Hero"},
    {SpawnType::Retinue, "Retinue"},
    {SpawnType::Monster, "Monster"},
};
}  // namespace

std::span<const platform::EnumName<SpawnType>> EnumNames(SpawnType) {
    return SPAWN_TYPES;
}

void SpawnerProxy::Describe(Description& d) {
    d.Field("spawnerId", spawnerId).Field("spawnType", spawnType).Field("spawnLocator", spawnLocator);
}
bool SpawnerProxy::BindToGame(IGamePlayer* player) {
    auto* const battle = dynamic_cast<IBattlePlayer*>(player);
    Spawner* const spawner = battle ? battle->SpawnSpawner(spawnerId, static_cast<int>(spawnType)) : nullptr;
    if (!spawner) return false;
    spawner->BindObject(Object());
    // Id and side are set before RegisterToPlayer, so the spawner is complete when the battle's
    // player receives it.
    spawner->SpawnerId = spawnerId;
    spawner->SetSpawnType(spawnType);
    spawner->RegisterToPlayer(*battle);
    return true;
}

void TrackProxy::Describe(Description& d) {
    d.Field("laneId", laneId).Link("nextNode", nextNode, platform::Optional);
}

bool LaneProxy::BindToGame(IGamePlayer* player) {
    auto* const battle = dynamic_cast<IBattlePlayer*>(player);
    ZoneManager* const zones = battle ? battle->GetZoneManager() : nullptr;
    if (!zones) return false;
    for (const LaneLine& line : Lines) {
        const int length = static_cast<int>(line.Points.size());
        for (int i = 0; i < length; ++i) {
            // Each point comes with the length of its line: three points make three calls with
            // length 3 and indices 0 to 2. An empty line makes none.
            zones->RegTrackDot(line.LineId, length, i, line.Points[static_cast<size_t>(i)].Position);
        }
    }
    return true;
}
void LaneProxy::SpawnTracker() {
    m_points.clear();
    const auto* const field = Object()->InParents<FieldProxy>();
    for (const LaneLine& line : Lines) {
        // One list for each line, even an empty one, so Points() keeps the order and indices of
        // Lines.
        std::vector<Vec3>& points = m_points.emplace_back();
        for (const LanePoint& point : line.Points)
            points.push_back(field ? field->ZoneToWorld(point.Position) : Vec3{});
    }
}

}  // namespace VelmorGames
