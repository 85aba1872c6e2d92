#include "battle/level/SlotRenderer.h"

#include "battle/actors/Actor.h"
#include "battle/level/ZoneManager.h"
#include "platform/object/SceneObject.h"

namespace VelmorGames {

namespace {
constexpr Vec3 RANGE_OFFSET{-0.5f, 0.02f, -0.5f};  // from the unit to the corner of its cell
constexpr Vec3 RANGE_ANGLES{90, 0, 0};
}  // namespace

void SlotRenderer::Rebuild(const std::vector<Int2>& cells) {
    m_cells = cells;
    OnRebuilt.Raise();
}

void ShowRange(SceneObject& range, const Actor& actor, const Vec3& position, const std::vector<Int2>& slots) {
    range.SetAngles(RANGE_ANGLES);
    range.SetPosition(Vec3{position.x, actor.SampleHeight(position), position.z} + RANGE_OFFSET);
    const ZoneManager* const zones = actor.GetZoneManager();
    auto* const renderer = range.Get<SlotRenderer>();
    if (!zones || !renderer) return;
    const Int2 here = zones->WorldToZone(position);
    std::vector<Int2> cells;
    for (const Int2& slot : slots) {
        if (zones->IsValidZone({here.x + slot.x, here.y + slot.y})) cells.push_back(slot);
    }
    renderer->Rebuild(cells);
}

}  // namespace VelmorGames
