/*
 * Turns a level's design into what a battle runs on: blocked and placeable cells, lanes, a sorted
 * list of creeps, and changed numbers for the heroes. Load reads the design, Mirrored can turn it
 * around first, and BuildGrid and FillWaves hand it to the zones and to the player's spawner. The
 * hero steps work on whoever the player lists at that moment, so the heroes must exist by then,
 * and the settings need their CostMax before costs are raised. The builder keeps no state of a
 * battle between calls.
 */
#include "battle/flow/LevelBuilder.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>

#include "battle/BattleNumbers.h"
#include "battle/behaviours/Hero.h"
#include "battle/level/Placement.h"
#include "battle/level/Spawner.h"
#include "battle/level/ZoneManager.h"
#include "config/ConfigManager.h"
#include "framework/services/DebugLogger.h"
#include "platform/content/Content.h"

namespace VelmorGames {

namespace {
constexpr int BELONGS_TO_ALL = 16;  // the element that counts with every other

// Param1 is the property, Param2 the way it is modified and Param3 the value. The helper takes
// plain ints because the settings hold an enum and the stage's rows a number.
std::vector<PropertyModifier> MonsterModifiers(const BattleSettings& settings) {
    std::vector<PropertyModifier> modifiers;
    const auto add = [&](int type, int property, int modifyType, int value) {
        if (type != static_cast<int>(RestrictType::MonsterPropertyChange)) return;
        modifiers.push_back({static_cast<PropertyType>(property), modifyType, value});
    };
    for (const BattleRestrict& r : settings.Restricts)
        add(static_cast<int>(r.Type), r.Param1, r.Param2, r.Param3);
    // Restricts in the settings replace the stage's own altogether, even if none of them concerns
    // monsters.
    if (!settings.Restricts.empty()) return modifiers;
    if (const auto* stage = ConfigManager::Instance().FindDuplicateTemplate(settings.DuplicateId)) {
        for (const auto& r : stage->Restricts)
            add(r.Type, r.Param1, r.Param2, r.Param3);
    }
    return modifiers;
}

// When its first wave comes; 0 without any.
int StartOf(const LaneSetting& lane, const LevelDesign& design) {
    // Empty until a wave matches; beginning with 0 would make 0 the minimum. Waves at 5000 and
    // 3000 give 3000.
    std::optional<int> start;
    for (const WaveSetting& wave : design.WaveSettings) {
        if (wave.LaneId == lane.LaneId) start = std::min(start.value_or(wave.StartTime), wave.StartTime);
    }
    return start.value_or(0);
}
}  // namespace

// The path comes without its extension. A missing level and an unreadable one both give null and a
// log entry, so callers have to test for it; exceptions other than LevelError pass through.
std::shared_ptr<LevelDesign> LevelBuilder::Load(const std::string& path) {
    static const DebugLogger s_logger{"LevelBuilder"};
    const std::optional<std::string> text = platform::Content::BuiltIn(path + ".xml");
    if (!text) {
        s_logger.ErrorFormat("No level {0}", path);
        return nullptr;
    }
    try {
        return LevelDesign::Parse(*text);
    } catch (const LevelError& error) {
        s_logger.ErrorFormat("Level {0} can't be read: {1}", path, error.what());
        return nullptr;
    }
}

void LevelBuilder::BuildGrid(ZoneManager& zones, const LevelDesign& design, const LevelTheme& theme) {
    // Width gives the rows and Height the columns. Both are set before Init, and the cells are
    // touched only after it.
    zones.numberOfRows = design.Width();
    zones.numberOfColumns = design.Height();
    zones.Init();
    for (const SlotSetting& slot : design.SlotSettings) {
        if (!zones.IsValidZone(slot.Position)) continue;
        if (!slot.IsActive) zones.Block(slot.Position, ONE_CELL, true);
        const SlotContentSetting* const content = slot.Current();
        const SceneObject* const piece = content ? theme.Find(content->Name) : nullptr;
        // A slot without content, or with a name the theme doesn't know, keeps its plain cell; an
        // inactive one has been blocked by then.
        if (!piece) continue;
        const auto* const area = piece->Get<PlacementArea>();
        if (content->ContentType == SlotContentSetting::Type::Block) {
            // The last argument is true for walls only. Inactive slots and big objects pass true
            // as well.
            zones.Block(slot.Position, ONE_CELL, piece->Get<IWall>() != nullptr);
        } else if (content->ContentType == SlotContentSetting::Type::Modifier && area) {
            zones.SetAreaType(area->DontBlockPath(), slot.Position, ONE_CELL, area->AllowedType(),
                              area->Height());
        }
    }
    for (const BigObjectSetting& object : design.BigObjectSettings) {
        const SceneObject* const piece = theme.Find(object.Content.Name);
        const auto* const shape = piece ? piece->Get<LevelContents::IBigObject>() : nullptr;
        if (!shape) continue;
        // The shape lists steps from the object's own cell: at (4, 2), a step of (1, 0) blocks (5,
        // 2). Cells beyond the edge are skipped.
        for (const Int2 step : shape->Shape()) {
            const Int2 cell{object.Position.x + step.x, object.Position.y + step.y};
            if (zones.IsValidZone(cell)) zones.Block(cell, ONE_CELL, true);
        }
    }
    for (const LaneSetting& lane : design.LaneSettings)
        zones.RegisterLane(lane.LaneId, StartOf(lane, design), lane);
}

// Turns a copy along y only; x stays. In a field of height 8, y 0 becomes 7 and y 2 becomes 5.
LevelDesign LevelBuilder::Mirrored(const LevelDesign& design, const LevelTheme& theme) {
    LevelDesign mirrored = design;
    const int farthest = design.Height() - 1;
    for (SlotSetting& slot : mirrored.SlotSettings)
        slot.Position.y = farthest - slot.Position.y;
    for (LaneSetting& lane : mirrored.LaneSettings)
        lane = lane.Flip(design.Width(), design.Height());
    for (BigObjectSetting& object : mirrored.BigObjectSettings) {
        // Its cells lie away from its own one here too, but stay on the field.
        const SceneObject* const piece = theme.Find(object.Content.Name);
        const int beyond = piece ? LevelTheme::RoomOf(*piece, {}).Up() : 0;
        // Plain mirroring could push the upper cells off the field. With height 8, an Up of 2 and
        // y 1, the mirrored 6 is held at 5, so the topmost cell is 7.
        object.Position.y = std::min(farthest - object.Position.y, farthest - beyond);
    }
    return mirrored;
}

// Has to run before ApplyRestricts, which caps raised costs at CostMax.
void LevelBuilder::CopyCosts(const LevelDesign& design, BattleSettings& settings) {
    settings.CostGrowSpeed = design.CostGrowSpeed;
    settings.CostInitial = design.CostInitial;
    settings.CostMax = design.CostMax;
    settings.CrystalLevel = design.CrystalLevel;
}

std::vector<int> LevelBuilder::MonstersOf(const LevelDesign& design) {
    std::vector<int> monsters;
    for (const WaveSetting& wave : design.WaveSettings) {
        // Each id once, in order of first appearance: 5, 3, 5 gives 5, 3.
        if (std::ranges::find(monsters, wave.MonsterId) == monsters.end()) monsters.push_back(wave.MonsterId);
    }
    return monsters;
}

// Returns how many monsters come by themselves, without treasures and manual waves: waves of 5, of
// 3 manual and of 1 treasure return 5, though 6 units are queued. The monster spawner has to be
// registered beforehand; without it the units are dropped and the count is returned all the same.
int LevelBuilder::FillWaves(IBattlePlayer& player, const LevelDesign& design, const BattleSettings& settings,
                            const std::function<void(int time, int monsterId)>& warn) {
    const std::vector<PropertyModifier> modifiers = MonsterModifiers(settings);
    std::vector<CreepUnit> units;
    int shown = 0;
    for (const WaveSetting& wave : design.WaveSettings) {
        if (wave.MonsterCount < 1) continue;
        if (wave.SpawnManual) {
            // A copy, so the wave outlives the design it came from. It raises no warning here and
            // isn't counted.
            player.AddManualWaveSetting(std::make_shared<WaveSetting>(wave));
            continue;
        }
        if (wave.ShowWarning && warn) warn(wave.StartTime, wave.MonsterId);
        if (wave.TreasureId == 0) shown += wave.MonsterCount;
        for (int i = 0; i < wave.MonsterCount; ++i) {
            CreepUnit& unit = units.emplace_back(CreepUnit::Create(wave, i));
            // Added behind what the unit brought from its wave, so both take part. The reference
            // is good only until the next unit is appended.
            unit.PropertyModifiers.insert(unit.PropertyModifiers.end(), modifiers.begin(), modifiers.end());
        }
    }
    // Stable, so units due at the same time keep the design's order and the spawner gets the same
    // sequence on every run.
    std::ranges::stable_sort(units, {}, &CreepUnit::SpawnTime);
    if (MonsterSpawner* const spawner = player.GetMonsterSpawner()) {
        for (CreepUnit& unit : units)
            spawner->AddCreep(std::move(unit));
    }
    return shown;
}

// Param3 is in ten-thousandths and the extra is rounded up: a cost of 15 at 1000 adds 1.5, made 2,
// and gives 17. With a costMax of 16 it stays at 16, so the hero remains affordable.
int LevelBuilder::RaisedCost(int cost, int profession, const BattleRestrict& restrict, int costMax) {
    const bool isMeant = restrict.Type == RestrictType::HeroCostIncrease &&
                         (restrict.Param1 <= 0 || restrict.Param1 == profession);
    if (!isMeant) return cost;
    const int more = static_cast<int>(std::ceil(static_cast<float>(cost* restrict.Param3) * 0.0001f));
    return std::min(cost + more, costMax);
}

// Works on the heroes' current numbers, so restricts build on each other and a second call would
// raise costs again. Two raises of 1000 take a cost of 15 to 17 and then to 19.
void LevelBuilder::ApplyRestricts(IBattlePlayer& player, const BattleSettings& settings) {
    for (const BattleRestrict& restrict : settings.Restricts) {
        for (Hero* hero : player.GetHeroList()) {
            ActorProperty* const numbers = hero->GetActorProperty();
            // A Param1 of 0 or less means every profession, as in RaisedCost.
            if (!numbers || (restrict.Param1 > 0 && restrict.Param1 != numbers->GetProfession())) continue;
            switch (restrict.Type) {
                case RestrictType::HeroCostIncrease:
                    numbers->ActiveCost =
                        RaisedCost(numbers->ActiveCost, numbers->GetProfession(), restrict, settings.CostMax);
                    break;
                case RestrictType::HeroPropertyChange:
                    hero->ApplyFinalPropertyModifier(static_cast<PropertyType>(restrict.Param2),
                                                     PropertyModifier::SCALE, restrict.Param3);
                    break;
                case RestrictType::HeroReviveTimeChange:
                    // A Param3 of 2500 is handed on as a factor of 0.25.
                    numbers->ChangeBaseFactor(PropertyType::ReviveTime,
                                              static_cast<float>(restrict.Param3) * 0.0001f);
                    break;
                // The other kinds don't change heroes; monster changes, for one, go into the
                // creeps in FillWaves.
                default:
                    break;
            }
        }
    }
}

void LevelBuilder::ApplyElementalBuffs(IBattlePlayer& player) {
    const std::vector<Hero*> heroes = player.GetHeroList();
    const auto elementOf = [](const Hero* hero) { return hero->GetActorElemental(); };
    std::vector<int> elements;
    std::map<int, int> counts;
    for (const Hero* hero : heroes) {
        // Keeps the elements in the order of the lineup, so the buffs are applied in that order
        // and not by the map's keys.
        if (++counts[elementOf(hero)] == 1) elements.push_back(elementOf(hero));
    }
    for (const int element : elements) {
        // Heroes of the shared element strengthen the others: 3 of element 1 and 2 of the shared
        // one ask for the buff for 5. Indexing may add a zero entry to the map, which does no harm
        // as the loop walks the list.
        const auto* buff =
            ConfigManager::Instance().GetElementalBuffTemplate(counts[element] + counts[BELONGS_TO_ALL]);
        if (!buff) continue;
        for (const auto& effect : buff->Effects) {
            if (effect.Type != 1) continue;
            // The buff goes to the whole lineup, not just to the heroes whose element earned it.
            for (Hero* hero : heroes) {
                hero->ApplyFinalPropertyModifier(static_cast<PropertyType>(effect.Param1), effect.Param2,
                                                 effect.Param3);
            }
        }
    }
}

}  // namespace VelmorGames
