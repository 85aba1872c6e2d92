#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "platform/rx/Signal.h"
#include "protocol/account.h"
#include "session/model/ModelBase.h"

namespace VelmorGames {

// The numbers that screens show live: name, type, callback, and what its listeners find in the model.
//   BEFORE  raised on a change, while the old value still stands
//   AFTER   raised on a change, when the new value stands
//   ALWAYS  like AFTER, also when the same value is set again
#define VELMOR_PLAYER_NUMBERS(NUMBER)                                                   \
    NUMBER(Level, int32_t, OnLevelChanged, BEFORE)                                      \
    NUMBER(Power, int32_t, OnPowerChanged, BEFORE)                                      \
    NUMBER(Crystal, int32_t, OnCrystalChanged, AFTER)                                   \
    NUMBER(Gold, int64_t, OnGoldChanged, BEFORE)                                        \
    NUMBER(HeroExp, int64_t, OnHeroExpChanged, BEFORE)                                  \
    NUMBER(Energy, int32_t, OnEnergyChanged, BEFORE)                                    \
    NUMBER(FriendShipValue, int32_t, OnFriendshipPointChanged, BEFORE)                  \
    NUMBER(GuildContribution, int32_t, OnGuildContributionChanged, BEFORE)              \
    NUMBER(TrialCoin, int32_t, OnTrialContributionChanged, BEFORE)                      \
    NUMBER(DreamCoin, int32_t, OnDreamContributionChanged, BEFORE)                      \
    NUMBER(SkinChipCount, int32_t, OnSkinChipCountChanged, BEFORE)                      \
    NUMBER(TechPointCount, int32_t, OnTechPointCountChanged, BEFORE)                    \
    NUMBER(TokenCurrency, int32_t, OnTokenCountChanged, BEFORE)                         \
    NUMBER(MagicCrystal, int32_t, OnMagicCrystalChanged, BEFORE)                        \
    NUMBER(MindCrystal, int32_t, OnMindCrystalChanged, BEFORE)                          \
    NUMBER(SummonCrystal, int32_t, OnSummonCrystalChanged, BEFORE)                      \
    NUMBER(SummonProfessionCrystal, int32_t, OnSummonProfessionChanged, BEFORE)         \
    NUMBER(CommemorativeBadges, int32_t, OnCommemorativeBadgesChanged, BEFORE)          \
    NUMBER(CorePower, int32_t, OnCorePowerChanged, BEFORE)                              \
    NUMBER(ResetCrystal, int32_t, OnResetCrystalChanged, BEFORE)                        \
    NUMBER(LastChargeTime, int64_t, OnLastChargeTimeChanged, BEFORE) /* Unix ms */      \
    NUMBER(ArenaReputation, int32_t, OnArenaReputationChanged, AFTER)                   \
    NUMBER(FriendBossChallengeCount, int32_t, OnFriendBossChallengeCountChanged, AFTER) \
    NUMBER(ArenaInvitation, int32_t, OnArenaInvitationChanged, ALWAYS)                  \
    NUMBER(ArenaPeakInvitation, int32_t, OnArenaPeakInvitationChanged, ALWAYS)          \
    NUMBER(ArenaPeakReputation, int32_t, OnArenaPeakReputationChanged, ALWAYS)          \
    NUMBER(RuneWashingPoint, int32_t, OnRuneWashingPointChanged, ALWAYS)                \
    NUMBER(RuneWashingLock, int32_t, OnRuneWashingLockChanged, ALWAYS)                  \
    NUMBER(WorldHeart, int32_t, OnWorldHeartChanged, ALWAYS)

// A player's numbers. For each one of the table above, such as Gold:
//
//     int64_t Gold() const;
//     void SetGold(int64_t value);
//     platform::Signal<int64_t, int64_t> OnGoldChanged;  // old value, new value
//
// Those of Me survive a reconnection, together with their listeners; a new login brings new ones.
class PlayerInfo : public ModelBase {
public:
#define VELMOR_DECLARE_NUMBER(NAME, TYPE, CALLBACK, WHEN)                      \
    TYPE NAME() const { return m_##NAME; }                                     \
    void Set##NAME(TYPE value) { Set(m_##NAME, value, CALLBACK, When::WHEN); } \
    platform::Signal<TYPE, TYPE> CALLBACK;
    VELMOR_PLAYER_NUMBERS(VELMOR_DECLARE_NUMBER)
#undef VELMOR_DECLARE_NUMBER

    // All the player's experience. Its listeners get the new value alone, when it stands.
    int64_t ExpTotal() const { return m_ExpTotal; }
    void SetExpTotal(int64_t value);
    platform::Signal<int64_t> OnExpTotalChanged;

    // Battles that the player may still skip today. Full again from the server's midnight on.
    int32_t BattleSkipTime();
    // Raised first, with the value as it was given; then stored, but never below 0.
    void SetBattleSkipTime(int32_t value);
    platform::Signal<int32_t, int32_t> OnBattleSkipTimeChanged;

    using VoidDelegate = std::function<void(int32_t oldValue, int32_t newValue)>;
    // For a contribution of the player's own, beside the guild's: none is counted yet.
    platform::Signal<int32_t, int32_t> OnContributionChanged;

    // For items that are currencies as well; others change nothing here. The first time `count` is all there
    // are, later what is added.
    void ModifyBagCurrency(int32_t itemId, int32_t count, bool isFrist);
    // What the server tells at login and whenever something of it changes.
    void ReloadFromProto(const Protocol::PlayerPropertyInfoProto& proto);
    // Only the currencies that are kept in the bag.
    void ReloadFromProto(const Protocol::PlayerBagInfoProto& proto);
    // Before a reconnection fills everything again. Tells of level and charge time only.
    void Reset();
    // Afterwards: who shows a number that has stayed 0 since hears of it.
    void TellEmptied();
    void ReloadRuneWashingCurrency();

    // --- Without callback. Times are Unix milliseconds.
    int32_t FreeChangeNameCount = 0;
    std::string PlatformId;
    int32_t SerialNumber = 0;  // the public number of this player
    int64_t RoleBuildTime = 0;
    int32_t VIPLevel = 0;
    bool AutoDecompose = false;
    int32_t TodayBuyEnergyTimes = 0;
    int32_t GameCenterScore = 0;
    int64_t LastRefreshEnergyTime = 0;
    int64_t LastRefreshArenaInvitationTime = 0;
    int64_t LastRefreshFriendBossChallengeCountTime = 0;
    int64_t LastRefreshArenaPeakInvitationTime = 0;
    int64_t GoldAmplificationEndTime = 0;
    float GoldAmplificationMultipy = 1;
    int32_t TodayBuySkipTimes = 0;
    int32_t BattleSkipMaxTime = 0;
    int64_t BattleSkipTimeRefreshTime = 0;
    int32_t Collect = 0;
    int32_t TotalCharges = 0;

    std::string FacebookName, GoogleName, GameCenterName, AppleAccountName;
    bool FacebookBinded = false, GoogleBinded = false, GameCenterBinded = false;

private:
    enum class When { BEFORE, AFTER, ALWAYS };

    template <class T>
    static void Set(T& place, T value, const platform::Signal<T, T>& callback, When when) {
        const T old = place;
        if (old == value && when != When::ALWAYS) return;
        if (when != When::BEFORE) place = value;
        callback.Raise(old, value);
        if (when == When::BEFORE) place = value;
    }

#define VELMOR_DECLARE_NUMBER(NAME, TYPE, CALLBACK, WHEN) TYPE m_##NAME = 0;
    VELMOR_PLAYER_NUMBERS(VELMOR_DECLARE_NUMBER)
#undef VELMOR_DECLARE_NUMBER
    int64_t m_ExpTotal = 0;
    int32_t m_battleSkipTime = 0;
    std::vector<std::function<void()>> m_emptied;  // by the last reset
};

}  // namespace VelmorGames
