#include "protocol/heroes.h"
#include "server/Answers.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

namespace {

// One level, or as many as it takes to reach LevelTo.
S2CHeroLevelUpAck LevelUp(Game& game, const C2SHeroLevelUpReq& request) {
    using Code = S2CHeroLevelUpAck::ResultCode;
    Hero* const hero = game.FindHero(request.HeroIndex);
    if (!hero) return {.Code = Code::Error};
    const int32_t target = request.LevelTo > 0 ? request.LevelTo : hero->m_level + 1;
    const auto* const quality = game.m_tables.m_heroClasses.Find(hero->m_quality);
    if (target <= hero->m_level) return {.Code = Code::Error};
    if (!quality || target > quality->LevelLimit) return {.Code = Code::LevelIsMax};

    int64_t gold = 0, experience = 0, crystals = 0;
    for (int32_t level = hero->m_level + 1; level <= target; ++level) {
        const auto* const row = game.m_tables.m_heroLevels.Find(level);
        if (!row) return {.Code = Code::LevelIsMax};
        gold += row->GoldCost;
        experience += row->ExpCost;
        crystals += row->LevelCrystalCost;
    }
    S2CHeroLevelUpAck reply;
    if (!game.PayAll({{GOLD, gold}, {HERO_EXP, experience}, {LEVEL_CRYSTALS, crystals}}, reply.Changes)) {
        return {.Code = Code::NotEnough};
    }
    hero->m_level = target;
    game.Tell(*hero, reply.Changes);
    reply.Code = Code::Sucess;
    return reply;
}

}  // namespace

std::vector<Answer> HeroAnswers() {
    return {LevelUp};
}

}  // namespace VelmorGames::LocalServer
