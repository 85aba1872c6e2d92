#pragma once

#include <vector>

#include "battle/BattleTypes.h"
#include "battle/level/ObjectProxy.h"
#include "framework/util/TypeName.h"

// What the scenes of battles carry beside camera and field.
namespace VelmorGames {

// A place for those who are sent. For whoever lays out scenes.
struct SpawnerLocator {
    Vec3 position, rotation;
    void Describe(Description& d) { d.Field("position", position).Field("rotation", rotation); }
};

// Where the units of one side come from.
class SpawnerProxy : public ObjectProxy {
    VELMOR_CLASS(SpawnerProxy);
    bool BindToGame(IGamePlayer* player) override;
    void Describe(Description& d) override;

private:
    int spawnerId = 0;
    SpawnType spawnType = SpawnType::Hero;
    std::vector<SpawnerLocator> spawnLocator;
};

// A point of a way that is laid out in the scene. Monsters walk as the level's document says.
class TrackProxy : public ObjectProxy {
    VELMOR_CLASS(TrackProxy);
    void Describe(Description& d) override;

private:
    int laneId = 0;
    Link<TrackProxy> nextNode;
};

// Lines of cells that a scene tells the grid of.
class LaneProxy : public ObjectProxy {
    VELMOR_CLASS(LaneProxy);

    struct LanePoint {
        Int2 Position;
        void Describe(Description& d) { d.Field("Position", Position); }
    };
    struct LaneLine {
        int LineId = 0;
        std::vector<LanePoint> Points;
        void Describe(Description& d) { d.Field("LineId", LineId).Field("Points", Points); }
    };

    // False when nobody fights here.
    bool BindToGame(IGamePlayer* player) override;
    // The lines' points in the world, on the field at or above this object.
    void SpawnTracker();
    const std::vector<std::vector<Vec3>>& Points() const { return m_points; }
    void Describe(Description& d) override { d.Field("Lines", Lines); }

private:
    std::vector<LaneLine> Lines;
    std::vector<std::vector<Vec3>> m_points;
};

// Names for whoever looks for them in a scene.
class HeroSpawner : public Component {
    VELMOR_CLASS(HeroSpawner);
};
class TrapBehavior : public Component {
    VELMOR_CLASS(TrapBehavior);
};

}  // namespace VelmorGames
