/*
 * Shows a lane's way, either by a marker that runs along it once or by a line of flowing arrows.
 * Init resets the way and starts the countdown, AddPoint then collects the points with the cells
 * and heights between them, and Show sets the marker off when the time has come. From there
 * OnUpdate moves it leg by leg and destroys the object after the last one. With an arrow line
 * linked, Show does nothing and OnUpdate only shifts the arrows. Rebuild makes a flat mesh from
 * the same points and is independent of both.
 */
#include "battle/level/PathIndicator.h"

#include <algorithm>
#include <cmath>

#include "battle/IBattleScene.h"
#include "battle/level/ZoneManager.h"
#include "framework/kernel/GameKernel.h"
#include "framework/kernel/GameManager.h"
#include "look/Pieces.h"
#include "platform/math/Quaternion.h"
#include "platform/template/Description.h"
#include "platform/time/Time.h"

namespace VelmorGames {
namespace {
constexpr size_t SHORT_WAY = 3;    // cells
constexpr int BEFORE_THEM = 1000;  // ms
constexpr float SAMPLE = 0.1f, AFTERGLOW = 0.5f;
}  // namespace

// --- How it looks

void ArrowLine::AddTo(platform::World& world) const {
    const auto arrow = look::FindModel("Marks/arrow");
    float next = m_offset - std::floor(m_offset);  // from the leg's beginning
    for (size_t i = 0; i + 1 < Points().size(); ++i) {
        const Vec3 from = Points()[i], way = Points()[i + 1] - from;
        // In degrees: a leg along +x gives 0, one along +z gives -90.
        const float length = way.Length(), turn = std::atan2(-way.z, way.x) * 57.29578f;
        // A leg without length draws nothing, so the division never meets a zero.
        for (; next < length; ++next) {
            const Vec3 place = from + way * (next / length);
            world.Add(*arrow, Matrix4::From(place, platform::Quaternion::AboutAxis({0, 1, 0}, turn)),
                      {.queue = RenderQueue()});
        }
        // What is left over carries into the next leg, so the spacing holds around corners. With
        // an offset of 0.25 and a leg of 2.5, arrows stand at 0.25, 1.25 and 2.25, and the next
        // leg's first one at 0.75.
        next -= length;
    }
}
void PathSpark::AddTo(platform::World& world) const {
    constexpr Colour LIGHT = Colour::Hex(0xFFC46A);
    const Vec3 place = Object()->Position();
    world.glows.push_back({place, {0.9f, 0.9f}, LIGHT});
    world.glows.push_back({place, {1.9f, 1.9f}, LIGHT.WithAlpha(0.5f), true});
}

// --- The way

void PathIndicator::Describe(Description& d) {
    d.Link("meshFilter", meshFilter, platform::Optional);
    d.Link("pathDirection", pathDirection, platform::Optional)
        .Link("pathArrow", pathArrow, platform::Optional);
    d.Field("scrollSpeed", scrollSpeed).Field("heightOffset", heightOffset);
}
void PathIndicator::OnCreated() {
    if (pathDirection) pathDirection->SetActive(false);
    // Has to come before the points, as it would wipe out the height that AddPoint has raised.
    m_offset = heightOffset;
}
// Whoever makes it adds the points after that.
void PathIndicator::OnStarted() {
    // The points are read when the two frames are over, so those added in the meantime are
    // included.
    if (pathArrow) platform::AfterFrames(this, 2, [this] { pathArrow->SetPoints(m_vector3s); });
}

bool PathIndicator::Init(int id, int startTime, int length) {
    m_pathId = id;
    m_vector2s.clear();
    m_vector3s.clear();
    m_vector3s.reserve(static_cast<size_t>(length));
    // A start at 5000 ms leaves a wait of 4000; one at 600 leaves none, and the marker runs at the
    // first chance.
    m_wait = std::max(0, startTime - BEFORE_THEM);
    // Ends the countdown of an earlier Init, which would otherwise take its share from the same
    // wait.
    m_waiting.End();
    // However long the level still loads, nobody misses it.
    if (auto* const scene = GameManager::GetActiveScene<IBattleScene>()) {
        m_waiting = scene->OnBattlePlaying.Subscribe([this](int, int delta) {
            m_wait -= delta;
            if (m_wait > 0) return;
            Show();
            // Without this, each further tick would call Show again and put the marker back at the
            // beginning.
            m_waiting.End();
        });
        m_waiting.EndWith(Disposer());
    } else {
        After(this, static_cast<float>(m_wait) / 1000, [this] { Show(); }, platform::TimerClock::Scaled);
    }
    return true;
}
void PathIndicator::AddPoint(Int2 cell, const Vec3& point, const ZoneManager& zones) {
    if (m_vector3s.empty()) {
        if (pathDirection) pathDirection->SetPosition(point);
    } else {
        const Vec3 from = m_vector3s.back(), way = point - from;
        // Rounded down, so 1.25 units give 12 samples, from 0.1 to 1.2 past the last point. Two
        // points in one place give none, and the direction of a way without length is never asked
        // for.
        const int steps = static_cast<int>(way.Length() / SAMPLE);
        for (int i = 1; i <= steps; ++i) {
            const Vec3 place = from + way.Normalised() * (SAMPLE * static_cast<float>(i));
            const Int2 crossed = zones.WorldToZone(place);
            // Only the first sample in a cell counts, both for the list of cells and for the
            // height.
            if (std::ranges::find(m_points, crossed) != m_points.end()) continue;
            m_points.push_back(crossed);
            const float height = zones.SampleHeight(place);
            // The offset only rises. With a heightOffset of 0.1, ground at 0.5 lifts it to 0.6,
            // and ground at 0.55 after that changes nothing.
            if (height > m_offset) m_offset = height + heightOffset;
        }
    }
    m_vector2s.push_back(cell);
    m_vector3s.push_back(point);
}

Side PathIndicator::CheckSide(const Vec3& p1, const Vec3& p2) {
    // The z axis decides first, so a slanted leg counts as top or bottom. The comparison is exact:
    // the smallest difference in z hides one in x.
    if (p1.z != p2.z) return p1.z > p2.z ? Side::Top : Side::Bottom;
    if (p1.x != p2.x) return p1.x > p2.x ? Side::Right : Side::Left;
    return Side::Null;
}
const FlatMesh& PathIndicator::Rebuild() {
    constexpr float HALF = 0.1f, TILE = 1.2f;  // of the squares; of the texture
    m_mesh = {};
    for (size_t i = 0; i < m_vector3s.size(); ++i) {
        const Vec3& at = m_vector3s[i];
        // The square of the point before, since each round adds its bridge first and its square
        // last. It is a copy because adding faces can move the list's memory.
        const FlatMesh::Face last = m_mesh.faces.empty() ? FlatMesh::Face() : m_mesh.faces.back();
        const int tl = m_mesh.AddPoint(at.x - HALF, at.z + HALF),
                  tr = m_mesh.AddPoint(at.x + HALF, at.z + HALF);
        const int br = m_mesh.AddPoint(at.x + HALF, at.z - HALF),
                  bl = m_mesh.AddPoint(at.x - HALF, at.z - HALF);
        // The bridge joins the facing edges of both squares. From z = 1 down to z = 0 it fills 0.9
        // to 0.1. The first point, and one in the same place as the last, get a square alone.
        switch (i > 0 ? CheckSide(m_vector3s[i - 1], at) : Side::Null) {
            case Side::Top:
                m_mesh.faces.push_back({0, tl, tr, last.bl, last.br});
                break;
            case Side::Bottom:
                m_mesh.faces.push_back({0, last.tl, last.tr, bl, br});
                break;
            case Side::Right:
                m_mesh.faces.push_back({0, br, last.bl, tr, last.tl});
                break;
            case Side::Left:
                m_mesh.faces.push_back({0, last.br, bl, last.tr, tl});
                break;
            default:
                break;
        }
        m_mesh.faces.push_back({0, bl, br, tl, tr});
    }
    m_mesh.MergePoints();
    for (FlatMesh::Point& point : m_mesh.points) {
        // Taken from the position and not from the length of the way, so the texture runs on
        // across squares and bridges and repeats every 1.2 units.
        point.uv1 = point.position.Xy() * (1 / TILE);
        point.uv2 = {-1, 0};
    }
    if (meshFilter) meshFilter->SetModel(m_mesh.ToModel());
    return m_mesh;
}

void PathIndicator::Show() {
    // MoveMarker reads the point after the current leg, so there must be two at least.
    if (pathArrow || !pathDirection || m_vector3s.size() < 2 || m_points.size() <= SHORT_WAY) return;
    m_interator = 0;
    m_showing = true;
    // Placed before it is switched on, so that it isn't seen where it was left.
    MoveMarker();
    pathDirection->SetActive(true);
}
void PathIndicator::MoveMarker() {
    // The whole part is the leg and the rest the share of it: 1.25 is a quarter of the way from
    // point 1 to point 2. It must stay below the index of the last point.
    const size_t leg = static_cast<size_t>(m_interator);
    const Vec3 place =
        Vec3::Lerp(m_vector3s[leg], m_vector3s[leg + 1], m_interator - static_cast<float>(leg));
    pathDirection->SetPosition(place + Vec3{0, m_offset, 0});
}

void PathIndicator::OnUpdate() {
    if (pathArrow) return pathArrow->SetTextureOffset(platform::Time::Now().Seconds() * scrollSpeed);
    if (!m_showing || GameKernel::IsPaused()) return;
    const size_t leg = static_cast<size_t>(m_interator);
    const float length = (m_vector3s[leg + 1] - m_vector3s[leg]).Length();
    // Two points in one place are one.
    m_interator = length > 0 ? m_interator + platform::Time::Delta().Seconds() * scrollSpeed / length
                             : static_cast<float>(leg + 1);
    if (m_interator < static_cast<float>(m_vector3s.size() - 1)) return MoveMarker();
    // Cleared first, so that the next frames neither read past the last point nor start another
    // timer while the object waits to be destroyed.
    m_showing = false;
    pathDirection->SetActive(false);
    After(this, AFTERGLOW, [this] { Object()->Destroy(); }, platform::TimerClock::Scaled);
}

}  // namespace VelmorGames
