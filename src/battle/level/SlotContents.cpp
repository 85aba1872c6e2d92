/*
 * Holds the behaviour of level pieces that goes beyond plain data, chiefly the check on pieces
 * that cover several cells.
 */
#include "battle/level/SlotContents.h"

#include <algorithm>
#include <stdexcept>

#include "battle/level/LevelDesign.h"

namespace VelmorGames::LevelContents {

bool Barrier::CanItContainChip() const {
    throw std::logic_error("Barrier::CanItContainChip isn't implemented");
}
bool Simple::IsTagVisible(const SlotSetting& slot) {
    return slot.HasContent("Simple");
}

void BigObjectHelper::Setup(Slot* /*slot*/, const std::vector<Link<Slot>>& /*slots*/,
                            const SlotContent& content) {
    const auto* const object = dynamic_cast<const IBigObject*>(&content);
    // Content that isn't a big object passes unchecked. The shape {(1,0),(1,1)} is refused, and so
    // is an empty one, as BigBox has until its shapes are filled in.
    if (!object || std::ranges::count(object->Shape(), Int2{0, 0}) > 0) return;
    throw std::invalid_argument("The shape is not centered. It must contain a zero coordinate");
}
void BigBlock::BigSetup(Slot* slot) {
    // Runs before the shape check, so the piece has already been set up when that throws.
    Setup(slot);
    BigObjectHelper::Setup(slot, slots, *this);
}
void BigBlock::Describe(Description& d) {
    FullBlock::Describe(d);
    d.Field("slots", slots);
}
void BigBox::Describe(Description& d) {
    BigBlock::Describe(d);
    d.Field("editorColor", editorColor).Field("shapes", shapes);
}

}  // namespace VelmorGames::LevelContents
