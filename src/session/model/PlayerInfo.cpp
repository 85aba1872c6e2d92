/*
 * Keeps a player's figures in step with the server and tells listeners about changes. Reloads and
 * bag currencies go through the setters, which raise the signals. A reconnection depends on the
 * order of calls: Reset sets the table's numbers to 0 and notes the old values, the reloads fill
 * in what the server sends, and TellEmptied then reports those that are still 0.
 */
#include "session/model/PlayerInfo.h"

#include <algorithm>
#include <utility>

#include "base/Sum.h"
#include "config/Kinds.h"
#include "framework/services/TimerUtil.h"
#include "platform/log/Log.h"

namespace VelmorGames {
namespace {

// Currencies that are items of the bag as well.
struct BagCurrency {
    int32_t m_itemId;
    int32_t (PlayerInfo::*m_get)() const;
    void (PlayerInfo::*m_set)(int32_t);
    // False keeps a bag record from overwriting the number; ModifyBagCurrency pays no heed to it.
    bool m_isInBagRecord;
};

constexpr BagCurrency BAG_CURRENCIES[] = {
    {GameDefines::MIND_CRYSTAL_ITEM_ID, &PlayerInfo::MindCrystal, &PlayerInfo::SetMindCrystal, true},
    {GameDefines::FRIEND_SHIP_ITEM_ID, &PlayerInfo::FriendShipValue, &PlayerInfo::SetFriendShipValue, true},
    {GameDefines::COMEMORATIVE_BADGES_ITEM_ID, &PlayerInfo::CommemorativeBadges,
     &PlayerInfo::SetCommemorativeBadges, false},
    {GameDefines::CORE_POWER_ITEM_ID, &PlayerInfo::CorePower, &PlayerInfo::SetCorePower, false},
    {GameDefines::RESET_CRYSTAL_ITEM_ID, &PlayerInfo::ResetCrystal, &PlayerInfo::SetResetCrystal, false},
    {GameDefines::MAGIC_CRYSTAL_ITEM_ID, &PlayerInfo::MagicCrystal, &PlayerInfo::SetMagicCrystal, true},
    {GameDefines::SUMMON_CRYSTAL_ITEM_ID, &PlayerInfo::SummonCrystal, &PlayerInfo::SetSummonCrystal, true},
    {GameDefines::SUMMON_PROFESSION_ITEM_ID, &PlayerInfo::SummonProfessionCrystal,
     &PlayerInfo::SetSummonProfessionCrystal, true},
};

}  // namespace

// With 30 held and a count of 5, the setter gets 35, or 5 if isFrist is set.
void PlayerInfo::ModifyBagCurrency(int32_t itemId, int32_t count, bool isFrist) {
    for (const BagCurrency& currency : BAG_CURRENCIES) {
        if (currency.m_itemId != itemId) continue;
        (this->*currency.m_set)(isFrist ? count : base::Sum((this->*currency.m_get)(), count));
    }
}

void PlayerInfo::SetExpTotal(int64_t value) {
    if (m_ExpTotal == value) return;
    m_ExpTotal = value;
    OnExpTotalChanged.Raise(value);
}

// No timer refills the skips; the first read after midnight does, and raises no signal. With a
// maximum of 3 and 1 left over from yesterday, it returns 3 and moves the refresh time, so later
// reads that day don't refill again.
int32_t PlayerInfo::BattleSkipTime() {
    const int64_t now = TimerUtil::CurDateTimeUnix();
    if (now >= TimerUtil::GetZeroTime(1, BattleSkipTimeRefreshTime)) {
        m_battleSkipTime = BattleSkipMaxTime;
        BattleSkipTimeRefreshTime = now;
    }
    return m_battleSkipTime;
}

void PlayerInfo::SetBattleSkipTime(int32_t value) {
    if (m_battleSkipTime == value) return;
    OnBattleSkipTimeChanged.Raise(m_battleSkipTime, value);
    m_battleSkipTime = std::max(value, 0);
    // Counts as today's refresh, so the next read won't replace the value with the maximum.
    BattleSkipTimeRefreshTime = TimerUtil::CurDateTimeUnix();
    // The maximum only grows: setting 5 over a maximum of 3 makes later refills give 5, while
    // setting 2 leaves it at 3.
    BattleSkipMaxTime = std::max(BattleSkipMaxTime, value);
}

void PlayerInfo::ReloadFromProto(const Protocol::PlayerPropertyInfoProto& proto) {
    PlatformId = proto.PlatfromId;
    SetLevel(proto.Level);
    VIPLevel = proto.VipLevel;
    AutoDecompose = proto.AutoDecompose;
    SetCrystal(proto.Crystal);
    SetGold(proto.Gold);
    SetExpTotal(proto.PlayerExp);
    SetHeroExp(proto.HeroExp);
    FreeChangeNameCount = proto.FreeChangeNameCount;
    RoleBuildTime = proto.RoleBuildTime;
    // Stored before the charge time, whose listeners can then read the new total.
    TotalCharges = proto.TotalCharges;
    SetLastChargeTime(proto.LastChargeTime);
}

void PlayerInfo::ReloadFromProto(const Protocol::PlayerBagInfoProto& proto) {
    for (const Protocol::ItemInfoProto& item : proto.Items) {
        const auto* const currency = std::ranges::find(BAG_CURRENCIES, item.Id, &BagCurrency::m_itemId);
        if (currency != std::end(BAG_CURRENCIES) && currency->m_isInBagRecord) {
            (this->*currency->m_set)(item.Number);
        }
    }
}

void PlayerInfo::Reset() {
    SetLevel(1);
    RoleBuildTime = 0;
    TotalCharges = 0;
    SetLastChargeTime(0);

    // Notes of an earlier reset that were never told are dropped.
    m_emptied.clear();
    // Taken out for the sweep, which then finds 0 and makes no note, and put back after it. The
    // contribution thus outlives a reset unnoticed.
    const int32_t guildContribution = std::exchange(m_GuildContribution, 0);
#define VELMOR_CLEAR_NUMBER(NAME, TYPE, CALLBACK, WHEN) \
    if (const TYPE old = std::exchange(m_##NAME, 0)) {  \
        m_emptied.emplace_back([this, old] {            \
            if (m_##NAME == 0) CALLBACK.Raise(old, 0);  \
        });                                             \
    }
    // Gold of 500 becomes 0 without a signal, with a note of the 500. If a reload brings 480, the
    // setter tells 0 to 480 and the note stays silent; if Gold is still 0, TellEmptied tells 500
    // to 0.
    VELMOR_PLAYER_NUMBERS(VELMOR_CLEAR_NUMBER)
#undef VELMOR_CLEAR_NUMBER
    m_GuildContribution = guildContribution;
    m_ExpTotal = 0;
    LastRefreshEnergyTime = 0;
    GoldAmplificationEndTime = 0;
    GoldAmplificationMultipy = 1;
    FreeChangeNameCount = 0;
}

void PlayerInfo::TellEmptied() {
    // The list is moved out first, so a listener that causes another Reset can't change it during
    // the loop, and a second call tells nothing.
    for (const auto& tell : std::exchange(m_emptied, {}))
        tell();
}

// Both are ALWAYS numbers, so their listeners are called even if the values were 0 already.
void PlayerInfo::ReloadRuneWashingCurrency() {
    SetRuneWashingPoint(0);
    SetRuneWashingLock(0);
}

}  // namespace VelmorGames
