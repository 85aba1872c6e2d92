/*
 * Keeps one table of model measures for the whole process, filled by address and read by
 * reference.
 */
#include "battle/actors/BattleAssets.h"
#include "framework/util/OrderedMap.h"

namespace VelmorGames {

namespace {
OrderedMap<std::string, ModelMeasures>& AllMeasures() {
    static OrderedMap<std::string, ModelMeasures> s_measures;
    return s_measures;
}
}  // namespace

// An unknown address gets the shared defaults, so the reference always points at something.
const ModelMeasures& MeasuresOf(std::string_view modelAddress) {
    static const ModelMeasures s_usual;
    const ModelMeasures* const found = AllMeasures().Find(modelAddress);
    return found ? *found : s_usual;
}

void SetModelMeasures(std::string modelAddress, const ModelMeasures& measures) {
    AllMeasures().Set(std::move(modelAddress), measures);
}

}  // namespace VelmorGames
