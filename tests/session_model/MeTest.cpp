/*
 * Feeds server messages into the logged-in player and checks that heroes, bag, currencies, events
 * and unlocked functions agree with them afterwards. Several tests start from FullState and then
 * send single changes, each building on what the last one left. Records refer to each other by
 * local index: a hero that names equipment 11 wears whatever piece has that index at the time.
 * Results are read in three ways: by asking the player, by subscribing to its signals, and from
 * m_announced, which collects the gains that would be shown.
 */
#include <gmock/gmock.h>

#include "ModelTest.h"
#include "framework/services/GameSettings.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using ItemType = Protocol::ItemChangeProto::ItemType;
using Changes = std::vector<Protocol::ItemChangeProto>;

class Players : public ModelTest {
protected:
    // Two heroes, one with a sword and a ring; another sword and a shield lie in the bag.
    static Protocol::PlayerAllInfoProto FullState() {
        Protocol::PlayerAllInfoProto state;
        state.PlayerId = "me";
        state.PropertyBaseInfo = {{.Level = 30, .Crystal = 5, .Gold = 100}};
        // Both places are taken, which CountTheirItems relies on. Hero 1 names sword 11 and ring 5
        // by index, and the records below have to carry the same numbers.
        state.HerosBagInfo = {{.MaxCount = 2, .HerosInfo = {Hero(1, {11}, 5), Hero(2)}}};
        state.BagInfo = {
            {.Items = {{.Id = 602002, .Index = 21, .Number = 7}, {.Id = 700001, .Index = 22, .Number = 3}},
             .MaxCount = 1,
             .EquipmentItems = {{.Id = SWORD, .Index = 11, .Number = 1},
                                {.Id = SWORD_2, .Index = 12, .Number = 1},
                                {.Id = SHIELD, .Index = 13, .Number = 1}}}};
        state.ArtifactInfos = {{.Index = 5, .Id = RING, .EquipHeroIndex = 1}};
        return state;
    }
    // Id is the same for every hero made here; which one is meant follows from the index inside
    // the record.
    static Protocol::ItemChangeProto HeroChange(Protocol::PlayerHeroInfoProto hero) {
        return {.Type = ItemType::Hero, .Id = 101, .HeroInfo = std::move(hero)};
    }
    // The index names the piece, so another id under a known index changes that piece. A number of
    // 0 means that it is used up.
    static Protocol::ItemChangeProto EquipChange(int32_t id, int32_t index, int32_t number) {
        return {.Type = ItemType::Equip, .EquipInfo = {{.Id = id, .Index = index, .Number = number}}};
    }
    // The count is an amount to add, negative for a loss, and not the new total.
    static Protocol::ItemChangeProto ItemChange(int32_t id, int32_t count) {
        return {.Type = ItemType::Item, .Id = id, .Count = count};
    }
};

TEST_F(Players, KeepTheirCardsTrueThroughEveryChange) {
    Me& me = *Me::Instance();
    me.FromProto(FullState());

    // Attack of both heroes after each step; -1 for one who has gone.
    struct Step {
        const char* m_what;
        Changes m_changes;
        int32_t m_first, m_second;
    };
    // The steps build on each other, so their order matters. A sword gives 10 % of 1000, its next
    // level 20 %, the ring 120 and the shield 50: in the fifth step the second hero has 1000 + 200
    // + 120 + 50 = 1370. When they change swords, the first hero takes 11 while the second still
    // wears it, and the second then puts on 12 without the ring: 1000 + 200 + 50. The last row
    // carries no hero record, so there is nothing to update.
    const Step steps[] = {
        {"full state: sword and ring", {}, 1220, 1000},
        {"the worn sword rises a level", {EquipChange(SWORD_2, 11, 1)}, 1320, 1000},
        {"the ring comes off", {{.Type = ItemType::Artifact, .Id = RING, .Index = 5}}, 1200, 1000},
        {"so does the sword", {HeroChange(Hero(1))}, 1000, 1000},
        {"the second hero puts everything on", {HeroChange(Hero(2, {11, 13}, 5))}, 1000, 1370},
        {"they change swords", {HeroChange(Hero(1, {11})), HeroChange(Hero(2, {12, 13}))}, 1200, 1250},
        {"a sword that is used up stays on its wearer", {EquipChange(SWORD_2, 11, 0)}, 1200, 1250},
        {"the second hero goes", {{.Type = ItemType::Hero, .Index = 2, .Count = -1}}, 1200, -1},
        {"nothing for heroes without record", {{.Type = ItemType::Hero, .Index = 1, .Count = 1}}, 1200, -1},
    };
    for (const Step& step : steps) {
        SCOPED_TRACE(step.m_what);
        me.ApplyChangeItems(step.m_changes);
        const auto attack = [&](int32_t localId) {
            const std::shared_ptr<Card> card = me.GetCardByLocalId(localId);
            // Tells a hero who has gone from one whose attack is 0.
            return card ? card->GetPropertieValue(PropertyType::Attack) : -1;
        };
        EXPECT_EQ(attack(1), step.m_first);
        EXPECT_EQ(attack(2), step.m_second);
    }
    // The used-up sword has left the bag, although the first hero still counts it.
    EXPECT_EQ(me.GetEquipByLocalId(11), nullptr);
    EXPECT_EQ(me.GetEquips(1, 1, false), std::vector{me.GetEquipByLocalId(12)}) << "its wearer has gone";

    // After a reconnection everything is replaced and nothing is there twice.
    me.Reset();
    me.FromProto(FullState());
    EXPECT_EQ(me.CardList().Count(), 2);
    EXPECT_EQ(me.EquipList().Count(), 3);
    EXPECT_EQ(me.GetItemCount(700001), 3);
    EXPECT_EQ(me.GetCardByLocalId(1)->GetPropertieValue(PropertyType::Attack), 1220);

    // What went while the player was away stays away; a message without bag says nothing of it.
    Protocol::PlayerAllInfoProto later = FullState();
    // This state drops hero 2, sword 11 and item 602002, and is sent without a reset, so the
    // player has to find out what is missing by comparison.
    later.HerosBagInfo->HerosInfo = {Hero(1, {}, 5)};
    later.BagInfo->EquipmentItems.erase(later.BagInfo->EquipmentItems.begin());
    later.BagInfo->Items = {{.Id = 700001, .Number = 1}};
    int gone = 0;
    const Subscription cards =
        me.OnCardChanged.Subscribe([&](const auto&, const auto& card) { gone += !card; });
    me.FromProto(later);
    // Carries no more than the id. Were a left-out bag taken for an empty one, the counts below
    // would all be 0.
    me.FromProto({.PlayerId = "me"});
    EXPECT_EQ(gone, 1);
    EXPECT_EQ(me.CardList().Count(), 1);
    EXPECT_EQ(me.EquipList().Count(), 2);
    EXPECT_EQ(std::pair(me.GetItemCount(700001), me.GetItemCount(602002)), std::pair(1l, 0l));
    // This currency mirrors item 602002, so it has to go to 0 with the item.
    EXPECT_EQ(me.PlayerInfo->MagicCrystal(), 0);
    // Ring without sword: 1000 + 120.
    EXPECT_EQ(me.GetCardByLocalId(1)->GetPropertieValue(PropertyType::Attack), 1120);

    // Nor does a message say that the last artifact has gone while one of its heroes wears it.
    later.ArtifactInfos.clear();
    me.FromProto(later);
    EXPECT_EQ(me.ArtifactList().Count(), 1);
    later.HerosBagInfo->HerosInfo = {Hero(1)};
    me.FromProto(later);
    EXPECT_EQ(me.ArtifactList().Count(), 0);
    EXPECT_EQ(me.GetCardByLocalId(1)->GetPropertieValue(PropertyType::Attack), 1000);
}

TEST_F(Players, KnowWhoWearsTheirGear) {
    Me& me = *Me::Instance();
    me.FromProto(FullState());
    // Counts the loose swords and the loose artifacts. At first that is sword 12 alone.
    const auto free = [&] {
        return std::pair(me.GetEquips(1, 1, false).size(), me.GetEquipableArtifacts().size());
    };
    EXPECT_EQ(free(), std::pair(1ul, 0ul));

    // A card that is only shown takes nothing away, nor with it when it goes.
    Protocol::PlayerHeroInfoProto hero = Hero(1, {}, 5);
    hero.Equips = {{.Id = SWORD, .Index = 11}};
    // The cast relies on a change of type Hero giving a Card. The card reckons with sword and ring
    // like the real one, but both keep the player's card as their owner.
    const auto shown = std::static_pointer_cast<Card>(Item::Create(HeroChange(hero)));
    EXPECT_EQ(shown->GetPropertieValue(PropertyType::Attack), 1220);
    EXPECT_EQ(me.GetEquipByLocalId(11)->Owner.lock(), me.GetCardByLocalId(1));
    EXPECT_EQ(me.GetArtifactByLocalId(5)->OwenCard.lock(), me.GetCardByLocalId(1));

    // Screens and saved teams may still hold a card that has been replaced or has gone.
    const std::shared_ptr<Card> replaced = me.GetCardByLocalId(1);
    me.ApplyChangeItems({HeroChange(Hero(1, {11}))});
    EXPECT_EQ(free(), std::pair(1ul, 1ul));
    // Held for the same reason. With hero 1 gone, sword 11 lies free next to 12.
    const std::shared_ptr<Card> gone = me.GetCardByLocalId(1);
    me.ApplyChangeItems({{.Type = ItemType::Hero, .Index = 1, .Count = -1}});
    EXPECT_EQ(free(), std::pair(2ul, 1ul));
}

TEST_F(Players, SwapRingsAmongTheirHeroes) {
    // Replaces the table with two rings of different strength, so that the sums below show who
    // wears which.
    Load<Template::ArtifactTemplate>(
        "ArtifactsConfig", {{.Id = RING, .Attributes = {{.Id = ATTACK, .Type = 1, .Num = 120}}},
                            {.Id = RING + 1, .Attributes = {{.Id = ATTACK, .Type = 1, .Num = 50}}}});
    Me& me = *Me::Instance();
    me.FromProto(FullState());
    me.ApplyArtifact(RING + 1, 6, 2);
    // Hero 2 wears ring 6 and takes 5 from hero 1. Hero 1 then takes the 6 that has come free, and
    // neither step may undo the other.
    me.GetCardByLocalId(2)->UpdateCardData(Hero(2, {}, 5));
    me.GetCardByLocalId(1)->UpdateCardData(Hero(1, {}, 6));  // and its sword comes off
    EXPECT_EQ(me.GetCardByLocalId(1)->GetPropertieValue(PropertyType::Attack), 1050);
    EXPECT_EQ(me.GetCardByLocalId(2)->GetPropertieValue(PropertyType::Attack), 1120);
}

TEST_F(Players, AnnounceWhatTheyGain) {
    Me& me = *Me::Instance();
    std::vector<std::string> cards;
    const Subscription changed = me.OnCardChanged.Subscribe([&](const auto& old, const auto& card) {
        cards.push_back((old ? "old" : "none") + std::string(card ? " new" : " none"));
    });
    me.ApplyChangeItems(
        {HeroChange(Hero(1)), HeroChange(Hero(1)), {.Type = ItemType::Hero, .Index = 1, .Count = -1}});
    // The signal passes the old and the new card, and a null on either side means that there was
    // or is none.
    EXPECT_THAT(cards, ElementsAre("none new", "old new", "old none"));
    // The second record of the same hero is a replacement and no gain. The batch is shown once,
    // after its gains.
    EXPECT_THAT(m_announced.TakeGains(), ElementsAre("new card 101", "shown"));

    Protocol::ItemChangeProto unknown = HeroChange(Hero(9));
    // Both ids have to agree. There is no hero template 404, so there is nothing to show.
    unknown.Id = unknown.HeroInfo->PropertyBaseInfo->Id = 404;
    me.ApplyChangeItems({unknown});
    EXPECT_THAT(m_announced.TakeGains(), IsEmpty());
    EXPECT_FALSE(me.IsNewCard(404)) << "the handbook has it all the same";

    Load<Template::VIPLevelTemplate>("VIPLevelsConfig", {{.Level = 1, .HeroLimitIncrease = 10}});
    // Read before the VIP level rises, so that the check holds whatever the starting size is.
    const int32_t places = me.BagMaxCount;
    me.UpdatePlayerPropertyInfo({.Level = 2, .VipLevel = 1});
    EXPECT_THAT(m_announced.TakeGains(), ElementsAre("level 2", "vip 1", "shown"));
    EXPECT_EQ(places + 10, me.BagMaxCount);
    m_announced.m_isLobbyActive = false;
    me.UpdatePlayerPropertyInfo({.Level = 3, .VipLevel = 1});
    // The gain is noted but not shown while the lobby is inactive. The VIP level is the same as
    // before and isn't announced again.
    EXPECT_THAT(m_announced.TakeGains(), ElementsAre("level 3")) << "waits for the lobby";
}

TEST_F(Players, CountTheirItems) {
    Me& me = *Me::Instance();
    me.FromProto(FullState());
    EXPECT_TRUE(me.ItemBagIsFull()) << "currencies need no room";
    EXPECT_TRUE(me.CardBagIsFull());
    EXPECT_EQ(me.GetItemCount(601001), 100) << "gold isn't in the bag";

    std::vector<std::pair<int32_t, int32_t>> changes;
    // When this signal comes, the item already holds its new count: 3 + 5 = 8, then 8 - 8 = 0, and
    // 7 + 10 = 17 for the other.
    const Subscription items = me.OnItemChanged.Subscribe(
        [&](const auto& item, int32_t amount) { changes.emplace_back(item->Count, amount); });
    std::vector<int32_t> crystals;
    // Here it is the other way round: a listener that asks the player still gets the old 7, so it
    // has to use the value it is handed.
    const Subscription mirrored = me.PlayerInfo->OnMagicCrystalChanged.Subscribe(
        [&](int32_t old, int32_t value) { crystals = {old, value, me.PlayerInfo->MagicCrystal()}; });
    me.ApplyChangeItems({ItemChange(700001, 5), ItemChange(700001, -8), ItemChange(602002, 10)});
    EXPECT_THAT(changes, ElementsAre(std::pair(8, 5), std::pair(0, -8), std::pair(17, 10)));
    // An item whose count falls to 0 is taken out of the bag.
    EXPECT_EQ(me.GetItem(700001), nullptr);
    EXPECT_THAT(crystals, ElementsAre(7, 17, 7));
}

TEST_F(Players, SortTheirCards) {
    Me& me = *Me::Instance();
    const auto add = [&](int32_t index, int32_t level, int32_t linkLevel, int32_t quality) {
        Protocol::PlayerHeroInfoProto hero = Hero(index);
        hero.PropertyBaseInfo->Level = level;
        hero.PropertyBaseInfo->MindlinkLevel = linkLevel;
        hero.PropertyBaseInfo->Quality = quality;
        me.ApplyChangeItems({HeroChange(hero)});
    };
    add(1, 5, 0, 1);
    add(2, 5, 40, 1);
    add(3, 40, 0, 1);
    add(4, 5, 0, 7);
    add(5, 5, 0, 1);
    const auto ids = [](const std::vector<std::shared_ptr<Card>>& cards) {
        std::vector<int32_t> found;
        for (const std::shared_ptr<Card>& card : cards)
            found.push_back(card->LocalId);
        return found;
    };
    // By level, the mind link counts: 2 and 3 both stand at 40, and the higher level of its own
    // puts 3 first. Among the others quality decides, then the local id.
    EXPECT_THAT(ids(me.GetDescendCardListByLevel()), ElementsAre(3, 2, 4, 1, 5));
    // By real level the link doesn't count, so 2 falls back among those at level 5 and comes after
    // 1 by its id.
    EXPECT_THAT(ids(me.GetDescendCardListByRealLevel()), ElementsAre(3, 4, 1, 2, 5));

    int index = 0;
    // Keeps the old object while add() puts a new one in its place. The search has to go by local
    // id, as the old pointer is no longer in the list.
    const std::shared_ptr<Card> replaced = me.GetCardByLocalId(3);
    add(3, 40, 0, 1);
    EXPECT_EQ(me.TryGetNextCard(replaced.get(), index), me.GetCardByLocalId(2));
    EXPECT_EQ(me.TryGetNextCard(me.GetCardByLocalId(3).get(), index), me.GetCardByLocalId(2));
    EXPECT_EQ(me.TryGetNextCard(me.GetCardByLocalId(5).get(), index), nullptr);
    // Past the end the index is the number of cards, and before the start it is -1, so it is no
    // valid position whenever null is returned.
    EXPECT_EQ(index, 5);
    EXPECT_EQ(me.TryGetPrevCard(me.GetCardByLocalId(3).get(), index), nullptr);
    EXPECT_EQ(index, -1);
}

TEST_F(Players, TellOfTheirNumbers) {
    PlayerInfo& info = *Me::Instance()->PlayerInfo;
    std::vector<int64_t> heard;
    // Stores the old value, the new one and what the getter says during the call, which shows
    // whether a signal is sent before or after the value is stored. Each call overwrites the last,
    // so heard holds the latest one.
    const auto listen = [&](auto& signal, auto get) {
        return signal.Subscribe(
            [&heard, &info, get](auto old, auto value) { heard = {old, value, (info.*get)()}; });
    };
    const Subscription subscriptions[] = {listen(info.OnGoldChanged, &PlayerInfo::Gold),
                                          listen(info.OnCrystalChanged, &PlayerInfo::Crystal),
                                          listen(info.OnWorldHeartChanged, &PlayerInfo::WorldHeart),
                                          listen(info.OnLevelChanged, &PlayerInfo::Level)};
    info.SetGold(100);
    EXPECT_THAT(heard, ElementsAre(0, 100, 0)) << "the old value still stands";
    info.SetCrystal(7);
    EXPECT_THAT(heard, ElementsAre(0, 7, 7)) << "the new one stands";
    heard.clear();
    info.SetGold(100);
    // Setting the same gold again isn't told, unlike the world hearts below.
    EXPECT_THAT(heard, IsEmpty());
    info.SetWorldHeart(0);
    EXPECT_THAT(heard, ElementsAre(0, 0, 0)) << "told every time";

    info.SetLevel(30);
    info.SetGuildContribution(4);
    info.Reset();
    // Listeners hear level 1 while the getter still says 30, and afterwards the stored level is 0.
    // Guild contribution outlasts the reset.
    EXPECT_THAT(heard, ElementsAre(30, 1, 30));
    EXPECT_EQ(std::tuple(info.Level(), info.Gold(), info.GuildContribution()), std::tuple(0, 0, 4));

    // What the new state doesn't fill again has been spent meanwhile.
    info.SetLevel(30);
    info.SetGold(50);
    heard.clear();
    info.TellEmptied();
    EXPECT_THAT(heard, ElementsAre(7, 0, 0)) << "crystals";
}

TEST_F(Players, SkipBattlesAnewEachDay) {
    PlayerInfo& info = *Me::Instance()->PlayerInfo;
    std::vector<int32_t> heard;
    const Subscription told =
        info.OnBattleSkipTimeChanged.Subscribe([&](int32_t old, int32_t value) { heard = {old, value}; });
    info.SetBattleSkipTime(12);
    // The signal passes on the raw -3, while the getter stops at 0.
    info.SetBattleSkipTime(-3);
    EXPECT_THAT(heard, ElementsAre(12, -3));
    EXPECT_EQ(info.BattleSkipTime(), 0);
    heard.clear();
    TimerUtil::SetServerTimeInfo(NOW + 24 * TimerUtil::H2MS, 0);
    // A new day brings back the full 12 on reading, without a signal, so a screen that stays open
    // has to ask again.
    EXPECT_EQ(info.BattleSkipTime(), 12);
    EXPECT_THAT(heard, IsEmpty());
}

TEST_F(Players, HearOfEvents) {
    Me& me = *Me::Instance();
    std::vector<std::string> heard;
    const Subscription opened =
        me.OnOpenInfoChanged.Subscribe([&](int32_t change, const EventInfo::OpenInfo& info) {
            heard.push_back(std::to_string(change) + " " + std::to_string(info.BeginTime));
        });
    const auto push = [&](int64_t begin, int64_t over) {
        me.UpdateEventsOpenInfo(
            {{.Type = Protocol::OperateTypeEnum::ShareEvent, .OverTime = over, .BeginTime = begin}});
    };
    push(1, 0);
    push(2, 50);
    push(3, 60);
    push(4, 0);
    // 0 tells of an opening and 1 of an end. An OverTime of 0 means closed, so the first push
    // changes nothing, and the third merely moves the dates of an event that is already open.
    EXPECT_THAT(heard, ElementsAre("0 2", "1 4"));

    std::vector<int64_t> touched;
    const Subscription packages = me.OnTimeLimitPackageItemChanged.Subscribe([&](const auto& items) {
        for (const EventInfo::PackagePtr& item : items)
            touched.push_back(item->Item.EndTime - NOW);
    });
    // The signal names both packages, including the one that has already run out, but the list
    // keeps those still to come.
    me.UpdateEventsTimeLimitPackage({{.EndTime = NOW - 1}, {.EndTime = NOW + 5000}});
    EXPECT_THAT(touched, ElementsAre(-1, 5000));
    EXPECT_EQ(me.Events.TimeLimitPackageItems.Count(), 1u) << "the other has run out";
    const std::string offer = "package " + std::to_string(NOW + 5000);
    me.UpdateEventsTimeLimitPackage({{.EndTime = NOW + 5000}});
    // The same offer is announced again with the next update, until it is marked as shown.
    EXPECT_THAT(m_announced.TakeGains(), ElementsAre(offer, "shown", offer, "shown"));
    me.Events.TimeLimitPackageItems.Get(NOW + 5000)->HasBeenShown = true;
    me.UpdateEventsTimeLimitPackage({});
    EXPECT_THAT(m_announced.TakeGains(), ElementsAre("shown"));
}

TEST_F(Players, UnlockTheGameBitByBit) {
    using Template::UnlockFunctionType;
    Load<Template::ChapterTemplate>("ChaptersConfig", {{.ID = 5101, .Type = 1}});
    Load<Template::DuplicateTemplate>("DuplicatesConfig", {{.ID = 510101, .Chapter = 5101, .Type = 1}});
    Load<Template::UnlockFunctionTemplate>("UnlockFunctionsConfig",
                                           {{.Id = 1, .UnlockLevel = 10, .UnlockVipLevel = 3},
                                            {.Id = 2, .UnlockLevel = 10},
                                            {.Id = 3, .UnlockStage = 510101},
                                            {.Id = 4, .UnlockTime = 2},
                                            {.Id = 5}});
    GameSettings::SetDailyRefreshSource([] { return "5:00"; });
    TimerUtil::SetServerTimeInfo(NOW, 8 * TimerUtil::H2MS);  // 06:13 there
    Me& me = *Me::Instance();
    me.Initialize();
    me.PlayerInfo->RoleBuildTime = NOW;
    const auto isOpen = [&](int id) { return me.FunctionIsOpen(static_cast<UnlockFunctionType>(id)); };
    // The VIP level is 0, so level 10 later opens this one by itself: reaching either condition is
    // enough.
    EXPECT_FALSE(isOpen(1));
    EXPECT_TRUE(isOpen(2)) << "every player has VIP level 0";
    EXPECT_FALSE(isOpen(3));
    EXPECT_FALSE(isOpen(4));
    // A row without conditions stays closed, whereas a function without a row is open.
    EXPECT_FALSE(isOpen(5));
    EXPECT_TRUE(isOpen(6)) << "no rule";

    me.SetLevel(10);
    EXPECT_TRUE(isOpen(1));
    me.PVE.UpdateLevel(510101, 3);
    EXPECT_TRUE(isOpen(3));

    // Five o'clock on the server, two days on.
    int64_t openTime = 0;
    // This overload also hands back the time of opening. At 06:13 the day that began at five is
    // already running, so two days are counted from that refresh: 48 hours less 1 hour 13 minutes,
    // just under 47 hours from now.
    me.FunctionIsOpen(static_cast<UnlockFunctionType>(4), openTime);
    EXPECT_EQ(openTime, 1'700'168'400'000);
    TimerUtil::SetServerTimeInfo(openTime, 8 * TimerUtil::H2MS);
    // The moment of opening itself counts as open.
    EXPECT_TRUE(isOpen(4));
    // The source is shared by the whole process, so it is taken back for the tests that follow.
    // The checks above don't end the test when they fail, so this line is reached then too.
    GameSettings::SetDailyRefreshSource(nullptr);
}

}  // namespace
}  // namespace VelmorGames
