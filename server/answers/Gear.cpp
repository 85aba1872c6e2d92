/*
 * Answers requests about gear and artifacts: putting on and taking off, strengthening, raising the
 * quality and giving back what was put in. A gear's id is built from its profession, quality,
 * level and position, so a step up or down is a new id made from the row of the old one. The steps
 * that cost something check the request, pay, and only then alter the piece. Experience that
 * Strengthen puts in is added up again by Invested and returned by TakeBack as stones and gold.
 */
#include <algorithm>

#include "protocol/heroes.h"
#include "server/Answers.h"
#include "server/Records.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

namespace {

constexpr int64_t GOLD_FOR_EXP = 100;
constexpr int32_t FIRST_QUALITY = 1;

// The same piece at another quality and level.
int32_t StepOf(const Template::EquipValueTemplate& piece, int32_t quality, int32_t level) {
    return GearId(piece.Professional, quality, level, piece.Position);
}

// What the step to this level costs, in experience; 0 where there is no such level.
int32_t LevelCost(const Game& game, int32_t quality, int32_t level) {
    // Quality 3 and level 12 give row 312, so the keys stay distinct only while levels are below
    // 100. Callers take the 0 as the sign that the last level is reached.
    const auto* const row = game.m_tables.m_gearLevels.Find(quality * 100 + level);
    return row ? row->MaterialCost : 0;
}

// Experience put in at the present quality: the cost of each level reached plus what is left over.
// Level 2 with costs of 100 and 150 and 30 left over gives 280. Lower qualities are not counted
// here; TakeBack adds them.
int32_t Invested(const Game& game, const Gear& gear) {
    const auto& value = game.ValueOf(gear);
    int32_t sum = gear.m_exp;
    for (int32_t level = 1; level <= value.Level; ++level)
        sum += LevelCost(game, value.Class, level);
    return sum;
}

int32_t ExpOfItem(const Game& game, int32_t item) {
    const auto* const record = game.m_tables.m_items.Find(item);
    const bool hasExp = record && !record->ItemEffects.empty() && record->ItemEffects[0].Param1 == GEAR_EXP;
    return hasExp ? record->ItemEffects[0].Num : 0;
}

S2CEquipEquipmentAck PutOn(Game& game, const C2SEquipEquipmentReq& request) {
    using Code = S2CEquipEquipmentAck::ResultCode;
    Hero* const hero = game.FindHero(request.HeroIndex);
    if (!hero || request.EquipIndexs.empty()) return {.Code = Code::NotFind};
    // All pieces are checked before the first is moved, so a refused request leaves everything as
    // it was.
    for (const int32_t index : request.EquipIndexs) {
        const Gear* const gear = game.FindGear(index);
        if (!gear || game.ValueOf(*gear).Professional != game.RecordOf(*hero).Profession) {
            return {.Code = Code::NotFind};
        }
    }
    S2CEquipEquipmentAck reply{.Code = Code::Sucess};
    for (const int32_t index : request.EquipIndexs) {
        Gear& gear = *game.FindGear(index);
        // Frees the position first. If the hero wears this very piece already, it is taken off
        // here and put on again below; of two pieces for one position in the request, the later
        // one stays.
        if (Gear* const worn = game.FindWorn(hero->m_index, game.ValueOf(gear).Position))
            worn->m_heroIndex = 0;
        // The former wearer must be looked up before the index is overwritten, since that hero has
        // lost a piece and is told about too.
        const Hero* const other = game.FindHero(gear.m_heroIndex);
        gear.m_heroIndex = hero->m_index;
        if (other && other != hero) game.Tell(*other, reply.Changes);
    }
    game.Tell(*hero, reply.Changes);
    return reply;
}

// One piece, or all of them.
S2CUnEquipEquipmentAck TakeOff(Game& game, const C2SUnEquipEquipmentReq& request) {
    using Code = S2CUnEquipEquipmentAck::ResultCode;
    Hero* const hero = game.FindHero(request.HeroIndex);
    bool isDone = false;
    for (Gear& gear : game.m_player.m_gear) {
        if (!hero || gear.m_heroIndex != hero->m_index) continue;
        if (!request.IsQuick && gear.m_index != request.EquipIndex) continue;
        gear.m_heroIndex = 0;
        isDone = true;
    }
    // Also catches an unknown hero, for whom the loop skips each piece, so hero is not null below.
    if (!isDone) return {.Code = Code::NotFind};
    S2CUnEquipEquipmentAck reply{.Code = Code::Sucess};
    game.Tell(*hero, reply.Changes);
    return reply;
}

S2CEquipmentLevelupAck Strengthen(Game& game, const C2SEquipmentLevelupReq& request) {
    using Code = S2CEquipmentLevelupAck::ResultCode;
    Gear* const gear = game.FindWorn(request.HeroIndex, request.Part);
    if (!gear) return {.Code = Code::Error};
    const auto& value = game.ValueOf(*gear);
    if (!LevelCost(game, value.Class, value.Level + 1)) return {.Code = Code::LevelIsMax};

    int64_t gained = 0;
    std::vector<Game::Price> prices;
    std::vector<int32_t> eaten;
    for (const auto& material : request.MaterialItems) {
        if (material.Count <= 0) return {.Code = Code::MaterialError};
        if (material.MaterialType == ItemType::Equip) {
            const Gear* const other = game.FindGear(material.ItemIndex);
            // A piece on a hero cannot be used up, and one named twice is refused, as its
            // experience would count double.
            if (!other || other->m_heroIndex || std::ranges::count(eaten, other->m_index)) {
                return {.Code = Code::MaterialError};
            }
            eaten.push_back(other->m_index);
            gained += Invested(game, *other);
            for (const auto& energy : game.m_tables.m_global.EquipmentEnergys)
                if (energy.Class == game.ValueOf(*other).Class) gained += energy.Energy;
        } else {
            if (game.Count(material.ItemIndex) < material.Count) return {.Code = Code::MaterialNotEnough};
            // Each line is compared with the whole stock, so two lines of 4 would both pass with
            // only 5 in the bag; hence an item may be named only once.
            if (std::ranges::count(prices, material.ItemIndex, &Game::Price::m_item))
                return {.Code = Code::MaterialError};
            prices.push_back({material.ItemIndex, material.Count});
            gained += int64_t(material.Count) * ExpOfItem(game, material.ItemIndex);
        }
    }
    if (gained <= 0) return {.Code = Code::MaterialError};

    int64_t experience = gear->m_exp + gained;
    int32_t level = value.Level;
    // With 40 stored, 300 gained and costs of 100 and 200 for the next two levels, the piece rises
    // twice and keeps 40. A cost of 0 ends the climb at the last level.
    for (int32_t cost; (cost = LevelCost(game, value.Class, level + 1)) && experience >= cost; ++level)
        experience -= cost;
    // Beyond the last level nothing is kept, and nothing charged.
    const int64_t lost = LevelCost(game, value.Class, level + 1) ? 0 : experience;
    // A gain of 300 with 50 lost costs 250 * 100 = 25000 gold. If the stored experience alone
    // covers the remaining levels, lost can exceed gained, and max keeps the price from falling
    // below 0.
    prices.push_back({GOLD, std::max<int64_t>(0, gained - lost) * GOLD_FOR_EXP});
    S2CEquipmentLevelupAck reply;
    if (!game.PayAll(prices, reply.Changes)) return {.Code = Code::GoldenNotEnough};

    gear->m_exp = int32_t(experience - lost);
    gear->m_id = StepOf(value, value.Class, level);
    reply.Changes.push_back(GearChange(*gear, 0));
    for (const int32_t index : eaten)
        game.RemoveGear(index, reply.Changes);
    game.Tell(*game.FindHero(request.HeroIndex), reply.Changes);
    reply.Code = Code::Sucess;
    return reply;
}

// From the last level of one quality to the first of the next.
S2CEquipmentUpgrateAck Improve(Game& game, const C2SEquipmentUpgrateReq& request) {
    using Code = S2CEquipmentUpgrateAck::ResultCode;
    Gear* const gear = game.FindWorn(request.HeroIndex, request.Part);
    if (!gear) return {.Code = Code::Error};
    const auto& value = game.ValueOf(*gear);
    if (LevelCost(game, value.Class, value.Level + 1)) return {.Code = Code::Error};
    // Here the quality makes up the hundreds: profession 2 going from quality 3 to 4 reads row
    // 402.
    const auto* const price = game.m_tables.m_gearUpgrades.Find(value.Professional + (value.Class + 1) * 100);
    const int32_t next = StepOf(value, value.Class + 1, 0);
    if (!price || !game.m_tables.m_gear.Find(next)) return {.Code = Code::IsMax};
    std::vector<Game::Price> prices;
    for (const auto& cost : price->TextIds)
        prices.push_back({cost.Id, cost.Num});
    S2CEquipmentUpgrateAck reply;
    const Hero& hero = *game.FindHero(request.HeroIndex);
    // The hero's quality is tested first, so that nothing is paid when it is too low.
    if (hero.m_quality < price->HeroClassCondition || !game.PayAll(prices, reply.Changes)) {
        return {.Code = Code::NotEnough};
    }
    gear->m_id = next;
    gear->m_exp = 0;
    reply.Changes.push_back(GearChange(*gear, 0));
    game.Tell(hero, reply.Changes);
    reply.Code = Code::Sucess;
    return reply;
}

// Everything that went into the pieces comes back, and they begin anew.
S2CEquipmentBackAck TakeBack(Game& game, const C2SEquipmentBackReq& request) {
    using Code = S2CEquipmentBackAck::ResultCode;
    std::vector<Gear*> pieces;
    for (const int32_t part : request.Parts) {
        Gear* const gear = game.FindWorn(request.HeroIndex, part);
        // A part named twice would be refunded twice.
        if (!gear || std::ranges::count(pieces, gear)) return {.Code = Code::Error};
        pieces.push_back(gear);
    }
    if (pieces.empty()) return {.Code = Code::Error};
    S2CEquipmentBackAck reply;
    if (!game.Pay(GEMS, game.m_tables.m_global.EquipmentBackCost, reply.Changes))
        return {.Code = Code::NotEnough};

    const int32_t big = ExpOfItem(game, BIG_GEAR_STONE), small = ExpOfItem(game, SMALL_GEAR_STONE);
    for (Gear* const gear : pieces) {
        const auto& value = game.ValueOf(*gear);
        int32_t invested = Invested(game, *gear);
        // Improve starts only from the last level, so a piece has passed each level of the
        // qualities below its own.
        for (const auto& level : game.m_tables.m_gearLevels)
            if (level.Class < value.Class) invested += level.MaterialCost;
        game.GiveItem(GOLD, invested * GOLD_FOR_EXP, reply.Changes);
        if (big > 0) game.GiveItem(BIG_GEAR_STONE, invested / big, reply.Changes);
        // Big stones first, small ones for the rest: 1370 with stones of 500 and 100 gives 2 big
        // and 3 small, and 70 is not returned.
        if (small > 0)
            game.GiveItem(SMALL_GEAR_STONE, (big > 0 ? invested % big : invested) / small, reply.Changes);
        for (const auto& upgrade : game.m_tables.m_gearUpgrades) {
            // Improve reads the row of the quality it leads to, so the piece's own quality counts
            // as paid for.
            if (upgrade.Profession != value.Professional || upgrade.Class > value.Class) continue;
            for (const auto& cost : upgrade.TextIds)
                game.GiveItem(cost.Id, cost.Num, reply.Changes);
        }
        gear->m_id = StepOf(value, FIRST_QUALITY, 0);
        gear->m_exp = 0;
        reply.Changes.push_back(GearChange(*gear, 0));
    }
    game.Tell(*game.FindHero(request.HeroIndex), reply.Changes);
    reply.Code = Code::Sucess;
    return reply;
}

// --- Artifacts

ArtifactInfoProto RecordOf(const Gear& artifact) {
    return {.Index = artifact.m_index, .Id = artifact.m_id, .EquipHeroIndex = artifact.m_heroIndex};
}

S2CArtifactEquipAck PutArtifactOn(Game& game, const C2SArtifactEquipReq& request) {
    using Code = S2CArtifactEquipAck::ResultCode;
    Gear* const artifact = game.FindArtifact(request.Index);
    if (!artifact || !game.FindHero(request.HeroIndex)) return {.Code = Code::Error};
    S2CArtifactEquipAck reply{.Code = Code::Success};
    for (Gear& other : game.m_player.m_artifacts) {
        // A hero carries one artifact, so others are taken off and reported. The wanted one is
        // skipped here, lest it be listed twice when the hero has it already.
        if (other.m_heroIndex != request.HeroIndex || &other == artifact) continue;
        other.m_heroIndex = 0;
        reply.ArtifactInfos.push_back(RecordOf(other));
    }
    artifact->m_heroIndex = request.HeroIndex;
    reply.ArtifactInfos.push_back(RecordOf(*artifact));
    return reply;
}

S2CArtifactUnEquipAck TakeArtifactOff(Game& game, const C2SArtifactUnEquipReq& request) {
    using Code = S2CArtifactUnEquipAck::ResultCode;
    Gear* const artifact = game.FindArtifact(request.Index);
    if (!artifact) return {.Code = Code::Error};
    artifact->m_heroIndex = 0;  // also when it is asked twice, after a lost answer
    return {.Code = Code::Success, .ArtifactInfo = RecordOf(*artifact)};
}

S2CArtifactUpgrateAck ImproveArtifact(Game& game, const C2SArtifactUpgrateReq& request) {
    using Code = S2CArtifactUpgrateAck::ResultCode;
    Gear* const artifact = game.FindArtifact(request.Index);
    if (!artifact) return {.Code = Code::Error};
    // The next step has the id one higher, and its own row holds the price; where no such id
    // exists, the artifact is at its best.
    const auto* const next = game.m_tables.m_artifacts.Find(artifact->m_id + 1);
    if (!next) return {.Code = Code::IsMax};
    std::vector<Game::Price> prices;
    for (const auto& cost : next->Costs)
        prices.push_back({cost.Id, cost.Num});
    S2CArtifactUpgrateAck reply;
    if (!game.PayAll(prices, reply.Changes)) return {.Code = Code::NotEnough};
    artifact->m_id = next->Id;
    reply.Code = Code::Success;
    reply.Info = RecordOf(*artifact);
    return reply;
}

}  // namespace

std::vector<Answer> GearAnswers() {
    return {PutOn, TakeOff, Strengthen, Improve, TakeBack, PutArtifactOn, TakeArtifactOff, ImproveArtifact};
}

}  // namespace VelmorGames::LocalServer
