#pragma once

#include <vector>

#include "battle/level/FlatMesh.h"
#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/graphics/Drawable.h"

namespace VelmorGames {

class ZoneManager;

// Arrows that flow along a line, one for each unit of its way.
class ArrowLine : public platform::LineRenderer {
    VELMOR_CLASS(ArrowLine);
    // In units, against its direction.
    void SetTextureOffset(float offset) { m_offset = offset; }
    void AddTo(platform::World& world) const override;

private:
    float m_offset = 0;
};

// The light that runs along a path.
class PathSpark : public platform::Drawable {
    VELMOR_CLASS(PathSpark);
    void AddTo(platform::World& world) const override;
};

// Shows where a lane's monsters will walk. Its template decides how: a marker runs along the way once, shortly before
// they come, and the sign is gone; or a line of arrows flows there as long as its object lives.
class PathIndicator : public Component {
    VELMOR_CLASS(PathIndicator);

    // The marker runs from one second before `startTime` on, in ms since the battle's first frame. About `length` points
    // will follow.
    bool Init(int id, int startTime, int length);
    // The next point of the way.
    void AddPoint(Int2 cell, const Vec3& point, const ZoneManager& zones);
    // Ways that cross three cells or fewer are seen at a glance.
    void Show();

    int PathId() const { return m_pathId; }
    const std::vector<Int2>& GetVector2Points() const { return m_vector2s; }
    const std::vector<Vec3>& GetVector3Points() const { return m_vector3s; }
    Int2 GetStartPoint() const { return m_vector2s.empty() ? Int2{} : m_vector2s.front(); }
    bool IsShowing() const { return m_showing; }
    // On which side of the second point the first one lies.
    static Side CheckSide(const Vec3& p1, const Vec3& p2);
    // The way as a flat strip: a square at each point, and bridges between them. x to the right, z up.
    const FlatMesh& Rebuild();

    void Describe(Description& d) override;
    void OnCreated() override;
    void OnStarted() override;
    void OnUpdate() override;

private:
    void MoveMarker();

    Link<platform::MeshRenderer> meshFilter;  // gets the strip
    Link<SceneObject> pathDirection;          // the marker
    Link<ArrowLine> pathArrow;
    float scrollSpeed = 0.5f;  // world units a second
    float heightOffset = 0.1f;
    float m_offset = 0;  // of the marker above its way; rises with the ground below it
    FlatMesh m_mesh;
    int m_pathId = 0;
    int m_wait = 0;  // ms until the marker runs
    Subscription m_waiting;
    std::vector<Int2> m_vector2s;
    std::vector<Vec3> m_vector3s;
    std::vector<Int2> m_points;  // cells that the way crosses, each once
    float m_interator = 0;       // how many legs it has gone
    bool m_showing = false;
};

}  // namespace VelmorGames
