/*
 * Shows a lane's way shortly before the lane starts: a glowing head with a fading tail runs along
 * it once, then the object destroys itself. MakeAll creates an indicator for each lane, feeds it
 * points in order and starts its timer last. When the timer ends, Show lets OnUpdate move
 * m_interator, from which AddTo draws. That number counts legs, so 1.5 is halfway between the
 * second and the third point.
 */
#include "battle/hud/PathIndicator.h"

#include <algorithm>
#include <cmath>

#include "battle/level/ZoneManager.h"
#include "platform/template/Description.h"
#include "platform/time/Time.h"

namespace VelmorGames {
namespace {

constexpr size_t SHORT_WAY = 3;  // cells
constexpr float SPEED = 3;       // a whole lane before the first monster has gone far
// SAMPLE is the distance between two looks at the cells below a leg, TAIL the length of the tail,
// both in world units. AFTERGLOW is in seconds.
constexpr float SAMPLE = 0.1f, TAIL = 1.6f, AFTERGLOW = 0.5f;
constexpr Colour LIGHT = Colour::Hex(0xFFC46A);

// A lane's points, or the cells between them where its monsters look for their own way.
std::vector<Int2> WayOf(const LaneSetting& lane, const ZoneManager& zones) {
    const std::vector<Int2> points = zones.GetTrackPoints(lane.LaneId);
    if (!lane.EnablePathfinding || points.empty()) return points;
    std::vector<Int2> way{points.front()};
    for (size_t i = 1; i < points.size(); ++i) {
        const std::vector<Int2> leg = zones.FindPath(points[i - 1], points[i]);
        if (leg.empty()) {
            // Where no path is found, the way goes straight to the next point.
            way.push_back(points[i]);
        } else {
            // A leg begins with the cell where the way already ends, so that one is skipped: A, x,
            // B and B, y, C make A, x, B, y, C.
            way.insert(way.end(), leg.begin() + 1, leg.end());
        }
    }
    return way;
}

}  // namespace

void PathIndicator::MakeAll(const ZoneManager& zones, SceneObject* parent) {
    for (const auto& [id, lane] : zones.Lanes()) {
        PathIndicator* const way = SceneObject::Create("Path_" + std::to_string(id), parent)->Add<PathIndicator>();
        way->scrollSpeed = SPEED;
        for (const Int2 cell : WayOf(lane, zones)) way->AddPoint(cell, zones.ZoneToWorld(cell), zones);
        way->Init(id, lane.StartTime);
    }
}

void PathIndicator::Init(int id, int startTime) {
    m_pathId = id;
    // The start time is in milliseconds, and the light comes one second earlier but not before
    // now: 5000 waits 4 seconds, 500 none.
    After(this, std::max(0.0f, static_cast<float>(startTime) / 1000 - 1), [this] { Show(); }, platform::TimerClock::Scaled);
}

// Adds the next point and notes the cells crossed on the way to it. Points must come in their
// order, since each is measured from the one before.
void PathIndicator::AddPoint(Int2 cell, const Vec3& point, const ZoneManager& zones) {
    if (!m_vector3s.empty()) {
        const Vec3 from = m_vector3s.back();
        const int steps = static_cast<int>((point - from).Length() / SAMPLE);
        for (int i = 1; i <= steps; ++i) {
            const Int2 crossed = zones.WorldToZone(from + (point - from) * (static_cast<float>(i) / static_cast<float>(steps)));
            // A cell counts once, even if the way comes back to it. Show judges the length of the
            // way by this number.
            if (std::ranges::find(m_points, crossed) != m_points.end()) continue;
            m_points.push_back(crossed);
            // Keeps the greatest height of a crossed cell above its leg's end: a cell at 0.5 and
            // an end at 0.2 give 0.3. PointAt lifts the whole way by it, so that the light clears
            // the higher cells.
            m_offset = std::max(m_offset, zones.ZoneToWorld(crossed).y - point.y);
        }
    }
    m_vector2s.push_back(cell);
    m_vector3s.push_back(point);
}

// Tells on which side of p2 the point p1 lies. z is compared first, so a slanting leg counts as
// Top or Bottom.
Side PathIndicator::CheckSide(const Vec3& p1, const Vec3& p2) {
    if (p1.z != p2.z) return p1.z > p2.z ? Side::Top : Side::Bottom;
    if (p1.x != p2.x) return p1.x > p2.x ? Side::Right : Side::Left;
    return Side::Null;
}
const FlatMesh& PathIndicator::Rebuild() {
    constexpr float HALF = 0.1f, TILE = 1.2f;  // of the squares; of the texture
    m_mesh = {};
    for (size_t i = 0; i < m_vector3s.size(); ++i) {
        const Vec3& at = m_vector3s[i];
        // A copy, since adding faces may move the list. It is the square of the point before,
        // because each round adds its square after the strip that joins the two.
        const FlatMesh::Face last = m_mesh.faces.empty() ? FlatMesh::Face() : m_mesh.faces.back();
        const int tl = m_mesh.AddPoint(at.x - HALF, at.z + HALF), tr = m_mesh.AddPoint(at.x + HALF, at.z + HALF);
        const int br = m_mesh.AddPoint(at.x + HALF, at.z - HALF), bl = m_mesh.AddPoint(at.x - HALF, at.z - HALF);
        switch (i > 0 ? CheckSide(m_vector3s[i - 1], at) : Side::Null) {
            case Side::Top: m_mesh.faces.push_back({0, tl, tr, last.bl, last.br}); break;
            case Side::Bottom: m_mesh.faces.push_back({0, last.tl, last.tr, bl, br}); break;
            case Side::Right: m_mesh.faces.push_back({0, br, last.bl, tr, last.tl}); break;
            case Side::Left: m_mesh.faces.push_back({0, last.br, bl, last.tr, tl}); break;
            default: break;
        }
        m_mesh.faces.push_back({0, bl, br, tl, tr});
    }
    m_mesh.MergePoints();
    for (FlatMesh::Point& point : m_mesh.points) {
        // Taken from the position, so the texture runs on across squares and strips and repeats
        // every 1.2 units.
        point.uv1 = point.position.Xy() * (1 / TILE);
        point.uv2 = {-1, 0};
    }
    return m_mesh;
}

void PathIndicator::Show() {
    // OnUpdate reads the point after the current one, so there must be at least two.
    if (m_vector3s.size() < 2 || m_points.size() <= SHORT_WAY) return;
    m_interator = 0;
    m_showing = true;
}

void PathIndicator::OnUpdate() {
    if (!m_showing) return;
    const size_t leg = static_cast<size_t>(m_interator);
    const float length = (m_vector3s[leg + 1] - m_vector3s[leg]).Length();
    // Two points in one place are one.
    m_interator = length > 0 ? m_interator + platform::Time::Delta().Seconds() * scrollSpeed / length : static_cast<float>(leg + 1);
    if (m_interator < static_cast<float>(m_vector3s.size() - 1)) return;
    m_showing = false;
    After(this, AFTERGLOW, [this] { Object()->Destroy(); }, platform::TimerClock::Scaled);
}

Vec3 PathIndicator::PointAt(float leg) const {
    const size_t from = static_cast<size_t>(leg);
    const Vec3& a = m_vector3s[from];
    // At the very last point there is no next one, so the end stands for both.
    const Vec3& b = m_vector3s[std::min(from + 1, m_vector3s.size() - 1)];
    return a + (b - a) * (leg - std::floor(leg)) + Vec3{0, m_offset + heightOffset, 0};
}

void PathIndicator::AddTo(platform::World& world) const {
    if (!m_showing) return;
    const Vec3 head = PointAt(m_interator);
    world.glows.push_back({head, {0.9f, 0.9f}, LIGHT});
    world.glows.push_back({head, {1.9f, 1.9f}, LIGHT.WithAlpha(0.5f), true});
    // Its tail follows the way round corners.
    Vec3 from = head;
    float strength = 1;
    for (float leg = m_interator; strength > 0 && leg > 0;) {
        // Goes back 0.4 of a leg, but stops at a point on the way, so that no ribbon cuts a
        // corner: from 2.3 to 2, then to 1.6.
        const float next = std::max(std::ceil(leg) - 1, leg - TAIL / 4);
        const Vec3 to = PointAt(std::max(next, 0.0f));
        // Fades with the distance drawn: after 0.8 units half the strength is left, after 1.6
        // none, and the loop ends.
        const float after = strength - (to - from).Length() / TAIL;
        world.ribbons.push_back({from, to, 0.09f, LIGHT.WithAlpha(strength), LIGHT.WithAlpha(std::max(after, 0.0f))});
        from = to;
        strength = after;
        leg = next;
    }
}

void PathIndicator::Describe(Description& d) {
    d.Field("scrollSpeed", scrollSpeed).Field("heightOffset", heightOffset);
}

}  // namespace VelmorGames
