/*
 * Builds the protocol's records out of the game's state: small ones for items, gear and heroes,
 * the full state sent at login, and the notices that follow it. FullState puts the small records
 * together, and SendEntryNotices adds what that message leaves empty or shortens, such as
 * formations, mate groups and the list of borrowed heroes. The functions take the Game as const
 * and calculate afresh at each call. KeepMateSteps is the exception: it writes the step a complete
 * mate group has reached back into the player's state.
 */
#include "server/Records.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "protocol/heroes.h"
#include "protocol/profile.h"
#include "server/Friends.h"
#include "server/Game.h"
#include "server/Neighbours.h"
#include "server/answers/Activities.h"
#include "server/answers/Arena.h"
#include "server/answers/Guides.h"
#include "server/answers/Heroes.h"
#include "server/answers/MindLink.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

namespace {

constexpr int32_t SLOTS = 10;  // a skill's slot is the last digit of its id

// Clamps instead of wrapping, so a count of 3,000,000,000 is told as 2,147,483,647 and doesn't
// turn negative.
int32_t ToInt(int64_t value) {
    return int32_t(
        std::clamp<int64_t>(value, std::numeric_limits<int32_t>::min(), std::numeric_limits<int32_t>::max()));
}

// Which skill a level improves depends on the hero's rank.
int32_t UpgradedSlot(const Template::HeroLevelTemplate& level, int32_t rank) {
    // Ranks without a case give 0, which SkillRecords takes for "no skill".
    switch (rank) {
        case 1:
            return level.GreenSkillUpgrade;
        case 3:
            return level.BlueSkillUpgrade;
        case 5:
            return level.PurpleSkillUpgrade;
        default:
            return 0;
    }
}

// Counts, for each slot, the level rows the hero has reached that improve it, then gives each
// skill the level of its slot. A skill with id 1234 reads levels[4]. A hero the tables don't know
// has no skills.
std::vector<HeroSkillInfoProto> SkillRecords(const Game& game, const Hero& hero) {
    const Template::HeroTemplate* const record = game.m_tables.m_heroes.Find(hero.m_id);
    if (!record) return {};
    // Slots 0 and 7 begin at level 1, the others at 0 until a row raises them.
    int32_t levels[SLOTS] = {1, 0, 0, 0, 0, 0, 0, 1};
    for (const auto& row : game.m_tables.m_heroLevels) {
        const int32_t slot = row.Level <= hero.m_level ? UpgradedSlot(row, record->DefaultClass) : 0;
        // The bounds keep the index inside the array, and slot 0 stays as it began because 0 means
        // that the row improves nothing.
        if (slot > 0 && slot < SLOTS) ++levels[slot];
    }
    std::vector<HeroSkillInfoProto> skills;
    for (const auto& skill : record->Skills)
        skills.push_back({.Id = skill.SkillId, .Level = levels[skill.SkillId % SLOTS]});
    return skills;
}

}  // namespace

// Adds what has happened since the game was opened to what the holder brought along. With
// m_minutes 30 and five more minutes since m_playedSince, the time is 1,800,000 + 300,000 =
// 2,100,000 ms. Without a holder only the age of 18 is set.
S2CPlayerRealNameAuthNtf HolderRecord(const Game& game) {
    if (!game.m_holder) return {.Age = 18};
    const int32_t spent =
        game.m_holder->m_spent + int32_t(std::ceil(game.m_player.m_spent - game.m_player.m_spentBefore));
    const int64_t played = game.m_holder->m_minutes * int64_t(60000) + game.Now() - game.m_playedSince;
    return {
        .DaliyCharge = spent, .DaliyTime = ToInt(played), .Age = game.m_holder->m_age, .MonthCharge = spent};
}

// An item has no index of its own, so its id stands in both places.
ItemChangeProto ItemChange(int32_t item, int64_t count) {
    return {.Type = ItemChangeProto::ItemType::Item, .Id = item, .Index = item, .Count = ToInt(count)};
}

EquipmentItemProto GearRecord(const Gear& gear) {
    return {.Id = gear.m_id,
            .Index = gear.m_index,
            .Exp = gear.m_exp,
            .Number = 1,
            .EquipHeroIndex = gear.m_heroIndex};
}

// The count tells of the change, while the record inside keeps its Number of 1.
ItemChangeProto GearChange(const Gear& gear, int32_t count) {
    return {.Type = ItemChangeProto::ItemType::Equip,
            .Id = gear.m_id,
            .Index = gear.m_index,
            .Count = count,
            .EquipInfo = GearRecord(gear)};
}

// Level stays the hero's own and the linked level goes beside it, but the skills follow the higher
// of the two. A hero of level 40 linked at 100 is told as 40 and 100, with the skills of level
// 100.
PlayerHeroInfoProto HeroRecord(const Game& game, const Hero& hero) {
    PlayerHeroInfoProto record;
    record.PropertyBaseInfo = PlayerHeroPropertyInfoProto{.Id = hero.m_id,
                                                          .Index = hero.m_index,
                                                          .Level = hero.m_level,
                                                          .CombatValue = PowerOf(game, hero),
                                                          .Quality = hero.m_quality};
    record.PropertyBaseInfo->MindlinkLevel = LinkedLevel(game, hero);
    // A copy, because the hero in the player's state must keep its own level.
    Hero lifted = hero;
    lifted.m_level = std::max(hero.m_level, record.PropertyBaseInfo->MindlinkLevel);
    record.Skills = SkillRecords(game, lifted);
    // The player's gear list has nothing for a hero that isn't the player's own, so its equipment
    // comes from UsualGear, as bare ids without index or experience. Such a record has no
    // artifact.
    if (!hero.IsOwn()) {
        for (const int32_t id : UsualGear(game, hero))
            record.Equips.push_back({.Id = id, .Number = 1});
        return record;
    }
    for (const Gear& gear : game.m_player.m_gear) {
        if (gear.m_heroIndex == hero.m_index) record.Equips.push_back(GearRecord(gear));
    }
    // Only the artifact's index goes into the record; its id is told in the ArtifactInfos of
    // FullState.
    for (const Gear& artifact : game.m_player.m_artifacts) {
        if (artifact.m_heroIndex == hero.m_index) record.Artifact = artifact.m_index;
    }
    return record;
}

PlayerHeroInfoExtProto FighterRecord(const Game& game, const Hero& hero) {
    const PlayerHeroInfoProto record = HeroRecord(game, hero);
    return {.PropertyBaseInfo = record.PropertyBaseInfo,
            .Skills = record.Skills,
            .Equips = record.Equips,
            .Artifact = record.Artifact};
}

// The server also takes this record before and after each piece of work and tells the player when
// the two differ. A field added here is therefore watched for changes as well.
PlayerPropertyInfoProto PropertyRecord(const Game& game) {
    const PlayerState& player = game.m_player;
    return {.Level = player.m_level,
            .VipLevel = game.Vip().Level,
            .RoleBuildTime = player.m_createTime,
            .AutoDecompose = player.m_retiresByItself,
            .PlayerExp = game.Count(PLAYER_EXP),
            .Crystal = ToInt(game.Count(GEMS)),
            .Gold = game.Count(GOLD),
            .HeroExp = game.Count(HERO_EXP),
            .FreeChangeNameCount = player.m_freeRenames};
}

S2CEnterGameAllInfoNtf FullState(const Game& game) {
    const PlayerState& player = game.m_player;
    const auto& limits = game.m_tables.m_global.PackagePositionLimit;
    PlayerAllInfoProto all;
    all.PlayerId = player.m_id;
    all.Name = player.m_name;
    all.PropertyBaseInfo = PropertyRecord(game);
    all.HeadIconId = player.m_headIcon;
    all.Signature = player.m_signature;
    all.RegionName = "";
    all.ActivityToken = "";
    all.Gender = GenderEnum(player.m_gender);
    all.CombatValue = PowerOf(game);
    all.ShowFormation = player.m_shownHeroes;
    all.SerialNumber = player.m_serialNumber;

    PlayerBagInfoProto& bag = all.BagInfo.Make();
    bag.MaxCount = limits ? limits->ItemBag : 200;
    for (const auto& [item, count] : player.m_items) {
        // Items that are properties stay out of the bag; PropertyRecord tells such amounts.
        if (!IsProperty(item)) bag.Items.push_back({.Id = item, .Index = item, .Number = ToInt(count)});
    }
    for (const Gear& gear : player.m_gear)
        bag.EquipmentItems.push_back(GearRecord(gear));
    for (const Gear& artifact : player.m_artifacts) {
        all.ArtifactInfos.push_back(
            {.Index = artifact.m_index, .Id = artifact.m_id, .EquipHeroIndex = artifact.m_heroIndex});
    }

    PlayerHerosBagProto& heroes = all.HerosBagInfo.Make();
    heroes.MaxCount = game.HeroBagSize();
    heroes.TotalBuyCount = player.m_heroBagPurchases;
    for (const Hero& hero : player.m_heroes)
        heroes.HerosInfo.push_back(HeroRecord(game, hero));
    // Left empty here: the formations themselves follow in SendEntryNotices.
    all.FormationInfo.Make();

    QuestDuplicateProto& quests = all.QuestInfo.Make();
    for (const auto& [stage, result] : player.m_stages) {
        // A stage without stars has an entry in the player's state but isn't told as done.
        if (result.m_stars == 0) continue;
        quests.Normal.Make().Duplicates.push_back(
            {.DuplicateId = stage, .Times = result.m_times, .Star = result.m_stars});
    }
    // The loop makes Normal only when it has a stage to add, so this gives it to a player without
    // any stars too.
    quests.Normal.Make();
    for (const auto& [chapter, fetched] : player.m_chapterRewards)
        quests.ChapterRewards.push_back({.ChapterId = chapter, .PickedIndexs = fetched});

    all.GuildSummaryInfo.Make().Name = "";
    all.GuideInfo.Make().GuideIds = OpenGuides(game);
    // The last daily refresh lies one day before the next one, which is how QuickLastRefreshTime
    // is found.
    all.HangUpInfo = PlayerAllInfoProto::HangUpInfoProto{
        .HangUpStartTime = player.m_idleSince,
        .QuickReceivedCount = game.DeedsToday(Deed::QuickIdleRewards),
        .QuickLastRefreshTime = game.NextRefresh() - DAY_MS,
    };
    // Read once, so that the time zone offset and the timestamp below belong to the same moment.
    const int64_t now = game.Now();
    all.EventInfo.Make().OpenInfos = OpenEvents(game);
    all.ResDuplicateInfo =
        PlayerResDuplicateProto{.Energy = ToInt(game.Count(ENERGY)), .LastUpdateTime = player.m_energyTime};
    // Only the counters and the begin time; the heroes themselves come with the notice in
    // SendEntryNotices.
    all.BorrowInfo = BorrowedHeroes(game).Info;
    all.UnlockMindlinkCount = CountLinkSeats(game);

    S2CEnterGameAllInfoNtf state;
    state.PlayerAllInfo = std::move(all);
    state.TimeZoneRawOffset = ZoneOffset(now);
    state.UnixTimestamp = now;
    state.PayGssToken = "";
    state.SettingInfo.Make();
    state.AntiAddictionInfo = HolderRecord(game);
    return state;
}

// The begin of the week is counted back from the next refresh. If days 4 and 10 both belong to
// week 1, day 4 goes back 4 + 4 - 7 = 1 day and day 10 goes back 7, which is the same moment. Each
// hero returned this week then moves BeginTime on by one millisecond.
S2CBorrowHerosNtf BorrowedHeroes(const Game& game) {
    // The week of the player's period began at the daily refresh of a Monday.
    const int64_t week =
        game.NextRefresh() - DAY_MS * (game.m_player.m_day.m_number + 4 - game.m_player.m_week.m_number * 7);
    // Another time makes the client forget those that have gone back.
    S2CBorrowHerosNtf notice{
        .Info = BorrowInfoProto{.MainUsedCount = game.DeedsThisWeek(Deed::BorrowedForStage),
                                .ResourceUsedCount = game.DeedsThisWeek(Deed::BorrowedForSupplies),
                                .BeginTime = week + game.DeedsThisWeek(Deed::BorrowedReturned)}};
    for (const BorrowHeroItemProto& hero : game.m_player.m_borrowed) {
        // The summary is enough to rebuild the hero; equipment and skills are worked out from it
        // at each call.
        const Hero lent = HeroOf(*hero.HeroSummary);
        notice.Heros.push_back(
            {.Hero = hero, .Equips = UsualGear(game, lent), .Skills = SkillRecords(game, lent)});
    }
    return notice;
}

// Gives one group for each row of the table, with the kept one in its place if there is one.
// Members who have gone are left out: another player's hero when that player is no neighbour any
// more, an own one when its index is no longer found. Own heroes get a fresh summary, so a changed
// quality shows at once.
std::vector<MateGroupItemProto> MateGroups(const Game& game) {
    std::vector<MateGroupItemProto> groups;
    for (const auto& row : game.m_tables.m_mateGroups) {
        MateGroupItemProto& group = groups.emplace_back(MateGroupItemProto{.Id = row.Id});
        for (const MateGroupItemProto& kept : game.m_player.m_mateGroups)
            if (kept.Id == row.Id) group = kept;
        std::erase_if(group.HeroItems, [&game](MateGroupItemHeroProto& mate) {
            if (!mate.PlayerId.empty()) return !IsNeighbour(game, mate.PlayerId);
            const auto& heroes = game.m_player.m_heroes;
            const auto own = std::ranges::find(heroes, mate.Hero->HeroIndex, &Hero::m_index);
            if (own != heroes.end()) mate.Hero = Summary(game, *own);
            return own == heroes.end();
        });
    }
    return groups;
}

// A group for three heroes with one of them placed gives three records with the same Id: one with
// the mate, two with nothing but the HeroId that belongs there. Find needs no check, because the
// ids come from the rows of the same table.
std::vector<MateGroupItemProto> MatePlaces(const Game& game) {
    std::vector<MateGroupItemProto> places;
    for (const MateGroupItemProto& group : MateGroups(game)) {
        for (const int32_t heroId : game.m_tables.m_mateGroups.Find(group.Id)->GroupHeros) {
            MateGroupItemProto& place = places.emplace_back(MateGroupItemProto{.Id = group.Id});
            const auto mate = std::ranges::find_if(
                group.HeroItems, [heroId](const auto& one) { return one.Hero->HeroId == heroId; });
            if (mate != group.HeroItems.end()) {
                place.HeroItems = {*mate};
            } else {
                place.HeroItems.emplace_back().Hero = HeroSummaryInfoProto{.HeroId = heroId};
            }
        }
    }
    return places;
}

// The step is the number of qualities in STEP_QUALITIES that all heroes of the group reach. Heroes
// of quality 6, 7 and 9 all reach 1 and 6 but not 8, which makes step 2.
void KeepMateSteps(Game& game) {
    constexpr int32_t STEP_QUALITIES[] = {1, 6, 8};
    for (const MateGroupItemProto& group : MateGroups(game)) {
        const auto& heroes = group.HeroItems;
        // An incomplete group is passed over, so its earlier step stays. The test for empty is
        // needed because all_of holds for no heroes at all.
        if (heroes.empty() || heroes.size() < game.m_tables.m_mateGroups.Find(group.Id)->GroupHeros.size())
            continue;
        const auto step = std::ranges::count_if(STEP_QUALITIES, [&heroes](int32_t quality) {
            return std::ranges::all_of(heroes,
                                       [quality](const auto& mate) { return mate.Hero->Quality >= quality; });
        });
        // The search finds its entry: a group that has heroes can only have come from the kept
        // ones, since those made from a bare table row are empty.
        if (step > 0)
            std::ranges::find(game.m_player.m_mateGroups, group.Id, &MateGroupItemProto::Id)->ActiveStep =
                int32_t(step);
    }
}

void SendEntryNotices(const Game& game, bool isAgain,
                      const std::function<void(const Codec::RecordType&, const void*)>& send) {
    // Only a pointer goes to send, often to a temporary that is gone after the call. The receiver
    // has to encode or copy the message before it returns.
    const auto tell = [&send](const auto& message) { send(message.RECORD_TYPE, &message); };
    const PlayerState& player = game.m_player;
    S2CPlayerHeroArchiveNtf archive;
    for (const auto& [hero, isFetched] : player.m_archive)
        archive.HeroArchiveInfo.push_back({.HeroId = hero, .HasReceiveReward = isFetched});
    tell(archive);
    tell(S2CFriendsInfoNtf{.FriendInfo = FriendsRecord(game)});
    tell(
        S2CResDuplicateChangeNtf{.Energy = ToInt(game.Count(ENERGY)), .LastUpdateTime = player.m_energyTime});
    tell(S2CMateGroupInfoNtf{.Items = MateGroups(game)});
    // Sent behind the whole groups, not instead of them.
    if (isAgain) tell(S2CMateGroupInfoNtf{.Items = MatePlaces(game)});
    tell(S2CFormationInfosAck{.Infos = player.m_formations});
    tell(BorrowedHeroes(game));
    tell(S2CBorrowHeroNoticeNtf{.Notices = player.m_lendRequests});
    // Unread chats and running offers are told only if there are any; the other notices go out
    // even when their lists are empty.
    S2CChatNtf unread;
    std::ranges::copy_if(player.m_chats, std::back_inserter(unread.Messages), &ChatMessageItemProto::HasNew);
    if (!unread.Messages.empty()) tell(unread);
    S2CTimeLimitPackageNtf offers;
    std::ranges::copy_if(player.m_offers, std::back_inserter(offers.Items),
                         [&game](const auto& offer) { return offer.EndTime > game.Now(); });
    if (!offers.Items.empty()) tell(offers);
    tell(
        S2CResDuplicateChangeNtf{.Energy = ToInt(game.Count(ENERGY)), .LastUpdateTime = player.m_energyTime});
    tell(S2CMazeInfoChangeNtf{.RefreshTime = player.m_maze.EndTime});
    tell(S2CPvpInfoChangeNtf{.SeasonIndex = 1, .NormalSeasonEndTime = SeasonEnd(game)});
}

}  // namespace VelmorGames::LocalServer
