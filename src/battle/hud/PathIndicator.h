#pragma once

#include <vector>

#include "battle/level/FlatMesh.h"
#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/graphics/Drawable.h"

namespace VelmorGames {

class ZoneManager;

// A spark that runs along a lane once, shortly before its first monsters do.
class PathIndicator : public platform::Drawable {
    VELMOR_CLASS(PathIndicator);

    // One for each lane, below `parent`.
    static void MakeAll(const ZoneManager& zones, SceneObject* parent);

    // Runs from one second before `startTime` (ms) on.
    void Init(int id, int startTime);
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

    void AddTo(platform::World& world) const override;
    void Describe(Description& d) override;
    void OnUpdate() override;

private:
    Vec3 PointAt(float leg) const;

    float scrollSpeed = 0.5f;  // world units a second
    float heightOffset = 0.1f;
    float m_offset = 0;  // over its points: above the highest ground on the way
    FlatMesh m_mesh;
    int m_pathId = 0;
    std::vector<Int2> m_vector2s;
    std::vector<Vec3> m_vector3s;
    std::vector<Int2> m_points;  // cells that the way crosses, each once
    float m_interator = 0;       // how many legs it has gone
    bool m_showing = false;
};

}  // namespace VelmorGames
