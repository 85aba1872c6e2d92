/*
 * Chooses what the bag shows and does the sums for opening a stack. UseChoice holds its count in
 * pieces but moves it in whole units, starting from the most that can be used. With less than one
 * unit owned it starts on all the pieces there are, which CanUse refuses. The remaining functions
 * keep no state and read the player model and the config tables on each call.
 */
#include "features/cards/items/ItemRules.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "config/Kinds.h"
#include "session/model/Me.h"
#include "ui/widgets/LabelTextX.h"

namespace VelmorGames {
namespace {

constexpr int NEVER_LISTED = 6;  // of BagItemType
constexpr int64_t MINUTE = 60'000;

}  // namespace

// --- The bag

std::vector<std::shared_ptr<PackItem>> BagItems(const Me& me) {
    std::vector<std::shared_ptr<PackItem>> items;
    for (const auto& [id, item] : me.PackList()) {
        // An item without a template counts as type 0 and goes through the same test.
        const int type = item->Template() ? item->Template()->Type : 0;
        if (type > BagItemType::Currency && type != NEVER_LISTED) items.push_back(item);
    }
    return items;
}

std::vector<std::shared_ptr<Equip>> SpareGear(const Me& me) {
    std::vector<std::shared_ptr<Equip>> pieces;
    for (const std::shared_ptr<Equip>& piece : me.EquipList()) {
        if (piece->Owner.expired()) pieces.push_back(piece);
    }
    // Stable, so pieces alike in level and quality keep their order from EquipList.
    std::ranges::stable_sort(pieces, std::greater(),
                             [](const auto& piece) { return std::tuple(piece->Level(), piece->Quality()); });
    return pieces;
}

// --- Opening

UseChoice::UseChoice(const PackItem& item) : m_owned(item.Count) {
    const auto* const effect = item.ItemEffect();
    // At least 1, since m_unit is a divisor below. It has to be set before Add(0), which works out
    // the most from it.
    if (effect && effect->Type == ItemEffectType::NeedsPieces) m_unit = std::max(effect->Param1, 1);
    Add(0);
}

void UseChoice::Add(int count) {
    // With 17 owned and a unit of 5 the most is 15, so Add(2) on 10 chosen gives 15 and not 20.
    m_chosen = count == 0 ? Most() : std::min(m_chosen + count * m_unit, Most());
}

void UseChoice::SetShare(float share) {
    // Rounds to whole units: with 17 owned and a unit of 5, a share of 0.5 is 1.5 of 3 units,
    // which becomes 2 units or 10 pieces. Share() then answers 2/3.
    m_chosen = static_cast<int>(std::lround(share * static_cast<float>(m_owned / m_unit))) * m_unit;
}
float UseChoice::Share() const {
    const int most = m_owned / m_unit;
    return most > 0 ? static_cast<float>(m_chosen / m_unit) / static_cast<float>(most) : 0;
}

std::string UseChoice::WhyNot() const {
    if (CanUse()) return {};
    // The first key is for owning less than one unit, the second for having enough but choosing
    // none.
    return m_owned < m_unit ? "UI_MSG_NOT_ENOUGH" : "UI_MAZE_MSG_EXCHANGE_COUNT_NOT_ENOUGH";
}
std::string UseChoice::Text() const {
    if (m_owned < m_unit)
        return LabelTextX::CostText(m_owned, m_unit, {.m_format = true, .m_showOriginalCost = true});
    return Format("{0}/{1}", m_chosen, m_owned);
}

// The place must be a valid index into ItemEffects, as it isn't checked.
int64_t AmountGiven(const Template::ItemTemplate& item, size_t place, int count, const Me& me) {
    const auto& effect = item.ItemEffects[place];
    if (effect.Type == ItemEffectType::Gives) return int64_t(effect.Num) * count;
    if (effect.Type != ItemEffectType::GivesIdleTime || item.Type != BagItemType::MaterialAndTime) return -1;
    const auto* const rates =
        ConfigManager::Instance().FindHangUpTemplate(me.PVE.CurrentMainChapterPassDuplicateId);
    if (!rates) return -1;
    // The division drops the fraction for one piece before count multiplies: Num 1, effect.Num 5
    // and Time 90000 give 3 for one piece and 9 for three. A Time of 0 or less is passed over,
    // which also keeps it from being a divisor.
    for (const auto& draw : rates->ItemDraws) {
        if (draw.Id == effect.Param1 && draw.Time > 0)
            return int64_t(draw.Num) * effect.Num * MINUTE / draw.Time * count;
    }
    return -1;
}

}  // namespace VelmorGames
