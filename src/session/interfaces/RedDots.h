#pragma once

#include <cstdint>

#include "session/interfaces/Provided.h"

namespace VelmorGames {

// What can be new for the player. Up to 21 the numbers are the server's, from 91000 on those of activities.
enum class NewNoticeType : int32_t {
    Shop = 0,
    Friend = 1,
    Mail = 2,
    Task = 3,
    GuildJoined = 4,
    TaskDaily = 5,
    TaskWeekly = 6,
    FastHangup = 7,
    FristChargeEvent = 8,
    Activity = 9,
    BountyPersonReward = 10,
    BountyTeamReward = 11,
    MonumentMainDuplicate = 12,
    MonumentPvp = 13,
    MonumentWorldBoss = 14,
    MonumentPower = 15,
    MonumentCustemDuplicate = 16,
    MateGroup = 17,
    TaskGuide = 18,
    VipReward = 19,

    CardLevelUp = 1000,
    CardBreakthrough = 1001,
    CardEquipmentLevelup = 1002,
    CardEquipmentBreak = 1003,
    DarwRewardItem = 1010,
    CardDarwNormal = 1011,
    CardDarwProfession = 1012,
    CardDarwAdvance = 1013,
    CardHandbook = 1014,
    CardDarwFriendShip = 1015,
    MindlinkUnlock = 1016,
    FriendAdd = 1020,
    NewChat = 1021,
    BorrowHero = 1022,
    NewFriend = 1023,
    BorrowNotice = 1030,
    ShopEnter = 1040,
    ShopDaily = 1041,
    ShopWeekly = 1042,
    ShopMonthly = 1043,
    ShopMonthCard = 1044,
    RecruitTrainingTaskDay1 = 1050,
    RecruitTrainingTaskDay2 = 1051,
    RecruitTrainingTaskDay3 = 1052,
    RecruitTrainingTaskDay4 = 1053,
    RecruitTrainingTaskDay5 = 1054,

    Activity_1003 = 91003,
    Activity_1011 = 91011,
    Activity_1012 = 91012,
    Activity_1030 = 91030,
};

// How many of each kind there are. NewNoticeManager implements it; the player model sets its own kinds here.
class RedDots : public Provided<RedDots> {
public:
    virtual ~RedDots() = default;

    virtual void SetNewNotice(NewNoticeType /*type*/, int /*count*/) {}
    // Never below 0.
    virtual void AddNewNotice(NewNoticeType /*type*/, int /*number*/) {}
    virtual int GetNewNoticeCount(NewNoticeType /*type*/) const { return 0; }
};

}  // namespace VelmorGames
