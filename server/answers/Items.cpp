/*
 * Uses up items and hands out what their effects bring. Both answers go through Use, which checks
 * the request against the item's first effect, pays with the items themselves and then applies the
 * effects in turn. Nothing is given before Pay succeeds, and what is taken and given is gathered
 * in the reply's Changes.
 */
#include <algorithm>

#include "protocol/heroes.h"
#include "server/Answers.h"
#include "server/Idle.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

namespace {

using Effect = ItemEffectType;

constexpr int32_t MOST_AT_ONCE = 10000;

// False, with nothing changed, when the player can't use it so. `ext` is a profession, for items that ask.
bool Use(Game& game, const C2SConsumeItemUseReq& request, Changes& changes) {
    const auto* const item = game.m_tables.m_items.Find(request.Index);
    if (!item || item->ItemEffects.empty() || request.Count <= 0 || request.Count > MOST_AT_ONCE)
        return false;
    const auto& first = item->ItemEffects.front();
    // Such an item is used in sets of Param1 pieces. At least 1, since the count is divided by it
    // below.
    const int32_t pieces = first.Type == Effect::NeedsPieces ? std::max(1, first.Param1) : 1;
    if (first.Type < Effect::Gives || first.Type > Effect::NeedsPieces || request.Count < pieces)
        return false;
    const auto isAsked = [&request](const auto& hero) { return hero.Profession == request.Ext; };
    if (first.Type == Effect::CallsProfession && std::ranges::none_of(game.m_tables.m_heroes, isAsked))
        return false;
    // Rounds down to whole sets, and only those are paid for: 25 items at 10 pieces make 2 sets,
    // cost 20 and leave 5.
    const int32_t times = request.Count / pieces;
    if (!game.Pay(item->Id, times * pieces, changes)) return false;

    for (const auto& effect : item->ItemEffects) {
        switch (effect.Type) {
            case Effect::Gives:
                // Widened before multiplying, as up to MOST_AT_ONCE uses could take the product
                // beyond 32 bits.
                game.GiveItem(effect.Param1, int64_t(effect.Num) * times, changes);
                break;
            case Effect::GivesIdleTime:
                game.GiveItem(effect.Param1,
                              IdleAmount(game, effect.Param1, effect.Num * int64_t(60000)) * times, changes);
                break;
            case Effect::CallsProfession:
                for (int32_t i = 0; i < times * effect.Num; ++i) {
                    // Rows for other professions, or whose hero isn't in the table, weigh 0. A
                    // draw that finds nothing adds no hero.
                    const auto* const draw = game.Draw(game.m_tables.m_draws, [&](const auto& row) {
                        const auto* const hero = game.m_tables.m_heroes.Find(row.HeroId);
                        return hero && hero->Profession == request.Ext ? row.BaseWeight : 0;
                    });
                    if (draw) game.AddHero(draw->HeroId, changes);
                }
                break;
            case Effect::NeedsPieces:
                for (int32_t i = 0; i < times; ++i)
                    game.Give(int32_t(ItemChangeProto::ItemType::DropGroup), effect.Param2, effect.Num,
                              changes);
                break;
        }
    }
    return true;
}

S2CConsumeItemUseAck UseItem(Game& game, const C2SConsumeItemUseReq& request) {
    S2CConsumeItemUseAck reply;
    if (Use(game, request, reply.Changes)) reply.Code = S2CConsumeItemUseAck::ResultCode::Sucess;
    return reply;
}

S2CConsumeItemUseBatchAck UseItems(Game& game, const C2SConsumeItemUseBatchReq& request) {
    S2CConsumeItemUseBatchAck reply;
    // Each entry stands alone: one that can be used is enough for Sucess, and refused ones add
    // nothing to the changes.
    for (const C2SConsumeItemUseReq& one : request.Items) {
        if (Use(game, one, reply.Changes)) reply.Code = S2CConsumeItemUseBatchAck::ResultCode::Sucess;
    }
    return reply;
}

}  // namespace

std::vector<Answer> ItemAnswers() {
    return {UseItem, UseItems};
}

}  // namespace VelmorGames::LocalServer
